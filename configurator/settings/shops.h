#pragma once

#include <QString>
#include <optional>

namespace configurator {

class Session;

// Compares the shop of the open configuration with that of the linked register, by the headers of their receipts. If
// the program runs in Italian, the tax numbers decide. In other languages, or if a tax number is missing, the names in
// the first lines are compared. Unknown: one of these names is missing. The sample name and the sample tax number of a
// new register count as missing.
enum class ShopMatch { Same, Other, Unknown };
ShopMatch compareShopWithRegister(Session& session);

// Whether the last line of a header contains a tax number, other than the sample number of a new register.
bool hasRealTaxNumber(const QString& line);

// How an upload changes the line with the tax number in the header of the receipts. `oldLine` is on the register now,
// `newLine` replaces it.
struct HeaderChange {
  QString oldLine, newLine;
};
// Returns how an upload would change the tax number on the register. nullopt: the register has no tax number yet, or an
// upload would leave it as it is. If the program runs in Italian, an upload never changes the tax number.
std::optional<HeaderChange> findTaxNumberChange(Session& session);

// Sets the document numbers and the sales totals of a configuration to 0, so that another shop does not go on from
// them. Returns whether any of them was not 0. If the file of the totalizers is missing or damaged, it stays as it is.
bool resetTotals(const QString& folder);

}  // namespace configurator
