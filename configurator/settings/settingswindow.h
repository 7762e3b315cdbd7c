#pragma once

#include <QListWidget>
#include <QPushButton>

#include "configurator/settings/settingspages.h"
#include "configurator/settings/settingstorage.h"
#include "platform/window.h"

namespace configurator {

// The window "Other settings", for settings that no other window edits. It works on the register itself or on the
// open configuration.
class SettingsWindow : public platform::Window {
  Q_OBJECT

 public:
  SettingsWindow(Session& session, QWidget* parent);

  QAction* restoreAction;
  QAction* saveAction;  // sends to the register, if the session works on one
  QAction* exitAction;

  SettingsPages* pages;
  QPushButton* reportsHelpButton;
  QListWidget* reportsHelpList;
  QPushButton* checkValuesButton;
  QPushButton* checkSlipButton;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void buildMenus();
  QWidget* buildControlsBelowTabs();
  QWidget* buildCheckBoxLegend();
  QWidget* buildReportsHelpButton();
  QPushButton* buildCheckButton();

  bool isSaved() const;
  void restoreSettings();
  void loadSettings();
  void showEntries();     // opens the page of the first fault, if there is one
  bool checkNewValues();  // false: the user has been told that values are wrong
  bool confirmLoweredNumbers();
  void saveSettings();
  void showResult(const SettingsResult& result);  // adds an entry to the history if files were saved

  Session& session_;
  SettingEntries entries_;
};

}  // namespace configurator
