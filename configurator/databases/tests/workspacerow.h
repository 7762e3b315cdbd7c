#pragma once

#include <utility>
#include <vector>

#include "configurator/databases/editor/recordsource.h"
#include "platform/cells.h"
#include "platform/testing/testing.h"

namespace configurator::testing {

// A record of a configuration in the workspace, for an editor to change. Its cells are numbered like the editor's rows,
// from 0 for the description.
class WorkspaceRow {
 public:
  explicit WorkspaceRow(const QStringList& texts, int number = 2)
      : number_(number), texts_(texts), table_(number + 1, Field::FirstColumn + static_cast<int>(texts.size())) {
    table_.setText(number_, RowToEdit::MarkColumn, "    --");
    int column = Field::FirstColumn;
    for (const QString& each : texts)
      table_.setText(number_, column++, each);
  }

  RowToEdit toEdit() { return {&table_, number_}; }
  const QString& text(int cell) const { return table_.text(number_, Field::FirstColumn + cell); }

  // Fails the test unless these cells have got these texts, the others are as before, and the row is marked as changed.
  void expectOnlyChanged(const std::vector<std::pair<int, QString>>& changes) const {
    QStringList expected = texts_;
    for (const auto& [cell, changed] : changes)
      expected[cell] = changed;
    for (int cell = 0; cell < expected.size(); ++cell)
      EXPECT_EQ(text(cell), expected[cell]) << "cell " << cell;
    EXPECT_EQ(table_.text(number_, RowToEdit::MarkColumn), RowToEdit::ChangedMark);
  }

 private:
  int number_;
  QStringList texts_;
  platform::CellStore table_;
};

}  // namespace configurator::testing
