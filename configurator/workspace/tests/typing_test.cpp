#include "configurator/databases/tests/typing.h"
#include "configurator/workspace/plupage.h"
#include "configurator/workspace/tests/workspacedesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
void inEditor(Page& page, int row, const std::function<void(RecordWindow&)>& work) {
  bool opened = false;
  QTimer::singleShot(0, &page, [&] {
    auto* const editor = page.window()->findChild<RecordWindow*>();
    ASSERT_NE(editor, nullptr);
    opened = true;
    work(*editor);
    editor->leave();
  });
  page.openEditor(row);
  EXPECT_TRUE(opened);
}

int firstOpenRow(const Page& page) {
  const auto* const fixed = dynamic_cast<const TablePage*>(&page);
  int row = 1;
  while (fixed != nullptr && row <= fixed->table.records() && fixed->table.isLocked(row))
    ++row;
  return fixed != nullptr && row > fixed->table.records() ? 0 : row;
}

class Typing : public ::testing::TestWithParam<Storing> {};

TEST_P(Typing, IsStoredAsItStandsOrRefusedWithAMark) {
  WorkspaceDesk shop(GetParam());
  WorkspaceWindow& window = shop.open();
  PatientUser user;
  int editors = 0;
  for (Page* page : window.pages) {
    const int row = page->records->isVisibleTo(page) ? firstOpenRow(*page) : 0;
    if (row == 0)
      continue;
    ++editors;
    for (const QString& text : awkwardTexts) {
      SCOPED_TRACE(std::string(page->database.names.file.abbreviation) + ' ' + text.left(3).toStdString());
      Typed typed;
      inEditor(*page, row, [&](RecordWindow& editor) {
        typed = typeEverywhere(editor, text);
        if (!typed.empty())  // else its customer owes something, and nobody may change it
          typed = sendUnmarked(editor, typed, user);
        EXPECT_TRUE(typed.empty() || !editor.isVisible());
      });
      EXPECT_TRUE(page->write() && page->read());
      inEditor(*page, row, [&](RecordWindow& editor) { expectRead(editor, typed); });
    }
  }
  EXPECT_GE(editors, 11);
}

TEST_P(Typing, IsNotLostWithoutAQuestion) {
  WorkspaceDesk shop(GetParam());
  WorkspaceWindow& window = shop.open();
  PatientUser user;
  for (Page* page : window.pages) {
    const int row = page->records->isVisibleTo(page) ? firstOpenRow(*page) : 0;
    if (row == 0)
      continue;
    SCOPED_TRACE(page->database.names.file.abbreviation);
    const auto questions = [&user](const auto& action) {
      user.said.clear();
      action();
      return user.said.size();
    };
    inEditor(*page, row, [&](RecordWindow& editor) { EXPECT_EQ(questions([&] { editor.exit->trigger(); }), 0); });
    bool isLocked = false;
    inEditor(*page, row, [&](RecordWindow& editor) {
      QLineEdit& name = *editor.rows->newValues[0];
      isLocked = !name.isEnabled();
      if (isLocked)
        return;
      QTest::mouseClick(&name, Qt::LeftButton);
      QTest::keyClicks(&name, "NUOVO");
      EXPECT_EQ(questions([&] { editor.exit->trigger(); }), 1);
      EXPECT_EQ(questions([&] { editor.close(); }), 1);
      EXPECT_TRUE(editor.isVisible() && name.text() == u"NUOVO");
      click(editor.apply);
    });
    if (isLocked)
      continue;
    window.tabs->setCurrent(static_cast<int>(std::ranges::find(window.pages, page) - window.pages.begin()));
    EXPECT_EQ(questions([&] { click(page->restore); }), 1);
    EXPECT_EQ(questions([&] { window.restoreAll->trigger(); }), 1);
    EXPECT_EQ(questions([&] { window.close(); }), 1);
    EXPECT_FALSE(page->isSaved());
    EXPECT_TRUE(page->write());
  }
  EXPECT_TRUE(window.isVisible());
}

INSTANTIATE_TEST_SUITE_P(Storage, Typing, ::testing::Values(Storing::Files, Storing::PenDrive));

}  // namespace
