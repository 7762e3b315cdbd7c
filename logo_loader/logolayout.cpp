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
constexpr auto invertColoursCaption = Text{104};
constexpr auto progressCaption = Text{111};
constexpr auto convertCaption = Text{112};
constexpr auto qrTextCaption = Text{290};
constexpr auto confirmCaption = Text{291};
constexpr auto uploadCaption = Text{100};
constexpr auto uploadToolTip = Text{253};
constexpr auto nextNumberCaption = Text{114};
constexpr auto deletePicturesCaption = Text{115};

QHBoxLayout* commandRow(QPushButton* button, const Texts& texts, QPushButton* exit) {
  auto* row = new QHBoxLayout;
  row->addWidget(button, 1);
  row->addWidget(makeHelpButton(texts));
  row->addWidget(exit);
  return row;
}

template <class Layout>
QWidget* makePage(QWidget* content, QWidget* controls) {
  auto* page = new QWidget;
  auto* layout = new Layout(page);
  layout->setContentsMargins({});
  layout->setSpacing(10);
  layout->addWidget(content, 1);
  layout->addWidget(controls);
  return page;
}

}  // namespace

void LogoWindow::buildControls() {
  preview = new Preview(texts_[previewTitle]);
  conversionGroup = buildConversionGroup();
  qrCodeGroup = buildQrCodeGroup();
  uploadGroup = buildUploadGroup();
  testPrint = new TestPrint(mainWindow_, link_, texts_);

  picturePage_ = makePage<QHBoxLayout>(preview, conversionGroup);
  upperPageStack_ = new QStackedWidget;
  upperPageStack_->addWidget(picturePage_);
  upperPageStack_->addWidget(qrCodeGroup);
  uploadPage_ = makePage<QVBoxLayout>(upperPageStack_, uploadGroup);
  pageStack_ = new QStackedWidget;
  pageStack_->addWidget(uploadPage_);
  pageStack_->addWidget(testPrint);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(12, 8, 12, 8);
  layout->addWidget(pageStack_);
}

QGroupBox* LogoWindow::buildConversionGroup() {
  auto* sizeGroup = new QGroupBox(texts_[sizeTitle]);
  auto* grid = new QGridLayout(sizeGroup);
  grid->addWidget(new QLabel("X"), 0, 0);
  grid->addWidget(newWidthEdit = makeNumberBox(), 0, 1);
  grid->setColumnMinimumWidth(2, 8);
  grid->addWidget(new QLabel("Y"), 0, 3);
  grid->addWidget(newHeightEdit = makeNumberBox(), 0, 4);
  grid->setColumnStretch(5, 1);
  grid->addWidget(keepRatioBox = new QCheckBox(texts_[keepRatioCaption]), 1, 0, 1, 6);

  auto* progressRow = new QHBoxLayout;
  progressRow->addWidget(progressLabel = new QLabel(texts_[progressCaption]));
  progressRow->addWidget(conversionProgressBar = new QProgressBar, 1);
  convertButton = makeButton(texts_[convertCaption], "conversion");
  conversionExitButton = makeExitButton(texts_);

  auto* group = new QGroupBox(texts_[conversionTitle]);
  auto* layout = new QVBoxLayout(group);
  layout->addWidget(sizeGroup);
  layout->addWidget(invertColoursBox = new QCheckBox(texts_[invertColoursCaption]));
  layout->addStretch();
  layout->addLayout(progressRow);
  layout->addLayout(commandRow(convertButton, texts_, conversionExitButton));
  return group;
}

QGroupBox* LogoWindow::buildQrCodeGroup() {
  auto* group = new QGroupBox("QRCode");
  auto* grid = new QGridLayout(group);
  grid->addWidget(new QLabel(texts_[qrTextCaption]), 0, 0);
  grid->addWidget(qrTextEdit = new QLineEdit, 0, 1);
  grid->addWidget(confirmQrTextButton = makeButton(texts_[confirmCaption], "check"), 0, 2);
  grid->setRowStretch(1, 1);
  return group;
}

QGroupBox* LogoWindow::buildUploadGroup() {
  uploadButton = makeButton(texts_[uploadCaption], "upload");
  uploadButton->setToolTip(texts_[uploadToolTip]);
  uploadExitButton = makeExitButton(texts_);

  auto* group = new QGroupBox(texts_[uploadCaption]);
  auto* grid = new QGridLayout(group);
  grid->addWidget(new QLabel(texts_[pictureCountCaption]), 0, 0);
  grid->addWidget(pictureCountEdit = makeReadOnlyNumberBox(), 0, 1);
  grid->addWidget(new QLabel(texts_[nextNumberCaption]), 1, 0);
  grid->addWidget(nextNumberEdit = makeReadOnlyNumberBox(), 1, 1);
  grid->setColumnStretch(2, 1);
  grid->addWidget(deletePicturesBox = new QCheckBox(texts_[deletePicturesCaption]), 0, 3);
  grid->addLayout(commandRow(uploadButton, texts_, uploadExitButton), 1, 3);
  const int width = std::max(convertButton->sizeHint().width(), uploadButton->sizeHint().width());
  convertButton->setMinimumWidth(width);
  uploadButton->setMinimumWidth(width);
  grid->setColumnMinimumWidth(
      3, conversionGroup->layout()->sizeHint().shrunkBy(conversionGroup->layout()->contentsMargins()).width());
  return group;
}

}  // namespace logo_loader
