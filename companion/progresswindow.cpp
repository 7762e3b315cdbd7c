#include "companion/progresswindow.h"

#include <QGridLayout>
#include <QPainter>
#include <QVariantAnimation>
#include <cmath>
#include <numbers>

#include "platform/controls.h"

namespace companion {
namespace {

class TransferAnimation : public QWidget {
 public:
  explicit TransferAnimation(ProgressWindow::Direction direction) {
    setFixedHeight(endSize + 8);
    const bool forward = direction == ProgressWindow::Direction::Upload;
    flight_.setStartValue(forward ? 0.0 : 1.0);
    flight_.setEndValue(forward ? 1.0 : 0.0);
    flight_.setDuration(2400);
    flight_.setLoopCount(-1);
    connect(&flight_, &QVariantAnimation::valueChanged, this, qOverload<>(&QWidget::update));
  }

 protected:
  void showEvent(QShowEvent*) override { flight_.start(); }
  void hideEvent(QHideEvent*) override { flight_.stop(); }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const int top = height() - endSize;
    folder_.paint(&painter, 0, top, endSize, endSize);
    register_.paint(&painter, width() - endSize, top, endSize, endSize);
    for (int sheet = 0; sheet < sheets; ++sheet) {
      const double way = std::fmod(flight_.currentValue().toDouble() + static_cast<double>(sheet) / sheets, 1.0);
      const double rise = std::sin(way * std::numbers::pi);
      painter.setOpacity(std::min(1.0, 2 * rise));
      sheet_.paint(&painter, endSize + qRound(way * (width() - 2 * endSize - sheetSize)),
                   qRound((1 - rise) * (height() - sheetSize - 8)), sheetSize, sheetSize);
    }
  }

 private:
  static constexpr int endSize = 48;
  static constexpr int sheetSize = 24;
  static constexpr int sheets = 3;

  QIcon folder_ = platform::icon("open");
  QIcon register_ = platform::icon("register");
  QIcon sheet_ = platform::icon("notes");
  QVariantAnimation flight_;
};

}  // namespace

ProgressWindow::ProgressWindow(QWidget& frame, Direction direction, const QString& title, const QString& activity)
    : Window(Border::NoControls, &frame),
      animation(new TransferAnimation(direction)),
      caption(new QLabel(activity)),
      address(new QLineEdit),
      bar(new QProgressBar) {
  setWindowTitle(title);
  setEnabled(true);  // otherwise the disabled frame would disable this window, too
  setCursor(Qt::WaitCursor);
  setAttribute(Qt::WA_ShowWithoutActivating);  // the frame stays active, and owns the box with the result
  address->setReadOnly(true);
  address->setFocusPolicy(Qt::NoFocus);
  address->setAlignment(Qt::AlignCenter);
  address->setFont(platform::fixedPitchFont());
  address->setFixedWidth(96);
  bar->setValue(0);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(18, 14, 18, 18);
  layout->addWidget(animation, 0, 0, 1, 2);
  layout->addWidget(caption, 1, 0);
  layout->addWidget(address, 1, 1);
  layout->addWidget(bar, 2, 0, 1, 2);
  layout->setColumnStretch(0, 1);
  address->hide();
  setCentralWidget(content);
  setContentSizeTwips(4824, 2100);
  placeFromTopLeftOf(frame, 2600, 2000);
}

}  // namespace companion
