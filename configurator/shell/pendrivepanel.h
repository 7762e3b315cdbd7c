#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <functional>

#include "configurator/core/session.h"

namespace configurator {

class MainWindow;

// Lets the user pick a pen drive, copies its files to the work folder, and writes them back after the work.
class PenDrivePanel : public QGroupBox {
  Q_OBJECT

 public:
  // Writes the edited settings to the preset files in the work folder, before these are copied back to the pen drive.
  // Returns false if this failed.
  using PresetUpdate = std::function<bool(Session&)>;

  PenDrivePanel(Session& session, MainWindow& window, PresetUpdate convertBackToPresetFiles);

  void beginChoosing();  // lists the pen drives that have data of a register
  bool isChoosing() const { return isChoosing_; }
  QString selectedFolder() const;  // empty: no drive is selected
  bool closeDrive();               // false: the user cancelled or writing failed, so the drive stays open

  QListWidget* driveList;
  QPushButton* confirmButton;
  QPushButton* cancelButton;

 private:
  void listDrives();
  void openDrive();
  void cancelChoosing();
  // Asks the user what to do with the changes. Returns false if he cancels or writing fails.
  bool writeBackOrDiscard();

  Session& session_;
  MainWindow& window_;
  const PresetUpdate updatePresetFiles_;
  bool isChoosing_ = false;
  QLabel* noDriveLabel_;
};

}  // namespace configurator
