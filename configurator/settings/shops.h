#pragma once

#include <QString>

namespace configurator {

class Session;

// Whether the open configuration is that of the shop whose register is linked. In Italy the tax number tells, elsewhere
// the name that opens the header. Where one of the two has none, nobody knows.
enum class Shop { Same, Other, Unknown };
Shop compareShops(Session& session);

// Whether the last line of a header has a shop's number.
bool hasTaxNumber(const QString& line);

}  // namespace configurator
