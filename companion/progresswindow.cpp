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
    setFixedHeight(iconSize + 8);
    const bool isUpload = direction == ProgressWindow::Direction::Upload;
    animation_.setStartValue(isUpload ? 0.0 : 1.0);
    animation_.setEndValue(isUpload ? 1.0 : 0.0);
    animation_.setDuration(2400);
    animation_.setLoopCount(-1);
    connect(&animation_, &QVariantAnimation::valueChanged, this, qOverload<>(&QWidget::update));
  }

 protected:
  void showEvent(QShowEvent*) override { animation_.start(); }
  void hideEvent(QHideEvent*) override { animation_.stop(); }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const int top = height() - iconSize;
    folderIcon_.paint(&painter, 0, top, iconSize, iconSize);
    registerIcon_.paint(&painter, width() - iconSize, top, iconSize, iconSize);
    for (int sheet = 0; sheet < sheetCount; ++sheet) {
      const double progress =
          std::fmod(animation_.currentValue().toDouble() + static_cast<double>(sheet) / sheetCount, 1.0);
      const double rise = std::sin(progress * std::numbers::pi);
      painter.setOpacity(std::min(1.0, 2 * rise));
      sheetIcon_.paint(&painter, iconSize + qRound(progress * (width() - 2 * iconSize - sheetSize)),
                       qRound((1 - rise) * (height() - sheetSize - 8)), sheetSize, sheetSize);
    }
  }

 private:
  static constexpr int iconSize = 48;
  static constexpr int sheetSize = 24;
  static constexpr int sheetCount = 3;

  QIcon folderIcon_ = platform::icon("open");
  QIcon registerIcon_ = platform::icon("register");
  QIcon sheetIcon_ = platform::icon("notes");
  QVariantAnimation animation_;
};

}  // namespace

ProgressWindow::ProgressWindow(QWidget& frame, Direction direction, const QString& title, const QString& activity)
    : Window(Border::NoControls, &frame),
      animation(new TransferAnimation(direction)),
      captionLabel(new QLabel(activity)),
      addressEdit(new QLineEdit),
      progressBar(new QProgressBar) {
  setWindowTitle(title);
  setEnabled(true);  // otherwise the disabled frame would disable this window, too
  setCursor(Qt::WaitCursor);
  setAttribute(Qt::WA_ShowWithoutActivating);  // the frame stays active, and owns the box with the result
  addressEdit->setReadOnly(true);
  addressEdit->setFocusPolicy(Qt::NoFocus);
  addressEdit->setAlignment(Qt::AlignCenter);
  addressEdit->setFont(platform::fixedPitchFont());
  addressEdit->setFixedWidth(96);
  progressBar->setValue(0);

  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(18, 14, 18, 18);
  layout->addWidget(animation, 0, 0, 1, 2);
  layout->addWidget(captionLabel, 1, 0);
  layout->addWidget(addressEdit, 1, 1);
  layout->addWidget(progressBar, 2, 0, 1, 2);
  layout->setColumnStretch(0, 1);
  addressEdit->hide();
  setCentralWidget(content);
  setContentSizeTwips(4824, 2100);
  moveRelativeTo(frame, 2600, 2000);
}

}  // namespace companion
