#include "configurator/shell/busynotice.h"

#include <QPainter>
#include <QTimer>
#include <QVBoxLayout>

#include "platform/controls.h"

namespace configurator {
namespace {

// A light that runs along a track and begins again.
class BusyAnimation : public QWidget {
 public:
  BusyAnimation() {
    setFixedHeight(8);
    connect(&timer_, &QTimer::timeout, this, [this] {
      step_ = (step_ + 1) % stepCount;
      update();
    });
    timer_.start(30);
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    const double length = width() / 3.0;
    const double start = step_ * (width() + length) / stepCount - length;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(palette().window());
    painter.drawRoundedRect(rect(), 4, 4);
    painter.setBrush(palette().highlight());
    painter.drawRoundedRect(QRectF(start, 0, length, height()).intersected(rect()), 4, 4);
  }

 private:
  static constexpr int stepCount = 60;
  int step_ = stepCount / 2;
  QTimer timer_;
};

}  // namespace

BusyNotice::BusyNotice(const Session& session, QWidget& parent, Text text, Indicator indicator)
    : Window(Border::NoControls, &parent) {
  setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
  setAttribute(Qt::WA_QuitOnClose, false);
  setBusy(true);

  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("hours").pixmap(40, 40));
  messageLabel = new QLabel(session.texts.trimmed(text));
  QFont font = messageLabel->font();
  font.setPointSize(18);
  messageLabel->setFont(font);

  auto* frame = new QFrame;
  frame->setFrameStyle(QFrame::StyledPanel | QFrame::Plain);
  frame->setAutoFillBackground(true);
  frame->setBackgroundRole(QPalette::Base);
  auto* layout = new QGridLayout(frame);
  layout->setContentsMargins(28, 24, 28, 24);
  layout->setSpacing(18);
  layout->addWidget(picture, 0, 0);
  layout->addWidget(messageLabel, 0, 1);
  layout->setColumnStretch(1, 1);
  if (indicator == Indicator::Animation)
    layout->addWidget(new BusyAnimation, 1, 0, 1, 2);
  if (indicator == Indicator::ProgressBar) {
    progressBar = new QProgressBar;
    progressBar->setTextVisible(false);
    progressBar->setFixedHeight(8);
    progressBar->setValue(0);
    layout->addWidget(progressBar, 1, 0, 1, 2);
  }
  frame->setMinimumWidth(380);
  setCentralWidget(frame);

  move(parent.frameGeometry().center() - QPoint(sizeHint().width() / 2, sizeHint().height() / 2));
  show();
  repaintNow();
}

void BusyNotice::setProgress(int done, int total) {
  if (progressBar != nullptr && total > 0)
    progressBar->setValue(done * progressBar->maximum() / total);
}

}  // namespace configurator
