#include "configurator/transfer/blankfiles.h"

#include "configurator/databases/parameters/tablefile.h"

namespace configurator {
namespace {

void create(const Session& session, const ParameterTable& table, const Cells& cells) {
  TableFile file(session, table, table.header.ofBlankFile(session));
  for (int row = 1; row <= table.rows.shown; ++row)
    file.write(row, cells);
  file.save();
}

}  // namespace

void createLevels(Session& session) {
  create(session, functionLevels, functionLevels.unknownRow());
}

void createVariants(Session& session) {
  create(session, variantTexts, variantTexts.unknownRow());
}

void createTables(Session& session) {
  Cells cells = restaurantTables.unknownRow();
  cells[tableCell::indicator] = QChar(u'\0');
  create(session, restaurantTables, cells);
}

}  // namespace configurator
