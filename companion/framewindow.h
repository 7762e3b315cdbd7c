#pragma once

#include <QLabel>
#include <vector>

#include "platform/window.h"

class QStackedWidget;

namespace companion {

// A tool's main window: menus, a status bar of panels and, between them, one child widget.
class FrameWindow : public platform::Window {
  Q_OBJECT

 public:
  // The first panel of the status bar takes the width that the others leave. The frame shows the icon while no child is
  // open.
  FrameWindow(const QString& iconName, int panelCount);

  void replaceChild(QWidget* child);  // takes ownership; the former child is deleted
  void closeChild();                  // the child may call this itself: it is deleted a moment later
  QWidget* child() const { return child_; }

  std::vector<QLabel*> statusPanels;  // the panels of the status bar

 protected:
  virtual void afterFirstShow() {}  // once, as soon as the frame is on the screen
  void showEvent(QShowEvent* event) override;

 private:
  QStackedWidget* stack_;
  QWidget* child_ = nullptr;
  bool wasShown_ = false;
};

}  // namespace companion
