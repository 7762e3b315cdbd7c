#include "configurator/databases/tests/typing.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/tests/workspacedesk.h"
#include "platform/testing/desktop.h"
#include "platform/textboxes.h"

namespace {

using namespace configurator;
using namespace configurator::testing;

// Opens the editor of a row, does the work there and closes it.
void inEditor(Page& page, int row, const std::function<void(RecordWindow&)>& work) {
  bool opened = false;
  QTimer::singleShot(0, &page, [&] {
    auto* const editor = page.window()->findChild<RecordWindow*>();
    ASSERT_NE(editor, nullptr);
    opened = true;
    work(*editor);
    editor->closeWithoutAsking();
  });
  page.openEditor(row, Field::FirstColumn);
  EXPECT_TRUE(opened);
}

constexpr int none = 0;

int firstEditableRow(const Page& page) {
  if (!page.grid->isVisibleTo(&page))
    return none;
  const auto* const fixed = dynamic_cast<const TablePage*>(&page);
  int row = 1;
  while (fixed != nullptr && row <= fixed->table.recordCount() && fixed->table.isLocked(row))
    ++row;
  return fixed != nullptr && row > fixed->table.recordCount() ? none : row;
}

class Typing : public ::testing::TestWithParam<Storing> {};

// In every tab, each awkward text is typed into all boxes of a record. The editor may mark some texts as wrong, which
// are then removed. All others must be there again when the file is read.
TEST_P(Typing, IsStoredAsItStandsOrRefusedWithAMark) {
  WorkspaceDesk shop(GetParam());
  WorkspaceWindow& window = shop.open();
  PatientUser reader;  // closes each message box and agrees to nothing
  int testedTabs = 0;
  for (Page* page : window.pages) {
    const int row = firstEditableRow(*page);
    if (row == none)
      continue;
    ++testedTabs;
    for (const QString& text : awkwardTexts) {
      SCOPED_TRACE(std::string(page->database.dataFile.abbreviation) + ' ' + text.left(3).toStdString());
      Typed taken;
      inEditor(*page, row, [&](RecordWindow& editor) {
        const Typed typed = typeEverywhere(editor, text);
        // Nobody can type into the account of a customer who owes something.
        if (!typed.empty())
          taken = sendUnmarked(editor, typed, reader);  // all but the texts that the editor marks as wrong
        EXPECT_TRUE(taken.empty() || !editor.isVisible());
      });
      EXPECT_TRUE(page->writeFiles() && page->readFiles());
      inEditor(*page, row, [&](RecordWindow& editor) { expectRead(editor, taken); });
    }
  }
  EXPECT_GE(testedTabs, 11) << "of the twelve tabs, a pen drive lacks only the internal PLUs";
}

// In every tab, the user types on each cell of a row. The text stands in the editor that opens, or he reads why not.
TEST_P(Typing, OnACellReachesItsFieldOrIsAnswered) {
  WorkspaceDesk shop(GetParam());
  WorkspaceWindow& window = shop.open();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
  PatientUser reader;
  for (Page* page : window.pages) {
    const int row = firstEditableRow(*page);
    if (row == none || &page->database == &customerAccounts)  // whose first customer owes something
      continue;
    window.tabs->setCurrentIndex(static_cast<int>(std::ranges::find(window.pages, page) - window.pages.begin()));
    page->grid->setFocus();
    const int firstColumn = &page->database == &barCodePlu ? PluGrid::DescriptionColumn : Field::FirstColumn;
    for (int column = firstColumn; column < page->grid->model()->columnCount(); ++column) {
      if (&page->database == &operators && column == column::secretCode)  // asks for the code in a window of its own
        continue;
      bool isTaken = false;
      reader.shownTexts.clear();
      QTimer look;
      QObject::connect(&look, &QTimer::timeout, [&] {
        auto* const opened = qobject_cast<platform::Window*>(platform::ModalScope::window());
        const QLineEdit* const box = opened == nullptr ? nullptr : platform::lineEditOf(opened->focusWidget());
        isTaken = isTaken || (box != nullptr && !box->isReadOnly() && box->text() == "7");
        if (opened != nullptr && (isTaken || !reader.shownTexts.isEmpty()))
          opened->closeWithoutAsking();
      });
      look.start(1);
      page->grid->setCurrentCell(row, column);
      platform::testing::sendText("7");
      EXPECT_TRUE(platform::testing::waitFor([&] {
        return (isTaken || !reader.shownTexts.isEmpty()) && platform::ModalScope::window() == nullptr;
      })) << page->database.dataFile.abbreviation
          << ", column " << column;
    }
  }
}

// Counts the boxes that the user has to answer.
qsizetype boxesDuring(PatientUser& reader, const std::function<void()>& action) {
  reader.shownTexts.clear();
  action();
  return reader.shownTexts.size();
}

// Returns false if nobody may change the record, as with the account of a customer who owes something.
bool typeNewName(const RecordWindow& editor) {
  QLineEdit& name = *editor.fieldRows->newValueEdits[0];
  if (!name.isEnabled())
    return false;
  QTest::mouseClick(&name, Qt::LeftButton);
  QTest::keyClicks(&name, "NUOVO");
  return true;
}

// In one tab after the other, the user types a new name into a record. Then he tries twice to leave the editor, and
// each time answers no to the question whether the name may be lost.
TEST_P(Typing, IsNotLostInTheEditorWithoutAQuestion) {
  WorkspaceDesk shop(GetParam());
  PatientUser reader;  // closes each message box and agrees to nothing
  for (Page* page : shop.open().pages) {
    const int row = firstEditableRow(*page);
    if (row == none)
      continue;
    SCOPED_TRACE(page->database.dataFile.abbreviation);
    inEditor(*page, row, [&](RecordWindow& editor) {
      EXPECT_EQ(boxesDuring(reader, [&] { editor.exitAction->trigger(); }), 0) << "nothing was typed";
    });
    inEditor(*page, row, [&](RecordWindow& editor) {
      if (!typeNewName(editor))
        return;
      EXPECT_EQ(boxesDuring(reader, [&] { editor.exitAction->trigger(); }), 1);
      EXPECT_EQ(boxesDuring(reader, [&] { editor.close(); }), 1);
      EXPECT_TRUE(editor.isVisible());
      EXPECT_EQ(editor.fieldRows->newValueEdits[0]->text(), "NUOVO");
    });
  }
}

// Returns false if the tab has no record that the user may change.
bool changeFirstName(Page& page) {
  const int row = firstEditableRow(page);
  bool isTyped = false;
  if (row != none)
    inEditor(page, row, [&](RecordWindow& editor) {
      isTyped = typeNewName(editor);
      if (isTyped)
        click(editor.applyButton);
    });
  return isTyped;
}

// A name is changed in one tab after the other. The user then wants to read the files again or to close the window, and
// answers no to the question whether the change may be lost.
TEST_P(Typing, IsNotLostInATabWithoutAQuestion) {
  WorkspaceDesk shop(GetParam());
  WorkspaceWindow& window = shop.open();
  PatientUser reader;  // closes each message box and agrees to nothing
  for (Page* page : window.pages) {
    SCOPED_TRACE(page->database.dataFile.abbreviation);
    if (!changeFirstName(*page))
      continue;
    window.tabs->setCurrentIndex(static_cast<int>(std::ranges::find(window.pages, page) - window.pages.begin()));
    EXPECT_EQ(boxesDuring(reader, [&] { click(page->restoreButton); }), 1);
    EXPECT_EQ(boxesDuring(reader, [&] { window.restoreAllAction->trigger(); }), 1);
    EXPECT_EQ(boxesDuring(reader, [&] { window.close(); }), 1);
    EXPECT_FALSE(page->isSaved()) << "the change is lost";
    EXPECT_TRUE(page->writeFiles());  // so that the questions about the next tab are not about this one
  }
  EXPECT_TRUE(window.isVisible());
}

INSTANTIATE_TEST_SUITE_P(Storage, Typing, ::testing::Values(Storing::Files, Storing::PenDrive));

}  // namespace
