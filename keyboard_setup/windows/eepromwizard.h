#pragma once

#include <QPushButton>
#include <QStackedWidget>

#include "keyboard_setup/windows/identitypage.h"
#include "keyboard_setup/windows/services.h"
#include "platform/window.h"

namespace keyboard_setup {

// Shows and rewrites the identity block of each module (the bytes that tell what the module is). The user is led
// through this step by step. The texts in this window are in English, whatever language he has chosen.
class EepromWizard : public platform::Window {
  Q_OBJECT

 public:
  enum Step { Warning, Cabling, LineOpen, Modules };

  EepromWizard(Services& services, const ChosenLine& line, QWidget* parent);

  Step step() const { return Step(pageStack->currentIndex()); }

  QStackedWidget* const pageStack;
  IdentityPage* const identityPage;
  QPushButton* const writeButton;
  QPushButton* const previousButton;
  QPushButton* const nextButton;
  QPushButton* const cancelButton;

 protected:
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  void arrangeControls();
  void rereadOnReturn(QWindow* focusWindow);
  void refreshButtons();
  // Runs the work while the buttons are disabled. Does nothing if the program is busy.
  void runCommand(const std::function<void()>& work);
  // Shows the page of this step and does its work, such as opening the serial line. If the line cannot be opened or the
  // modules cannot be read, the user gets back to the page that tells how to connect the cables. If another program
  // uses the line, the wizard closes, unless the user has chosen new device types that are not written yet.
  void enterStep(Step step);
  void openLine();
  bool readModules();  // false: no module was found, or reading them failed
  void writeModules();
  void closeLine();

  Services& services_;
  StatusBar& statusBar_;
  const ChosenLine chosenLine_;
  ModuleLine line_;
  Eeprom eeprom_;
  bool mainWindowHadFocus_ = false;
};

}  // namespace keyboard_setup
