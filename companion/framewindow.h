#pragma once

#include <QLabel>
#include <vector>

#include "platform/window.h"

class QStackedWidget;

namespace companion {

// A tool's main window: menus, a status bar of panels, and room for one child window, which fills it.
class FrameWindow : public platform::Window {
  Q_OBJECT

 public:
  // The tool's icon stands in the empty frame. The first panel takes the room that the others leave.
  FrameWindow(const QString& icon, int panels);

  void openChild(QWidget* child);  // takes it over, in place of the former one
  void closeChild();               // the child may call this itself: it is deleted a moment later
  QWidget* child() const { return child_; }

  std::vector<QLabel*> status;  // from 0

 protected:
  virtual void startUp() {}  // once, as soon as the frame is on the screen
  void showEvent(QShowEvent* event) override;

 private:
  QStackedWidget* room_;
  QWidget* child_ = nullptr;
  bool started_ = false;
};

}  // namespace companion
