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

  QLabel* Label11;
  QListWidget* List5;
  QPushButton* Command7;
  QPushButton* Command8;

 private:
  Session& session_;
  QLabel* nothing_;
};

}  // namespace configurator
