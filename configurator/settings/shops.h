#pragma once

#include <QString>
#include <optional>

namespace configurator {

class Session;

// Compares the shop of the open configuration with that of the linked register, by the headers of their receipts. In
// Italy the tax numbers decide. In other countries, or if a tax number is missing, the names in the first lines are
// compared. Unknown: one of these names is missing.
enum class Shop { Same, Other, Unknown };
Shop compareShops(Session& session);

// Whether the last line of a header contains the tax number of a real shop, not just the example that new registers
// have.
bool hasTaxNumber(const QString& line);

// The last line of the register's header, which has the shop's tax number, and the line that an upload would put in its
// place. findReplacedNumber() returns them only if the headers of register and configuration have the same name but
// different tax numbers. In Italy it always returns nullopt, because another number means another shop there.
struct HeaderChange {
  QString own, next;
};
std::optional<HeaderChange> findReplacedNumber(Session& session);

}  // namespace configurator
