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

  bool read() override;
  bool write() override;
  bool isSaved() const override { return table.isSaved; }
  void openEditor(int row) override;
  bool hasStructure() const override { return table.isShown(); }

 private:
  void layOut();
  void showTable();
  void fitColumns();
  void colour(int row);
  void refresh();

  ShownTable shown_{table};
};

}  // namespace configurator
