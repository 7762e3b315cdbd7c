#include "companion/framewindow.h"

#include <QStackedWidget>
#include <QStatusBar>
#include <QTimer>
#include <utility>

#include "companion/elidedlabel.h"
#include "platform/controls.h"

namespace companion {

FrameWindow::FrameWindow(const QString& iconName, int panelCount)
    : Window(Border::Sizable), stack_(new QStackedWidget) {
  setWindowIcon(platform::icon(iconName));
  auto* backdrop = new QLabel;
  backdrop->setAlignment(Qt::AlignCenter);
  backdrop->setPixmap(windowIcon().pixmap(QSize(96, 96), devicePixelRatio(), QIcon::Disabled));
  stack_->addWidget(backdrop);
  setCentralWidget(stack_);

  statusBar()->setSizeGripEnabled(false);
  for (int index = 0; index < panelCount; ++index) {
    QLabel* panel = index == 0 ? new ElidedLabel : new QLabel;
    panel->setTextFormat(Qt::PlainText);
    panel->setContentsMargins(8, 2, 8, 2);
    statusBar()->addPermanentWidget(panel, index == 0 ? 1 : 0);
    statusPanels.push_back(panel);
  }
}

void FrameWindow::replaceChild(QWidget* child) {
  closeChild();
  child_ = child;
  stack_->setCurrentIndex(stack_->addWidget(child));
  // Enlarges the frame if the child needs more room, because the texts of some languages are longer.
  stack_->setMinimumSize(stack_->minimumSize().expandedTo(child->minimumSizeHint()));
  child->setFocus();  // the empty frame had no control that could take the focus
}

void FrameWindow::closeChild() {
  if (QWidget* const oldChild = std::exchange(child_, nullptr)) {
    stack_->removeWidget(oldChild);
    oldChild->hide();
    oldChild->deleteLater();
  }
}

void FrameWindow::showEvent(QShowEvent* event) {
  Window::showEvent(event);
  if (!std::exchange(wasShown_, true))
    QTimer::singleShot(0, this, &FrameWindow::afterFirstShow);
}

}  // namespace companion
