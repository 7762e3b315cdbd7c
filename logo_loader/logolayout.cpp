#include <QGridLayout>
#include <QStackedWidget>

#include "logo_loader/logowindow.h"
#include "logo_loader/widgets.h"

namespace logo_loader {
namespace {

constexpr auto previewTitle = Text{110};
constexpr auto conversionTitle = Text{283};
constexpr auto sizeTitle = Text{103};
constexpr auto keepRatioCaption = Text{281};
constexpr auto reverseCaption = Text{104};
constexpr auto convertingCaption = Text{111};
constexpr auto convertCaption = Text{112};
constexpr auto qrTextCaption = Text{290};
constexpr auto confirmCaption = Text{291};
constexpr auto uploadCaption = Text{100};
constexpr auto intoRegister = Text{253};
constexpr auto nextNumberCaption = Text{114};
constexpr auto resetListCaption = Text{115};

QHBoxLayout* commandRow(QPushButton* command, const Texts& texts, QPushButton* exit) {
  auto* row = new QHBoxLayout;
  row->addWidget(command, 1);
  row->addWidget(helpButton(texts));
  row->addWidget(exit);
  return row;
}

template <class Layout>
QWidget* page(QWidget* growing, QWidget* fixed) {
  auto* page = new QWidget;
  auto* layout = new Layout(page);
  layout->setContentsMargins({});
  layout->setSpacing(10);
  layout->addWidget(growing, 1);
  layout->addWidget(fixed);
  return page;
}

}  // namespace

void LogoWindow::buildControls() {
  preview = new Preview(texts_[previewTitle]);
  conversion = buildConversion();
  qrCode = buildQrCode();
  uploading = buildUploading();
  testPrint = new TestPrint(mainWindow_, link_, texts_);

  picturePage_ = page<QHBoxLayout>(preview, conversion);
  upper_ = new QStackedWidget;
  upper_->addWidget(picturePage_);
  upper_->addWidget(qrCode);
  workPage_ = page<QVBoxLayout>(upper_, uploading);
  pages_ = new QStackedWidget;
  pages_->addWidget(workPage_);
  pages_->addWidget(testPrint);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(12, 8, 12, 8);
  layout->addWidget(pages_);
}

QGroupBox* LogoWindow::buildConversion() {
  auto* sides = new QGroupBox(texts_[sizeTitle]);
  auto* grid = new QGridLayout(sides);
  grid->addWidget(new QLabel("X"), 0, 0);
  grid->addWidget(newWidth = numberBox(), 0, 1);
  grid->setColumnMinimumWidth(2, 8);
  grid->addWidget(new QLabel("Y"), 0, 3);
  grid->addWidget(newHeight = numberBox(), 0, 4);
  grid->setColumnStretch(5, 1);
  grid->addWidget(keepRatio = new QCheckBox(texts_[keepRatioCaption]), 1, 0, 1, 6);

  auto* progress = new QHBoxLayout;
  progress->addWidget(converting = new QLabel(texts_[convertingCaption]));
  progress->addWidget(conversionProgress = new QProgressBar, 1);
  convert = button(texts_[convertCaption], "conversion");
  conversionExit = exitButton(texts_);

  auto* group = new QGroupBox(texts_[conversionTitle]);
  auto* rows = new QVBoxLayout(group);
  rows->addWidget(sides);
  rows->addWidget(reverse = new QCheckBox(texts_[reverseCaption]));
  rows->addStretch();
  rows->addLayout(progress);
  rows->addLayout(commandRow(convert, texts_, conversionExit));
  return group;
}

QGroupBox* LogoWindow::buildQrCode() {
  auto* group = new QGroupBox("QRCode");
  auto* grid = new QGridLayout(group);
  grid->addWidget(new QLabel(texts_[qrTextCaption]), 0, 0);
  grid->addWidget(qrText = new QLineEdit, 0, 1);
  grid->addWidget(confirm = button(texts_[confirmCaption], "check"), 0, 2);
  grid->setRowStretch(1, 1);
  return group;
}

QGroupBox* LogoWindow::buildUploading() {
  upload = button(texts_[uploadCaption], "upload");
  upload->setToolTip(texts_[intoRegister]);
  uploadExit = exitButton(texts_);

  auto* group = new QGroupBox(texts_[uploadCaption]);
  auto* grid = new QGridLayout(group);
  grid->addWidget(new QLabel(texts_[storedCaption]), 0, 0);
  grid->addWidget(storedPictures = readOnlyNumberBox(), 0, 1);
  grid->addWidget(new QLabel(texts_[nextNumberCaption]), 1, 0);
  grid->addWidget(nextNumber = readOnlyNumberBox(), 1, 1);
  grid->setColumnStretch(2, 1);
  grid->addWidget(resetList = new QCheckBox(texts_[resetListCaption]), 0, 3);
  grid->addLayout(commandRow(upload, texts_, uploadExit), 1, 3);
  const int width = std::max(convert->sizeHint().width(), upload->sizeHint().width());
  convert->setMinimumWidth(width);
  upload->setMinimumWidth(width);
  grid->setColumnMinimumWidth(
      3, conversion->layout()->sizeHint().shrunkBy(conversion->layout()->contentsMargins()).width());
  return group;
}

}  // namespace logo_loader
