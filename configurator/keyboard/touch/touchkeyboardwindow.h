#pragma once

#include <QStackedWidget>

#include "configurator/keyboard/touch/additionalpanel.h"
#include "configurator/keyboard/touch/detailframe.h"
#include "configurator/keyboard/touch/editpanel.h"
#include "configurator/keyboard/touch/movepanel.h"
#include "configurator/keyboard/touch/storage.h"
#include "platform/window.h"

namespace configurator::touch {

// The keys of a touch register, page by page, in the open configuration or on its pen drive. It is shown once.
class TouchKeyboardWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit TouchKeyboardWindow(Session& session, QWidget* owner = nullptr);

  QAction* C2;  // help
  QAction* C3;  // exit

  QWidget* Frame1;  // the page and its commands
  KeyGrid* Command1;
  QLabel* Label1;          // its number
  QLabel* Picture3;        // there are pages before it
  QLabel* Picture4;        // of a pen drive
  QPushButton* Command3;   // previous page
  QPushButton* Command4;   // next page
  QPushButton* Command14;  // edit
  QPushButton* Command23;  // move
  QPushButton* Command13;  // delete
  QPushButton* Command20;  // additional keys
  QPushButton* Command29;  // save
  QPushButton* Command2;   // save and leave

  DetailFrame* Frame2;
  MovePanel* Frame10;  // in place of the details
  EditPanel* Frame6;   // this and the next in place of all
  AdditionalPanel* Frame9;

 protected:
  void load() override;
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  QLayout* buildHeading();
  QLayout* buildCommands();
  void arrange();
  void connectCommands();

  void takeDepartmentTexts(const Choices& choices);
  void showAdditionalKeys(const Choices& choices);

  void showPanel(QWidget* panel);  // null: none
  void turnTo(int page);
  void drawPage();
  void tellRefusedSizes();
  void select(int position);
  int selectedSlot() const { return page_.at(PosizioneSelezionata).slot; }

  void Command13_Click();
  void Command14_Click();
  void Command15_Click(DatiTasto key);
  void Command23_Click();
  void Command26_Click(int position);
  bool Command29_Click();

  Session& session_;
  const std::unique_ptr<KeyboardStorage> storage_;
  Keyboard keyboard_;
  PageLayout page_;
  int PaginaCorrente = 1;
  int PosizioneSelezionata = 0;
  QStackedWidget* panels_;
  QStackedWidget* belowPage_;
};

}  // namespace configurator::touch
