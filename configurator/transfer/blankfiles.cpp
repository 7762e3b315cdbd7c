#include "configurator/transfer/blankfiles.h"

#include "configurator/databases/parameters/tablefile.h"

namespace configurator {
namespace {

void createBlankTable(const Session& session, const ParameterTable& table, const Cells& cells) {
  TableFile file(session, table, table.header.originOfBlankFile(session));
  for (int row = 1; row <= table.rows.shown; ++row)
    file.write(row, cells);
  file.save();
}

}  // namespace

void createBlankFunctionLevels(Session& session) {
  createBlankTable(session, functionLevels, functionLevels.defaultRow());
}

void createBlankModifiers(Session& session) {
  createBlankTable(session, modifierTexts, modifierTexts.defaultRow());
}

void createBlankRestaurantTables(Session& session) {
  Cells cells = restaurantTables.defaultRow();
  cells[tableCell::indicator] = QChar(u'\0');
  createBlankTable(session, restaurantTables, cells);
}

}  // namespace configurator
