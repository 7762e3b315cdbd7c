#pragma once

#include <QString>
#include <optional>

namespace configurator {

class Session;

// Whether the open configuration is that of the shop whose register is linked. In Italy the tax number tells;
// elsewhere, and where one of the two has none, the name that opens the header. Without either, nobody knows.
enum class Shop { Same, Other, Unknown };
Shop compareShops(Session& session);

// Whether the last line of a header has a shop's number.
bool hasTaxNumber(const QString& line);

// The last line of the register's header, and the one with another number that a load puts in its place.
struct HeaderChange {
  QString own, next;
};
std::optional<HeaderChange> findReplacedNumber(Session& session);

}  // namespace configurator
