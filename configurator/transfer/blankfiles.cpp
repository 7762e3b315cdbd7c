#include "configurator/transfer/blankfiles.h"

#include "configurator/databases/parameters/tablefile.h"

namespace configurator {
namespace {

void writeBlankTableFile(const Session& session, const ParameterTable& table) {
  TableFile file(session, table, table.header.originOfBlankFile(session));
  for (int row = 1; row <= table.rows.shownCount; ++row)
    file.addUnreportedRow(row);
  file.save();
}

}  // namespace

void writeBlankFunctionLevelsFile(Session& session) {
  writeBlankTableFile(session, functionLevels);
}

void writeBlankModifiersFile(Session& session) {
  writeBlankTableFile(session, modifierTexts);
}

void writeBlankRestaurantTablesFile(Session& session) {
  writeBlankTableFile(session, restaurantTables);
}

}  // namespace configurator
