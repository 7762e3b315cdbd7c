#pragma once

#include <QTest>
#include <QTimer>

#include "configurator/databases/editor/recordwindow.h"
#include "configurator/databases/tests/handling.h"
#include "configurator/shell/helpwindow.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "configurator/workspace/tablepage.h"
#include "configurator/workspace/workspacewindow.h"

// What a user does in the workspace.
namespace configurator::testing {

// Columns of the tabs' tables.
namespace column {
inline constexpr int description = Field::FirstColumn;
inline constexpr int price = 3, departmentVat = 7, departmentFlags = 19, departmentStock = 20;
inline constexpr int pluDepartment = 7, pluPromotionNumber = 9, pluDiscountType = 14;
inline constexpr int vatRate = 3, vatFlags = 6, exchangeRate = 5;
inline constexpr int discountValue = 3, ticketValue = 4;
inline constexpr int promotionCeiling = 7, promotionThreshold = 8;  // take 4, pay 3
inline constexpr int groupInformation = 3, groupFlags = 4;
inline constexpr int secretCode = 3;
}  // namespace column

inline TablePage& page(WorkspaceWindow& window, const Database& database) {
  const auto found = std::ranges::find_if(window.pages, [&](const Page* each) { return &each->database == &database; });
  window.tabs->setCurrentIndex(int(found - window.pages.begin()));
  return dynamic_cast<TablePage&>(**found);
}

using Typing = std::pair<int, const char*>;  // a column and its new text
inline void typeAndSend(RecordWindow& editor, std::initializer_list<Typing> typings) {
  for (const auto& [column, text] : typings) {
    QLineEdit* const box = editor.fieldRows->newValueEdits.at(std::size_t(column - Field::FirstColumn));
    QTest::mouseClick(box, Qt::LeftButton);
    QTest::keyClicks(box, text);
  }
  click(editor.applyButton);
}

// Opens the editor on a row with the keyboard and closes it with the new texts.
inline void change(TablePage& page, int row, std::initializer_list<Typing> typings) {
  page.grid->setCurrentCell(row, Field::FirstColumn);
  bool typed = false;
  QTimer::singleShot(0, &page, [&] {
    auto* const editor = page.window()->findChild<RecordWindow*>();
    ASSERT_NE(editor, nullptr);
    typeAndSend(*editor, typings);
    typed = !editor->isVisible();
    editor->closeWithoutAsking();
  });
  QTest::keyClick(page.grid, Qt::Key_Return);
  EXPECT_TRUE(typed);
}

}  // namespace configurator::testing
