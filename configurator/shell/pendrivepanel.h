#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

#include "configurator/core/session.h"

namespace configurator {

// Where the user picks the pen drive whose configuration he wants to work on.
class PenDrivePanel : public QGroupBox {
  Q_OBJECT

 public:
  explicit PenDrivePanel(Session& session, QWidget* parent = nullptr);

  void search();           // afresh
  QString folder() const;  // the chosen one, empty when none is

  QLabel* drivesCaption;
  QListWidget* drives;
  QPushButton* confirm;
  QPushButton* cancel;

 private:
  Session& session_;
  QLabel* noneFound_;
};

}  // namespace configurator
