#include "configurator/transfer/blankfiles.h"

#include "configurator/databases/parameters/tablefile.h"

namespace configurator {
namespace {

void writeBlankTableFile(const Session& session, const ParameterTable& table, const Cells& cells) {
  TableFile file(session, table, table.header.originOfBlankFile(session));
  for (int row = 1; row <= table.rows.shownCount; ++row)
    file.setRow(row, cells);
  file.save();
}

}  // namespace

void writeBlankFunctionLevelsFile(Session& session) {
  writeBlankTableFile(session, functionLevels, functionLevels.defaultRow());
}

void writeBlankModifiersFile(Session& session) {
  writeBlankTableFile(session, modifierTexts, modifierTexts.defaultRow());
}

void writeBlankRestaurantTablesFile(Session& session) {
  Cells cells = restaurantTables.defaultRow();
  cells[tableCell::maxPriceLevel] = QChar(u'\0');
  writeBlankTableFile(session, restaurantTables, cells);
}

}  // namespace configurator
