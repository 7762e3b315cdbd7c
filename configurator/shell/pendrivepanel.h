#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <functional>

#include "configurator/core/session.h"

namespace configurator {

class MainWindow;

// The way of a pen drive's data: the user picks the drive, works on a copy of its files, and has them written back.
class PenDrivePanel : public QGroupBox {
  Q_OBJECT

 public:
  using Completion = std::function<bool(Session&)>;  // of the preset files, before they go back; false when it failed

  PenDrivePanel(Session& session, MainWindow& window, Completion completePresets);

  void choose();  // lists the drives that there are now, and waits for the user's choice
  bool isChoosing() const { return isChoosing_; }
  QString chosenFolder() const;  // on the chosen drive, empty when none is
  bool finishWork();             // false when what was changed is not on the drive yet, and stays open for another try

  QListWidget* drives;
  QPushButton* confirm;
  QPushButton* cancel;

 private:
  void search();
  void openDrive();
  void stopChoosing();
  bool writeBack();

  Session& session_;
  MainWindow& window_;
  const Completion completePresets_;
  bool isChoosing_ = false;
  QLabel* noneFound_;
};

}  // namespace configurator
