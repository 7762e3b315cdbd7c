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
constexpr auto conversionRuns = Text{111};
constexpr auto convertCaption = Text{112};
constexpr auto qrTextCaption = Text{290};
constexpr auto confirmCaption = Text{291};
constexpr auto loadCaption = Text{100};
constexpr auto intoRegister = Text{253};
constexpr auto nextNumberCaption = Text{114};
constexpr auto resetListCaption = Text{115};

QHBoxLayout* commandRow(QPushButton* command, QPushButton* help, QPushButton* exit) {
  auto* row = new QHBoxLayout;
  row->addWidget(command, 1);
  row->addWidget(help);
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

void Form1::buildControls() {
  Frame2 = new Preview(texts_[previewTitle]);
  Frame8 = buildConversion();
  Frame14 = buildQrCode();
  Frame10 = buildLoading();
  Frame11 = new PrintFrame(frame_, link_, texts_);

  picturePage_ = page<QHBoxLayout>(Frame2, Frame8);
  upper_ = new QStackedWidget;
  upper_->addWidget(picturePage_);
  upper_->addWidget(Frame14);
  workPage_ = page<QVBoxLayout>(upper_, Frame10);
  pages_ = new QStackedWidget;
  pages_->addWidget(workPage_);
  pages_->addWidget(Frame11);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(12, 8, 12, 8);
  layout->addWidget(pages_);
}

QGroupBox* Form1::buildConversion() {
  auto* Frame3 = new QGroupBox(texts_[sizeTitle]);
  auto* size = new QGridLayout(Frame3);
  size->addWidget(new QLabel("X"), 0, 0);
  size->addWidget(txtDpix = numberBox(), 0, 1);
  size->setColumnMinimumWidth(2, 8);
  size->addWidget(new QLabel("Y"), 0, 3);
  size->addWidget(txtDpiy = numberBox(), 0, 4);
  size->setColumnStretch(5, 1);
  size->addWidget(Check2 = new QCheckBox(texts_[keepRatioCaption]), 1, 0, 1, 6);

  auto* progress = new QHBoxLayout;
  progress->addWidget(lblLoadPicture = new QLabel(texts_[conversionRuns]));
  progress->addWidget(ProgressBar2 = new QProgressBar, 1);
  cmdTrasforma = button(texts_[convertCaption], "conversion");
  cmdHelpLoad = helpButton(texts_);
  cmdEsciLoad = exitButton(texts_);

  auto* frame = new QGroupBox(texts_[conversionTitle]);
  auto* rows = new QVBoxLayout(frame);
  rows->addWidget(Frame3);
  rows->addWidget(Check10 = new QCheckBox(texts_[reverseCaption]));
  rows->addStretch();
  rows->addLayout(progress);
  rows->addLayout(commandRow(cmdTrasforma, cmdHelpLoad, cmdEsciLoad));
  return frame;
}

QGroupBox* Form1::buildQrCode() {
  auto* frame = new QGroupBox("QRCode");
  auto* grid = new QGridLayout(frame);
  grid->addWidget(new QLabel(texts_[qrTextCaption]), 0, 0);
  grid->addWidget(Text2 = new QLineEdit, 0, 1);
  grid->addWidget(Command1 = button(texts_[confirmCaption], "check"), 0, 2);
  grid->setRowStretch(1, 1);
  return frame;
}

QGroupBox* Form1::buildLoading() {
  cmdCarica = button(texts_[loadCaption], "upload");
  cmdCarica->setToolTip(texts_[intoRegister]);
  cmdHelpDow = helpButton(texts_);
  cmdExitDow = exitButton(texts_);

  auto* frame = new QGroupBox(texts_[loadCaption]);
  auto* grid = new QGridLayout(frame);
  grid->addWidget(new QLabel(texts_[storedCaption]), 0, 0);
  grid->addWidget(Text5 = counterBox(), 0, 1);
  grid->addWidget(new QLabel(texts_[nextNumberCaption]), 1, 0);
  grid->addWidget(txtTotal = counterBox(), 1, 1);
  grid->setColumnStretch(2, 1);
  grid->addWidget(Check1 = new QCheckBox(texts_[resetListCaption]), 0, 3);
  grid->addLayout(commandRow(cmdCarica, cmdHelpDow, cmdExitDow), 1, 3);
  // Both rows of commands stand in one column.
  const int width = std::max(cmdTrasforma->sizeHint().width(), cmdCarica->sizeHint().width());
  cmdTrasforma->setMinimumWidth(width);
  cmdCarica->setMinimumWidth(width);
  grid->setColumnMinimumWidth(3, Frame8->layout()->sizeHint().shrunkBy(Frame8->layout()->contentsMargins()).width());
  return frame;
}

}  // namespace logo_loader
