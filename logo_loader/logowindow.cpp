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
#include "platform/textboxes.h"

namespace logo_loader {
namespace {

namespace boxes = platform::boxes;
using boxes::Icon;

constexpr auto valueTooLarge = Text{225};
constexpr auto uploadError = Text{229};
constexpr auto wrongFormat = Text{233};
constexpr auto uploadTitle = Text{238};
constexpr auto picturesWillBeDeleted = Text{239};
constexpr auto uploadDone = Text{240};
constexpr auto logoRefused = Text{244};
constexpr auto textRefused = Text{245};
constexpr auto notTwoColours = Text{246};
constexpr auto damagedPicture = Text{247};
constexpr auto notWritten = Text{248};
constexpr auto outOfMemory = Text{249};
constexpr auto libraryMissingText = Text{250};
constexpr auto invalidSizeText = Text{251};
constexpr auto textTooLong = Text{258};
constexpr auto unknownCharacters = Text{259};
constexpr auto sizeCaption = Text{282};

constexpr int minLogoWidth = 17;
constexpr int progressMaximum = 100;
constexpr int progressInterval = 100;

// Whether the conversion failed because the picture itself is unsuitable. After any other failure, another attempt may
// succeed.
bool isPictureFault(int conversionResult) {
  return conversionResult == BMP_2BIM_NOT_TWO_COLOURS || conversionResult == BMP_2BIM_NOT_LOADED;
}

QImage readBmpFile(const QString& path) {
  return platform::readPicture(path, "BMP");
}

}  // namespace

LogoWindow::LogoWindow(platform::Window& mainWindow, PrinterLink& link, const Texts& texts)
    : mainWindow_(mainWindow), link_(link), texts_(texts) {
  buildControls();
  setFocusProxy(newWidthEdit);
  conversionProgressBar->setMaximum(progressMaximum);
  progressTimer_.setInterval(progressInterval);
  showConversionProgress(false);
  convertButton->setEnabled(false);
  uploadGroup->setEnabled(false);

  connect(&progressTimer_, &QTimer::timeout, this, &LogoWindow::advanceProgress);
  connect(convertButton, &QPushButton::clicked, this, &LogoWindow::convertPicture);
  connect(newWidthEdit, &QLineEdit::returnPressed, this, [this] {
    if (newHeightEdit->isEnabled())
      platform::focusAndSelect(*newHeightEdit);
    else
      convertButton->click();
  });
  connect(newHeightEdit, &QLineEdit::returnPressed, convertButton, &QPushButton::click);
  // If the ratio is kept, an entered width decides the height as well, so the box for the height is disabled.
  const auto updateHeightBox = [this] {
    newHeightEdit->setDisabled(keepRatioBox->isChecked() && !isBlank(*newWidthEdit));
  };
  connect(keepRatioBox, &QCheckBox::toggled, this, updateHeightBox);
  connect(newWidthEdit, &QLineEdit::textChanged, this, updateHeightBox);
  // After a change of the size or of the colours, the converted raster no longer matches what the window shows, and
  // must not be uploaded.
  const auto requireConversion = [this] {
    uploadGroup->setEnabled(false);
    preview->rasterSizeLabel->clear();
  };
  for (const QLineEdit* box : {newWidthEdit, newHeightEdit})
    connect(box, &QLineEdit::textEdited, this, requireConversion);
  for (const QCheckBox* option : {keepRatioBox, invertColoursBox})
    connect(option, &QCheckBox::clicked, this, requireConversion);
  connect(qrTextEdit, &QLineEdit::returnPressed, confirmQrTextButton, &QPushButton::click);
  connect(confirmQrTextButton, &QPushButton::clicked, this, &LogoWindow::enableQrUpload);
  connect(deletePicturesBox, &QCheckBox::toggled, this, &LogoWindow::handleDeletePicturesToggled);
  connect(uploadButton, &QPushButton::clicked, this, [this] { showsQrCode() ? uploadQrText() : uploadPicture(); });
  connect(testPrint, &TestPrint::registerCheckRequested, this,
          [this] { Q_EMIT registerCheckRequested(Purpose::Print); });
  for (QPushButton* exit : {conversionExitButton, uploadExitButton, testPrint->exitButton})
    connect(exit, &QPushButton::clicked, this, &LogoWindow::exitRequested);
}

// Shows a page above the controls for the upload. These controls stay disabled until the page has something to upload.
void LogoWindow::showUpperPage(QWidget* upperPage) {
  if (upperPageStack_->currentWidget() != upperPage)
    resetPictureOptions();
  upperPageStack_->setCurrentWidget(upperPage);
  pageStack_->setCurrentWidget(uploadPage_);
  uploadGroup->setEnabled(false);
}

// Whether the window shows the text of a QR code. An upload then sends this text, otherwise the picture.
bool LogoWindow::showsQrCode() const {
  return upperPageStack_->currentWidget() == qrCodeGroup;
}

void LogoWindow::showPicturePage() {
  showUpperPage(picturePage_);
}

void LogoWindow::showQrCodePage() {
  showUpperPage(qrCodeGroup);
  platform::focusAndSelect(*qrTextEdit);  // the box may still have a text whose upload failed
}

void LogoWindow::showTestPrintPage(int storedPictureCount) {
  pageStack_->setCurrentWidget(testPrint);
  testPrint->updateControls(storedPictureCount);
  platform::focusAndSelect(*testPrint->pictureNumberEdit);
}

QStringList LogoWindow::pendingEntries() const {
  constexpr int maxLength = 60;  // enough characters to recognise a long text
  QStringList texts;
  for (const QLineEdit* box : {newWidthEdit, newHeightEdit, qrTextEdit}) {
    if (hasPendingEntry(*box))
      texts += box->text().size() > maxLength ? box->text().left(maxLength) + QChar(u'\u2026') : box->text();
  }
  return texts;
}

void LogoWindow::openPicture(const QString& path) {
  isBimFileChosen_ = path.endsWith(".BIM", Qt::CaseInsensitive);
  if (isBimFileChosen_) {
    openBimFile(path);
  } else if (path.endsWith(".BMP", Qt::CaseInsensitive)) {
    openBmpFile(path);
  } else {
    showPicturePage();
    showPicture({}, {});
    conversionGroup->setEnabled(false);
    boxes::information("     Estensione NON conforme !      ");
  }
}

void LogoWindow::openBmpFile(const QString& path) {
  const QImage picture = readBmpFile(path);
  if (picture.isNull()) {
    uploadGroup->setEnabled(false);  // otherwise the user could upload the previous picture instead of this one
    warn(texts_, texts_[wrongFormat] + "\r\n" + QDir::toNativeSeparators(path));
    return;
  }
  showPicturePage();
  const bool isOtherPicture = !bmpPath_.isEmpty() && (path != bmpPath_ || picture.size() != bmpSize_);
  const bool wasBimFileOpen = !conversionGroup->isEnabled();
  if (isOtherPicture || wasBimFileOpen)
    resetPictureOptions();
  if (isOtherPicture) {
    newWidthEdit->clear();
    newHeightEdit->clear();
  }
  bmpPath_ = path;
  bmpSize_ = picture.size();
  showPicture(path, picture);
  convertButton->setEnabled(true);
  conversionGroup->setEnabled(true);
  platform::focusAndSelect(*newWidthEdit);
}

// Opens a .BIM file for the upload. Its raster is shown, not the .BMP file of the same name, which may be another logo.
void LogoWindow::openBimFile(const QString& path) {
  showPicturePage();
  resetPictureOptions();
  raster_ = readBimFile(path);
  showPicture(path, raster_ ? imageOf(*raster_) : QImage());
  if (raster_) {
    preview->bmpSizeLabel->clear();
    preview->rasterSizeLabel->setText(sizeText("BIM", raster_->size));
  }
  conversionGroup->setEnabled(false);
  enableUpload();
  uploadButton->setFocus();
}

void LogoWindow::showPicture(const QString& path, const QImage& picture) {
  preview->setPicture(picture);
  preview->fileNameLabel->setText(QDir::toNativeSeparators(path));
  preview->bmpSizeLabel->setText(picture.isNull() ? QString() : sizeText("BMP", picture.size()));
  preview->rasterSizeLabel->clear();
}

QString LogoWindow::sizeText(const char* fileType, QSize size) const {
  return texts_[sizeCaption].replace("BMP", fileType) + platform::withLeadingBlank(size.width()) +
         "  Y =" + platform::withLeadingBlank(size.height());
}

QString LogoWindow::errorText(int conversionResult) const {
  switch (conversionResult) {
    case BMP_2BIM_NOT_TWO_COLOURS:
      return texts_[wrongFormat] + "\r\n" + texts_[notTwoColours];
    case BMP_2BIM_NOT_LOADED:
      return texts_[wrongFormat] + "\r\n" + texts_[damagedPicture];
    case BMP_2BIM_NOT_WRITTEN:
      return texts_[notWritten];
    case libraryMissing:
      return texts_[libraryMissingText];
    case invalidSize:
      return texts_[invalidSizeText];
    default:
      return texts_[outOfMemory];
  }
}

// If the user has entered only one side, the other one follows the picture's proportions.
bool LogoWindow::widthFollowsHeight() const {
  return isBlank(*newWidthEdit) && valueOf(*newHeightEdit) > 0;
}

bool LogoWindow::heightFollowsWidth() const {
  return !widthFollowsHeight() &&
         (keepRatioBox->isChecked() || (!isBlank(*newWidthEdit) && valueOf(*newHeightEdit) == 0));
}

int LogoWindow::newPictureWidth() const {
  const QSize pictureSize = preview->pictureSize();
  if (widthFollowsHeight())
    return pictureSize.scaled(std::numeric_limits<int>::max(), valueOf(*newHeightEdit), Qt::KeepAspectRatio).width();
  return isBlank(*newWidthEdit) ? pictureSize.width() : valueOf(*newWidthEdit);
}

void LogoWindow::convertPicture() {
  // The conversion reads the file again. If the file has another picture by now, the window must show that one.
  const QImage picture = readBmpFile(bmpPath_);
  if (!picture.isNull() && picture != preview->picture->image()) {
    bmpSize_ = picture.size();
    showPicture(bmpPath_, picture);
    uploadGroup->setEnabled(false);  // until the new picture is converted
  }
  if (!checkSize())
    return;
  const QSize size =
      roundedRasterSize(preview->pictureSize(), {newPictureWidth(), valueOf(*newHeightEdit)}, heightFollowsWidth());
  preview->rasterSizeLabel->clear();
  convertButton->setEnabled(false);
  showConversionProgress(true);
  mainWindow_.repaintNow();
  const QString bimPath = withExtension(bmpPath_, "bim");
  const int result = convertBitmap(bmpPath_, bimPath, size, invertColoursBox->isChecked());
  if (result != 0)
    warn(texts_, errorText(result));

  showConversionProgress(false);
  convertButton->setEnabled(!isPictureFault(result));
  if (isPictureFault(result))
    showPicture({}, {});
  if (result == invalidSize)
    platform::focusAndSelect(newHeightEdit->isEnabled() ? *newHeightEdit : *newWidthEdit);
  if (result != 0)
    return uploadGroup->setEnabled(false);
  for (QLineEdit* box : {newWidthEdit, newHeightEdit}) {
    box->setModified(false);
    if (box->hasFocus())
      box->selectAll();  // another size can be typed at once
  }
  raster_ = readBimFile(bimPath);
  preview->rasterSizeLabel->setText(sizeText("BIM", size));
  enableUpload();
}

QString LogoWindow::tooWideText(int maxWidth) const {
  return texts_[settingError] + QStringLiteral(" X>%1!").arg(maxWidth);
}

// Returns false, after a message, if the entered size is no number or does not suit the register.
bool LogoWindow::checkSize() {
  for (QLineEdit* box : {newWidthEdit, newHeightEdit}) {
    if (box->isEnabled() && !hasOnlyDigits(*box)) {
      warn(texts_, texts_[settingError] + "\r\n" + texts_[wholeNumberNeeded]);
      platform::focusAndSelect(*box);
      return false;
    }
  }
  const int width = newPictureWidth();
  const std::optional<int> maxWidth = link_.maxLogoWidth();
  if (width < minLogoWidth)
    warn(texts_, texts_[settingError] + QStringLiteral(" X<%1!").arg(minLogoWidth));
  else if (!maxWidth)
    boxes::critical("           Ecr non gestito !           ");
  else if (width > *maxWidth)
    warn(texts_,
         widthFollowsHeight() ? tooWideText(*maxWidth) : texts_[valueTooLarge] + QStringLiteral(" %1!").arg(*maxWidth));
  else
    return true;
  platform::focusAndSelect(widthFollowsHeight() ? *newHeightEdit : *newWidthEdit);
  return false;
}

void LogoWindow::showConversionProgress(bool visible) {
  conversionProgressBar->setValue(0);
  conversionProgressBar->setVisible(visible);
  progressLabel->setVisible(visible);
  if (visible)
    progressTimer_.start();
  else
    progressTimer_.stop();
}

void LogoWindow::advanceProgress() {
  if (conversionProgressBar->value() < progressMaximum)
    conversionProgressBar->setValue(conversionProgressBar->value() + 1);
  else
    showConversionProgress(false);
}

// Enables the upload even if no register answers or another model is connected, because the upload begins by looking
// for the register again.
void LogoWindow::enableUpload() {
  Q_EMIT registerCheckRequested(Purpose::ShowStatus);
  uploadGroup->setEnabled(true);
  refreshCounts();
}

// Shows how many pictures the register has stored, and the number that the next picture will get. Both boxes become
// empty if no register of the chosen model is connected, or if the register does not report how many pictures it has.
void LogoWindow::refreshCounts() {
  const platform::BusyScope busy(mainWindow_);
  int storedPictureCount = 0;
  const bool isKnown =
      link_.isChosenModelConnected() && link_.readPictureCount(storedPictureCount, PrinterLink::Timeout::Short) == 0;
  pictureCountEdit->setText(isKnown ? QString::number(storedPictureCount) : QString());
  nextNumberEdit->setText(isKnown ? QString::number(deletePicturesBox->isChecked() ? 1 : storedPictureCount + 1)
                                  : QString());
}

void LogoWindow::handleDeletePicturesToggled(bool willDelete) {
  if (willDelete) {
    warn(texts_, texts_[picturesWillBeDeleted], Icon::Question);
    nextNumberEdit->setText("1");
  } else {
    refreshCounts();
  }
  setCountHighlighted(willDelete);
}

// Shows the number of stored pictures in red, as a warning that the upload will delete these pictures.
void LogoWindow::setCountHighlighted(bool highlighted) {
  platform::setTextColour(*pictureCountEdit, highlighted ? QColor(platform::colours::lightRed) : QColor());
}

void LogoWindow::uploadPicture() {
  if (!raster_) {
    warn(texts_, texts_[uploadError], Icon::None);
    return;
  }
  Q_EMIT registerCheckRequested(Purpose::Upload);
  if (!link_.isReadyForUpload())
    return;  // the user has been told
  // The size of a .BIM file has not been checked by a conversion, or only for another paper.
  if (const std::optional<int> maxWidth = link_.maxLogoWidth(); maxWidth && raster_->size.width() > *maxWidth)
    return warn(texts_, tooWideText(*maxWidth));
  const bool isStored = !deletePicturesBox->isChecked() && link_.checkAlreadyUploaded(raster_->data);
  if (!isStored && !beginUpload(raster_->size)) {
    setCountHighlighted(false);
    return;
  }
  const int result = isStored ? 0 : sendPicture(*raster_);
  platform::discardPendingInput();
  if (result == 0)
    boxes::information(texts_[uploadDone]);
  else
    warn(texts_, texts_.withResult(uploadError, result), Icon::None);
  finishUpload(result);
}

// Returns false, after a message, if the register does not accept an upload.
bool LogoWindow::beginUpload(QSize size) {
  setCountHighlighted(deletePicturesBox->isChecked());
  const int result = [&] {
    const platform::BusyScope busy(mainWindow_);
    return link_.beginPicture(size, deletePicturesBox->isChecked());
  }();
  if (result != 0)
    warn(texts_, texts_.failureText(result, logoRefused));
  return result == 0;
}

devices::ResultCode LogoWindow::sendPicture(const BimPicture& picture) {
  using companion::ProgressWindow;
  ProgressWindow progressWindow(mainWindow_, ProgressWindow::Direction::Upload, texts_[uploadTitle],
                                texts_[loadingInProgress]);
  progressWindow.progressBar->setMaximum(static_cast<int>(picture.data.size()));
  const platform::BusyScope busy(mainWindow_, true);
  progressWindow.show();
  return link_.sendBlocks(picture.data,
                          [&progressWindow](int bytesSent) { progressWindow.progressBar->setValue(bytesSent); });
}

void LogoWindow::enableQrUpload() {
  if (checkQrText())
    enableUpload();
  else
    uploadGroup->setEnabled(false);
}

QString LogoWindow::enteredQrText() const {
  return qrTextEdit->text().trimmed();
}

bool LogoWindow::checkQrText() {
  const QString text = enteredQrText();
  if (text.size() > devices::maxFieldLength)
    warn(texts_, texts_[textTooLong].arg(devices::maxFieldLength));
  // Characters that Windows-1252 lacks would become question marks in the QR code, and nobody would notice. A link that
  // an e-mail has broken over two lines would lead nowhere.
  else if (!platform::fitsAnsiLine(text))
    warn(texts_, texts_[unknownCharacters]);
  else if (!text.isEmpty())
    return true;
  platform::focusAndSelect(*qrTextEdit);
  return false;
}

void LogoWindow::uploadQrText() {
  // The text may have changed since it was confirmed.
  if (!checkQrText())
    return;
  Q_EMIT registerCheckRequested(Purpose::Upload);
  if (!link_.isReadyForUpload() || (deletePicturesBox->isChecked() && !beginUpload({0, 0})))
    return;
  const int result = [this] {
    const platform::BusyScope busy(mainWindow_);
    return link_.uploadQrCode(enteredQrText());
  }();
  platform::discardPendingInput();
  const bool isUnanswered = result == devices::Answer::TimedOut || result == devices::Answer::LinkLost;
  if (result == 0) {
    boxes::information(texts_[uploadDone]);
    qrTextEdit->clear();
  } else {
    warn(texts_, isUnanswered ? "     -----> TIMEOUT     " : texts_.failureText(result, textRefused), Icon::None);
  }
  finishUpload(result);
  if (result == 0) {
    showPicturePage();
    uploadGroup->setEnabled(isBimFileChosen_);  // a .BMP file must be converted first
  }
  platform::focusAndSelect(result == 0 ? *newWidthEdit : *qrTextEdit);
}

// Unchecks the option to delete the stored pictures, without a question to the register about their number.
void LogoWindow::keepStoredPictures() {
  const QSignalBlocker blocker(deletePicturesBox);
  deletePicturesBox->setChecked(false);
  setCountHighlighted(false);
}

// Unchecks the options that were meant for the former picture.
void LogoWindow::resetPictureOptions() {
  invertColoursBox->setChecked(false);
  keepStoredPictures();
}

// The option to delete the stored pictures is meant for a single upload: if it stayed checked, the next upload would
// delete the picture that has just been uploaded.
void LogoWindow::finishUpload(devices::ResultCode uploadResult) {
  keepStoredPictures();
  if (companion::isNoAnswer(uploadResult)) {
    pictureCountEdit->clear();
    nextNumberEdit->clear();
  } else {
    refreshCounts();
  }
  if (uploadResult == 0)
    uploadButton->clearFocus();  // otherwise pressing Enter again would upload the open picture, perhaps a second time
}

}  // namespace logo_loader
