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

inline const QColor newKeysBackground(0x12, 0x34, 0x56);  // in makeWideDepartmentKeyInSecondFont()

// Answers the colour dialog that the next click opens. An invalid colour cancels it.
inline void answerColourDialog(const QColor& colour) {
  platform::testing::expectColour(colour);
}

// Somebody at the two windows.
class TouchUser : public TouchDesk {
 public:
  using TouchDesk::TouchDesk;

  void openChooser() {
    chooser = std::make_unique<touch::KeyboardChoiceWindow>(session);
    chooser->show();
  }
  void openEditor() {
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    click(chooser->editGenericKeyboardButton);
    editor = chooser->findChild<touch::TouchKeyboardWindow*>();
    keyEditor = editor->editPanel;
    functionFrame = keyEditor->functionFrame;
  }
  void openEditorOn(Storage storage) {
    copyRegisterTo(storage);
    openChooser();
    openEditor();
  }

  void select(int position) const { click(editor->keyGrid->button(position)); }
  void edit(int position) const {
    select(position);
    click(editor->editButton);
  }
  QString caption(int position) const { return editor->keyGrid->button(position)->look().caption; }
  QString detail(touch::DetailFrame::Box box) const { return editor->detailFrame->valueBoxes[box]->text(); }

  void makeWideDepartmentKeyInSecondFont(int position) const {
    edit(position);
    click(functionFrame->chooseDepartmentButton);
    pick(functionFrame->departmentList, "ERBE AROMATICHE");
    click(keyEditor->wideButton);
    answerColourDialog(newKeysBackground);
    click(keyEditor->customColoursFrame->chooseBackgroundButton);
    click(keyEditor->customColoursFrame->whiteTextButton);
    keyEditor->fontBox->setCurrentIndex(1);
    click(keyEditor->applyButton);
  }
  void makePluKey(int position) const {
    edit(position);
    click(functionFrame->choosePluButton);
    EXPECT_FALSE(editor->isEnabled());
    clickRow(*functionFrame->picker->grid, 4);
    click(keyEditor->applyButton);
  }
  void moveKey(int from, int to) const {
    select(from);
    click(editor->moveKeyButton);
    click(editor->movePanel->targetGrid->button(to));
    click(editor->movePanel->confirmButton);
  }
  void removeKey(int position) const {
    select(position);
    click(editor->removeButton);
  }
  void giveLastAdditionalKey(const QString& functionName) const {
    click(editor->editAdditionalKeysButton);
    click(editor->additionalKeysPanel->keyButtons.back());
    pick(editor->additionalKeysPanel->functionList, functionName);
    click(editor->additionalKeysPanel->exitButton);
  }
  void saveAndExit() const {
    click(editor->saveAndExitButton);
    EXPECT_FALSE(editor->isVisible());
  }
  void chooseThemeAndExit(int theme) const {
    click(chooser->themeButtons[static_cast<std::size_t>(theme)]);
    chooser->exitAction->trigger();
    EXPECT_FALSE(chooser->isVisible());
  }

  std::unique_ptr<touch::KeyboardChoiceWindow> chooser;
  touch::TouchKeyboardWindow* editor = nullptr;
  touch::EditPanel* keyEditor = nullptr;
  touch::FunctionFrame* functionFrame = nullptr;
};

}  // namespace configurator::testing
