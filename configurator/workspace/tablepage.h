#pragma once

#include <QLabel>
#include <QPushButton>

#include "configurator/workspace/table.h"
#include "platform/grid.h"

namespace configurator {

// A database of the workspace: its table, and what the user can do with it.
class TablePage : public QWidget {
  Q_OBJECT

 public:
  TablePage(Session& session, const Database& database);

  Table table;
  platform::Grid* grid;
  QPushButton* edit;
  QPushButton* restore;
  QPushButton* save;
  QLabel* missing;  // in place of the grid when the configuration does not have the database

  // What fails is told and leaves the table as it was.
  bool read();
  bool write();
  void openEditor(int row);

 Q_SIGNALS:
  void stateChanged();  // whether there is something to save

 private:
  bool carryOut(const char* routine, void (Table::*step)());
  void showTable();
  void fitColumns();
  void colour(int row);
  void refresh();
  void tellDone(Text done, Text onPenDrive) const;

  Session& session_;
};

}  // namespace configurator
