#pragma once

#include <QPushButton>

#include "configurator/settings/entrystorage.h"
#include "configurator/settings/settingspages.h"
#include "platform/window.h"

namespace configurator {

// The editor of the register's other settings, on the register itself or in the open configuration.
class SettingsWindow : public platform::Window {
  Q_OBJECT

 public:
  SettingsWindow(Session& session, QWidget* owner);

  QAction* C11;  // restore
  QAction* C12;  // save or send
  QAction* C3;   // exit

  SettingsPages* SSTab1;
  QPushButton* Command1;  // shows List1
  QListWidget* List1;     // where the reports are explained
  QPushButton* Command2;  // check, below the values
  QPushButton* Command3;  // check, below the slip printer's

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void buildMenus();
  QWidget* buildTabCommands();
  QWidget* buildLegend();
  QWidget* buildReportsHelp();
  QPushButton* buildCheckButton();

  bool ImpostazioniSalvate() const;
  void C11_Click();
  void read();
  void showEntries();  // and the first that is wrong
  bool check();        // true when all is well
  bool mayNumberAgain() const;
  void C12_Click();
  void tell(const SettingsResult& result);

  Session& session_;
  SettingEntries entries_;
};

}  // namespace configurator
