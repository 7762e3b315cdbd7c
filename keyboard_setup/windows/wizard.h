#pragma once

#include <QPushButton>
#include <QStackedWidget>

#include "keyboard_setup/windows/desk.h"
#include "keyboard_setup/windows/identitypage.h"
#include "platform/window.h"

namespace keyboard_setup {

// Leads a technician to the modules' identity blocks, shows them and writes new ones. It speaks English only.
class frmEeprom : public platform::Window {
  Q_OBJECT

 public:
  enum Step { Warning, Cabling, LineOpen, Modules };

  frmEeprom(Desk& desk, const PosCfg& cfg, QWidget* frame);

  Step WizardStep() const { return Step(WizFrame->currentIndex()); }

  QStackedWidget* const WizFrame;
  IdentityPage* const identities;
  QPushButton* const UpdateCommand;
  QPushButton* const BackCommand;
  QPushButton* const NextCommand;
  QPushButton* const CancelCommand;

 protected:
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  void layOut();
  void followFocus(QWindow* focus);
  void SetWizardButtons();
  void locked(const std::function<void()>& work);
  void EepromWizard(Step step);
  void openLine();
  bool readModules();
  void writeModules();
  void release();

  Desk& desk_;
  StatusStrip& status_;
  const PosCfg cfg_;
  ModuleLine line_;
  Eeprom eeprom_;
  bool frameHadFocus_ = false;
};

}  // namespace keyboard_setup
