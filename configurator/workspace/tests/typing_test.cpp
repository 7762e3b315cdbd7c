#include "configurator/workspace/plupage.h"
#include "configurator/workspace/tests/shop.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::boxes::Buttons;
using platform::boxes::Reply;

// Reads every box and gives nothing up, unless told otherwise.
class CarefulUser : public platform::boxes::Responder {
 public:
  CarefulUser() : before_(platform::boxes::setResponder(this)) {}
  ~CarefulUser() override { platform::boxes::setResponder(before_); }

  Reply reply(const QString& text, Buttons buttons) override {
    said += text;
    return givesUp && buttons == Buttons::YesNo ? Reply::Yes : platform::boxes::safestReply(buttons);
  }
  QString input(const QString&) override { return {}; }
  QString file(const QString&) override { return {}; }

  QStringList said;
  bool givesUp = false;

 private:
  Responder* const before_;
};

constexpr int longerThanAnyPlace = 80;
const QString typings[] = {QString(longerThanAnyPlace, u'A'), QString(longerThanAnyPlace, u'9'),
                           QString::fromUtf8("\xC5\x81\xC3\xB3")};

using Typed = std::map<std::size_t, QString>;  // what the boxes hold, by row

Typed typeEverywhere(DbEditor& editor, const QString& text) {
  Typed typed;
  for (std::size_t row = 0; row < editor.rows->inputs.size(); ++row) {
    const Input* const input = editor.rows->inputs[row];
    if (input == nullptr || input->control != input->box || !input->box->isEnabled() || input->box->isReadOnly())
      continue;
    QTest::sendKeyEvent(QTest::Click, input->box, Qt::Key_unknown, text, Qt::NoModifier);  // any letter at all
    typed[row] = input->box->text();
  }
  return typed;
}

// Sends until the editor takes what is left; what it has marked is not sent.
Typed sendUnmarked(DbEditor& editor, Typed typed, const CarefulUser& user) {
  for (int attempt = 0; attempt < 3; ++attempt) {
    const qsizetype before = user.said.size();
    click(editor.Command3);
    if (user.said.size() == before)
      return typed;
    for (std::size_t row = 0; row < editor.rows->Text4.size(); ++row)
      if (const QLabel* note = editor.rows->Text4[row]; note != nullptr && !note->text().isEmpty()) {
        typed.erase(row);
        editor.rows->Text2[row]->clear();
      }
  }
  ADD_FAILURE() << "never taken: " << user.said.last().toStdString();
  return {};
}

void expectRead(const DbEditor& editor, const Typed& typed) {
  for (const auto& [row, text] : typed)
    EXPECT_EQ(editor.rows->Text1[row]->text(), text) << "row " << row;
}

void inEditor(Page& page, int row, const std::function<void(DbEditor&)>& work) {
  bool opened = false;
  QTimer::singleShot(0, &page, [&] {
    auto* const editor = page.window()->findChild<DbEditor*>();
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
  WorkspaceShop shop(GetParam());
  AllDBinGrid& window = shop.open();
  CarefulUser user;
  int editors = 0;
  for (Page* page : window.pages) {
    const int row = page->grid->isVisibleTo(page) ? firstOpenRow(*page) : 0;
    if (row == 0)
      continue;
    ++editors;
    for (const QString& text : typings) {
      SCOPED_TRACE(std::string(page->database.names.file.abbreviation) + ' ' + text.left(3).toStdString());
      Typed typed;
      inEditor(*page, row, [&](DbEditor& editor) {
        typed = typeEverywhere(editor, text);
        if (!typed.empty())  // else its customer owes something, and nobody may change it
          typed = sendUnmarked(editor, typed, user);
        EXPECT_TRUE(typed.empty() || !editor.isVisible());
      });
      EXPECT_TRUE(page->write() && page->read());
      inEditor(*page, row, [&](DbEditor& editor) { expectRead(editor, typed); });
    }
  }
  EXPECT_GE(editors, 11);
}

TEST_P(Typing, IsNotLostWithoutAQuestion) {
  WorkspaceShop shop(GetParam());
  AllDBinGrid& window = shop.open();
  CarefulUser user;
  for (Page* page : window.pages) {
    const int row = page->grid->isVisibleTo(page) ? firstOpenRow(*page) : 0;
    if (row == 0)
      continue;
    SCOPED_TRACE(page->database.names.file.abbreviation);
    const auto questions = [&user](const auto& action) {
      user.said.clear();
      action();
      return user.said.size();
    };
    inEditor(*page, row, [&](DbEditor& editor) { EXPECT_EQ(questions([&] { editor.C3->trigger(); }), 0); });
    bool isLocked = false;
    inEditor(*page, row, [&](DbEditor& editor) {
      QLineEdit& name = *editor.rows->Text2[0];
      isLocked = !name.isEnabled();
      if (isLocked)
        return;
      QTest::mouseClick(&name, Qt::LeftButton);
      QTest::keyClicks(&name, "NUOVO");
      EXPECT_EQ(questions([&] { editor.C3->trigger(); }), 1);
      EXPECT_EQ(questions([&] { editor.close(); }), 1);
      EXPECT_TRUE(editor.isVisible() && name.text() == u"NUOVO");
      click(editor.Command3);
    });
    if (isLocked)
      continue;
    window.SSTab1->setCurrent(static_cast<int>(std::ranges::find(window.pages, page) - window.pages.begin()));
    EXPECT_EQ(questions([&] { click(page->restore); }), 1);
    EXPECT_EQ(questions([&] { window.C11->trigger(); }), 1);
    EXPECT_EQ(questions([&] { window.close(); }), 1);
    EXPECT_FALSE(page->isSaved());
    EXPECT_TRUE(page->write());
  }
  EXPECT_TRUE(window.isVisible());
}

INSTANTIATE_TEST_SUITE_P(Storage, Typing, ::testing::Values(Storing::Files, Storing::PenDrive));

}  // namespace
