#pragma once

#include "platform/nameview.h"

namespace platform {

// A list from which the user picks an item with a click or Enter. Arrow keys and typed letters only move the mark.
class PickList : public NameList {
  Q_OBJECT

 public:
  explicit PickList(QWidget* parent = nullptr);

 Q_SIGNALS:
  void picked(QListWidgetItem* item);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace platform
