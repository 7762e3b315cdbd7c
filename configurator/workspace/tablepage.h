#pragma once

#include "configurator/workspace/page.h"
#include "configurator/workspace/table.h"

namespace configurator {

// The page of a database that has a fixed number of records.
class TablePage : public Page {
  Q_OBJECT

 public:
  TablePage(Session& session, const Tab& tab);

  Table table;

  bool readFiles() override;
  bool writeFiles() override;
  bool isSaved() const override { return table.isSaved; }
  void openEditor(int row, int fieldColumn) override;
  bool canListStructure() const override { return table.isUsable(); }

 private:
  void setUpGrid();
  void refreshGrid();
  void fitColumns();
  void colourRow(int row);
  void updateControls();

  MaskedTable maskedTable_{table};
};

}  // namespace configurator
