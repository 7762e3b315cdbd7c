#pragma once

#include "configurator/keyboard/touch/keyboardchoicewindow.h"
#include "configurator/keyboard/touch/tests/touchdesk.h"
#include "configurator/keyboard/touch/touchkeyboardwindow.h"

namespace configurator::testing {

inline void pick(QListWidget* list, const QString& text) {
  ASSERT_TRUE(list->isVisible());
  const QList<QListWidgetItem*> found = list->findItems(text, Qt::MatchExactly);
  ASSERT_FALSE(found.isEmpty()) << text.toStdString();
  list->scrollToItem(found.first());
  QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualItemRect(found.first()).center());
}

// Somebody at the two windows.
class User : public TouchDesk {
 public:
  using TouchDesk::TouchDesk;

  void openChooser() {
    chooser = std::make_unique<touch::KeyboardChoiceWindow>(session);
    chooser->show();
  }
  void openEditor() {
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    click(chooser->Command2);
    editor = chooser->findChild<touch::TouchKeyboardWindow*>();
    panel = editor->Frame6;
    function = panel->Frame5;
  }
  void start(Storage storage) {
    take(storage);
    openChooser();
    openEditor();
  }

  void select(int position) const { click(editor->Command1->key(position)); }
  void edit(int position) const {
    select(position);
    click(editor->Command14);
  }
  QString caption(int position) const { return editor->Command1->key(position)->look().caption; }
  QString detail(touch::DetailFrame::Box box) const { return editor->Frame2->Text6[box]->text(); }

  // On the second page of the factory's keyboard.
  void doTheDaysWork() {
    click(editor->Command4);
    edit(8);
    click(function->Command10);
    pick(function->List1, "ERBE AROMATICHE");
    click(panel->Command6);
    platform::testing::expectColour(QColor(0x12, 0x34, 0x56));
    click(panel->Frame8->Command18);
    click(panel->Frame8->Text10);
    panel->Combo1->setCurrentIndex(1);
    click(panel->Command15);

    edit(10);
    click(function->Command9);
    EXPECT_FALSE(editor->isEnabled());
    clickRow(*function->picker->plus, 4);
    click(panel->Command15);

    select(0);
    click(editor->Command23);
    click(editor->Frame10->Command24->key(15));
    click(editor->Frame10->Command26);
    select(1);
    click(editor->Command13);

    click(editor->Command20);
    click(editor->Frame9->Command31.empty() ? editor->Frame9->Command21[11] : editor->Frame9->Command31[13]);
    pick(editor->Frame9->List4, "Barcode Data-Matrix");
    click(editor->Frame9->Command22);
    click(editor->Command2);
    EXPECT_FALSE(editor->isVisible());
    click(chooser->Command3[2]);
    chooser->C3->trigger();
    EXPECT_FALSE(chooser->isVisible());
  }

  std::unique_ptr<touch::KeyboardChoiceWindow> chooser;
  touch::TouchKeyboardWindow* editor = nullptr;
  touch::EditPanel* panel = nullptr;
  touch::FunctionFrame* function = nullptr;
};

}  // namespace configurator::testing
