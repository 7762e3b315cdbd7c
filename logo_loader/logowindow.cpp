#include "logo_loader/logowindow.h"

#include <QDir>
#include <QStackedWidget>
#include <limits>

#include "bitmap/logos.h"
#include "companion/link.h"
#include "companion/progresswindow.h"
#include "devices/calls.h"
#include "logo_loader/conversion.h"
#include "logo_loader/widgets.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/picture.h"
#include "platform/program.h"

namespace logo_loader {
namespace {

namespace boxes = platform::boxes;
using boxes::Icon;

constexpr auto atMost = Text{225};
constexpr auto loadingError = Text{229};
constexpr auto wrongFormat = Text{233};
constexpr auto loadingTitle = Text{238};
constexpr auto listWillBeReset = Text{239};
constexpr auto loadingDone = Text{240};
constexpr auto noLogoTaken = Text{244};
constexpr auto textRefused = Text{245};
constexpr auto notTwoColours = Text{246};
constexpr auto damagedPicture = Text{247};
constexpr auto notWritten = Text{248};
constexpr auto tooLittleMemory = Text{249};
constexpr auto noLibrary = Text{250};
constexpr auto impossibleSize = Text{251};
constexpr auto textTooLong = Text{258};
constexpr auto unknownCharacters = Text{259};
constexpr auto bitmapSize = Text{282};

constexpr int narrowestLogo = 17;
constexpr int LimiteProgresso = 100;
constexpr int progressTick = 100;

// Of any other failed conversion the picture is not to blame, and it may well succeed the next time.
bool isOfWrongKind(int conversionResult) {
  return conversionResult == BMP_2BIM_NOT_TWO_COLOURS || conversionResult == BMP_2BIM_NOT_LOADED;
}

QImage readBitmap(const QString& path) {
  return platform::readPicture(path, "BMP");
}

}  // namespace

Form1::Form1(platform::Window& frame, PrinterLink& link, const Texts& texts)
    : frame_(frame), link_(link), texts_(texts) {
  buildControls();
  setFocusProxy(txtDpix);
  ProgressBar2->setMaximum(LimiteProgresso);
  Timer1.setInterval(progressTick);
  showConversionProgress(false);
  cmdTrasforma->setEnabled(false);
  Frame10->setEnabled(false);

  connect(&Timer1, &QTimer::timeout, this, &Form1::advanceConversionProgress);
  connect(cmdTrasforma, &QPushButton::clicked, this, &Form1::convert);
  for (QLineEdit* side : {txtDpix, txtDpiy})
    connect(side, &QLineEdit::returnPressed, cmdTrasforma, &QPushButton::click);
  // What is grey does not count: with the ratio kept X comes first.
  const auto showLead = [this] { txtDpiy->setDisabled(Check2->isChecked() && !isEmpty(*txtDpix)); };
  connect(Check2, &QCheckBox::toggled, this, showLead);
  connect(txtDpix, &QLineEdit::textChanged, this, showLead);
  // The raster that was made is then no longer the one that the window describes.
  const auto convertAgain = [this] {
    Frame10->setEnabled(false);
    Frame2->made->clear();
  };
  for (const QLineEdit* side : {txtDpix, txtDpiy})
    connect(side, &QLineEdit::textEdited, this, convertAgain);
  for (const QCheckBox* option : {Check2, Check10})
    connect(option, &QCheckBox::clicked, this, convertAgain);
  connect(Text2, &QLineEdit::returnPressed, Command1, &QPushButton::click);
  connect(Command1, &QPushButton::clicked, this, &Form1::confirmQrText);
  connect(Check1, &QCheckBox::toggled, this, &Form1::chooseReset);
  connect(cmdCarica, &QPushButton::clicked, this, [this] { ModoQRCode() ? loadQrText() : loadPicture(); });
  connect(Frame11, &PrintFrame::registerNeeded, this, [this] { Q_EMIT registerNeeded(Need::Print); });
  for (QPushButton* exit : {cmdEsciLoad, cmdExitDow, Frame11->cmdExitPrint})
    connect(exit, &QPushButton::clicked, this, &Form1::exitAsked);
}

void Form1::showWork(QWidget* upper) {
  upper_->setCurrentWidget(upper);
  pages_->setCurrentWidget(workPage_);
  Frame10->setEnabled(false);
}

// What is loaded is always what the window shows.
bool Form1::ModoQRCode() const {
  return upper_->currentWidget() == Frame14;
}

void Form1::offerPicture() {
  showWork(picturePage_);
}

void Form1::offerQrCode() {
  showWork(Frame14);
  handBack(*Text2);  // what could not be loaded is still there
}

void Form1::Print_logo(int pictures) {
  pages_->setCurrentWidget(Frame11);
  Frame11->offer(pictures);
  handBack(*Frame11->txtPictureNum);
}

QStringList Form1::unusedEntries() const {
  constexpr int recognised = 60;  // of a text that may be long
  QStringList texts;
  for (const QLineEdit* box : {txtDpix, txtDpiy, Text2, Frame11->txtPictureNum}) {
    if (isWaiting(*box))
      texts += box->text().size() > recognised ? box->text().left(recognised) + QChar(u'\u2026') : box->text();
  }
  return texts;
}

void Form1::APRIIMMAGINE(const QString& path) {
  if (path.endsWith(".BIM", Qt::CaseInsensitive)) {
    takeRaster(path);
  } else if (path.endsWith(".BMP", Qt::CaseInsensitive)) {
    takeBitmap(path);
  } else {
    offerPicture();
    showPicture({}, {});
    Frame8->setEnabled(false);
    boxes::information("     Estensione NON conforme !      ");
  }
}

void Form1::takeBitmap(const QString& path) {
  const QImage picture = readBitmap(path);
  if (picture.isNull()) {
    Frame10->setEnabled(false);  // who expects the new picture must not load the former one
    warn(texts_, texts_[wrongFormat] + "\r\n" + QDir::toNativeSeparators(path));
    return;
  }
  offerPicture();
  if (!bitmap_.isEmpty() && path != bitmap_) {  // the sizes that stand there were typed for the former one
    txtDpix->clear();
    txtDpiy->clear();
  }
  bitmap_ = path;
  FileBim = withEnding(path, "bim");
  showPicture(path, picture);
  cmdTrasforma->setEnabled(true);
  Frame8->setEnabled(true);
  handBack(*txtDpix);
}

void Form1::takeRaster(const QString& path) {
  offerPicture();
  FileBim = path;
  showPicture(path, readBitmap(withEnding(path, "bmp")));
  Frame8->setEnabled(false);
  offerLoading();
}

void Form1::showPicture(const QString& path, const QImage& picture) {
  Frame2->setPicture(picture);
  Frame2->Label10->setText(QDir::toNativeSeparators(path));
  Frame2->Label4->setText(picture.isNull() ? QString() : sizeLine("BMP", picture.size()));
  Frame2->made->clear();
}

QString Form1::sizeLine(const char* kind, QSize size) const {
  return texts_[bitmapSize].replace("BMP", kind) + platform::spaced(size.width()) +
         "  Y =" + platform::spaced(size.height());
}

QString Form1::reasonOf(int conversionResult) const {
  switch (conversionResult) {
    case BMP_2BIM_NOT_TWO_COLOURS:
      return texts_[wrongFormat] + "\r\n" + texts_[notTwoColours];
    case BMP_2BIM_NOT_LOADED:
      return texts_[wrongFormat] + "\r\n" + texts_[damagedPicture];
    case BMP_2BIM_NOT_WRITTEN:
      return texts_[notWritten];
    case libraryMissing:
      return texts_[noLibrary];
    case sizeNotMade:
      return texts_[impossibleSize];
    default:
      return texts_[tooLittleMemory];
  }
}

// Whoever keeps the ratio and gives a height alone wants that height.
bool Form1::heightLeads() const {
  return Check2->isChecked() && isEmpty(*txtDpix) && valueOf(*txtDpiy) > 0;
}

int Form1::wantedWidth() const {
  const QSize picture = Frame2->pictureSize();
  if (heightLeads())
    return picture.scaled(std::numeric_limits<int>::max(), valueOf(*txtDpiy), Qt::KeepAspectRatio).width();
  return isEmpty(*txtDpix) ? picture.width() : valueOf(*txtDpix);
}

void Form1::convert() {
  if (!VerificaValori())
    return;
  const QSize size =
      rasterSize(Frame2->pictureSize(), {wantedWidth(), valueOf(*txtDpiy)}, Check2->isChecked() && !heightLeads());
  Frame2->made->clear();
  cmdTrasforma->setEnabled(false);
  showConversionProgress(true);
  frame_.repaintNow();
  const int result = CONVERTIBMP(bitmap_, FileBim, size, Check10->isChecked());
  if (result != 0)
    warn(texts_, reasonOf(result));

  Check1->setChecked(false);
  showConversionProgress(false);
  cmdTrasforma->setEnabled(!isOfWrongKind(result));
  cmdTrasforma->setFocus();
  if (isOfWrongKind(result))
    showPicture({}, {});
  if (result == sizeNotMade)
    handBack(txtDpiy->isEnabled() ? *txtDpiy : *txtDpix);
  if (result != 0)
    return Frame10->setEnabled(false);
  for (QLineEdit* side : {txtDpix, txtDpiy})
    side->setModified(false);
  Frame2->made->setText(sizeLine("BIM", size));
  offerLoading();
}

bool Form1::VerificaValori() {
  for (QLineEdit* side : {txtDpix, txtDpiy}) {
    if (side->isEnabled() && !isNumber(*side)) {
      warn(texts_, texts_[settingError] + "\r\n" + texts_[noWholeNumber]);
      handBack(*side);
      return false;
    }
  }
  const int width = wantedWidth();
  const std::optional<int> widest = link_.widestLogo();
  if (width < narrowestLogo)
    warn(texts_, texts_[settingError] + QStringLiteral(" X<%1!").arg(narrowestLogo));
  else if (!widest)
    boxes::critical("           Ecr non gestito !           ");
  else if (width > *widest)
    warn(texts_, heightLeads() ? texts_[settingError] + QStringLiteral(" X>%1!").arg(*widest)
                               : texts_[atMost] + QStringLiteral(" %1!").arg(*widest));
  else
    return true;
  handBack(heightLeads() ? *txtDpiy : *txtDpix);
  return false;
}

void Form1::showConversionProgress(bool running) {
  ProgressBar2->setValue(0);
  ProgressBar2->setVisible(running);
  lblLoadPicture->setVisible(running);
  if (running)
    Timer1.start();
  else
    Timer1.stop();
}

void Form1::advanceConversionProgress() {
  if (ProgressBar2->value() < LimiteProgresso)
    ProgressBar2->setValue(ProgressBar2->value() + 1);
  else
    showConversionProgress(false);
}

// Also where the register is silent or another one: it is looked for when something is to be loaded.
void Form1::offerLoading() {
  Q_EMIT registerNeeded(Need::Offer);
  Frame10->setEnabled(true);
  showCounts();
  cmdCarica->setFocus();
}

// No number at all where the register tells none.
void Form1::showCounts() {
  const platform::BusyScope busy(frame_);
  int NumImmSel = 0;
  const bool told = link_.isChosen() && link_.PictureCount(NumImmSel, PrinterLink::Patience::Looking) == 0;
  Text5->setText(told ? QString::number(NumImmSel) : QString());
  txtTotal->setText(told ? QString::number(Check1->isChecked() ? 1 : NumImmSel + 1) : QString());
}

void Form1::chooseReset(bool reset) {
  if (reset) {
    warn(texts_, texts_[listWillBeReset], Icon::Question);
    txtTotal->setText("1");
  } else {
    showCounts();
  }
  markCount(reset);
}

// Red says that the stored pictures are about to go.
void Form1::markCount(bool red) {
  platform::setTextColour(*Text5, red ? QColor(platform::colours::lightRed) : QColor());
}

void Form1::loadPicture() {
  const std::optional<BimPicture> picture = readBimFile(FileBim);
  if (!picture) {
    warn(texts_, texts_[loadingError], Icon::None);
    return;
  }
  Q_EMIT registerNeeded(Need::Load);
  if (!link_.StampanteAperta())
    return;  // the user has been told
  const bool isStored = !Check1->isChecked() && link_.holds(picture->data);
  if (!isStored && !beginLoading(picture->size)) {
    markCount(false);
    return;
  }
  const int result = isStored ? 0 : sendPicture(*picture);
  platform::forgetInput();
  if (result == 0)
    boxes::information(texts_[loadingDone]);
  else
    warn(texts_, texts_.withResult(loadingError, result), Icon::None);
  finishLoading(result);
  if (result == 0)
    cmdCarica->clearFocus();  // one Enter too many would load the same picture again
}

bool Form1::beginLoading(QSize size) {
  markCount(Check1->isChecked());
  const int result = [&] {
    const platform::BusyScope busy(frame_);
    return link_.beginPicture(size, Check1->isChecked());
  }();
  if (result != 0)
    warn(texts_, texts_.failure(result, noLogoTaken));
  return result == 0;
}

int Form1::sendPicture(const BimPicture& picture) {
  using companion::ProgressWindow;
  ProgressWindow progress(frame_, ProgressWindow::Direction::ToRegister, texts_[loadingTitle], texts_[loadingRuns]);
  progress.bar->setMaximum(static_cast<int>(picture.data.size()));
  const platform::BusyScope busy(frame_, true);
  progress.show();
  return link_.sendBlocks(picture.data, [&progress](int sent) { progress.bar->setValue(sent); });
}

void Form1::confirmQrText() {
  if (checkQrText())
    offerLoading();
  else
    Frame10->setEnabled(false);
}

// Without the line end that comes along with a copied line.
QString Form1::qrText() const {
  return Text2->text().trimmed();
}

bool Form1::checkQrText() {
  const QString text = qrText();
  if (text.size() > devices::fullField)
    warn(texts_, texts_[textTooLong].arg(devices::fullField));
  else if (!platform::fitsAnsi(text))  // the code would hold question marks, and nobody would see them
    warn(texts_, texts_[unknownCharacters]);
  else if (!text.isEmpty())
    return true;
  handBack(*Text2);
  return false;
}

void Form1::loadQrText() {
  // The text may have changed since it was confirmed.
  if (!checkQrText())
    return;
  Q_EMIT registerNeeded(Need::Load);
  if (!link_.StampanteAperta() || (Check1->isChecked() && !beginLoading({0, 0})))
    return;
  const int result = [this] {
    const platform::BusyScope busy(frame_);
    return link_.sendQrText(qrText());
  }();
  platform::forgetInput();
  const bool silent = result == devices::Answer::TimedOut || result == devices::Answer::LinkLost;
  if (result == 0) {
    boxes::information(texts_[loadingDone]);
    Text2->clear();
  } else {
    warn(texts_, silent ? "     -----> TIMEOUT     " : texts_.failure(result, textRefused), Icon::None);
  }
  finishLoading(result);
  if (result == 0)
    offerPicture();
  else
    handBack(*Text2);
}

// The list has been emptied if that was asked for; a tick that stayed would take this picture away with the next.
void Form1::finishLoading(int result) {
  const QSignalBlocker unasked(Check1);
  Check1->setChecked(false);
  markCount(false);
  if (companion::isSilence(result)) {
    Text5->clear();
    txtTotal->clear();
  } else {
    showCounts();
  }
}

}  // namespace logo_loader
