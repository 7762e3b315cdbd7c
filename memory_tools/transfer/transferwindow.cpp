#include "memory_tools/transfer/transferwindow.h"

#include <QDir>
#include <QFileInfo>
#include <QGridLayout>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QTimer>
#include <QToolBar>

#include "common/elide.h"
#include "companion/about.h"
#include "companion/askforfilepath.h"
#include "companion/link.h"
#include "companion/progresswindow.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/program.h"

namespace memory_tools {
namespace {

namespace boxes = platform::boxes;
using companion::ProgressWindow;
using platform::icon;

constexpr int openingTimeout = 3000;
constexpr int inputInterval = 100;

constexpr companion::About aboutBox{"Programma Tranzo.exe", "\r\n   Programma Tranzo.exe                   ", " "};
constexpr auto unknownModel = "????";
constexpr auto imageWildcard = "*.CRM";
constexpr companion::Words programWillNotRun{"      Il programma non verra' eseguito !         ",
                                             "The program will not run."};
constexpr companion::Words unsupportedModel{
    "                KRV non gestito !      \r\n     Il programma non verra' eseguito !         ",
    "This register model is not handled. The program will not run."};
constexpr companion::Words wrongRegisterAtStart{
    "      Il KRV connesso NON e' un %1 !      \r\n      Il programma non verra' eseguito !         ",
    "The connected register is no %1. The program will not run."};
constexpr companion::Words wrongRegister{"      Il KRV connesso NON e' un %1 !      ",
                                         "The connected register is no %1."};

QString portName(const common::PortSettings& port) {
  if (port.isUsb() || port.isLan())
    return port.isUsb() ? "USB" : "LAN";
  return "COM" + QString::number(port.number);
}

Message titleOf(Direction direction) {
  return direction == Direction::Upload ? Message::UploadTitle : Message::DownloadTitle;
}

QString releaseName(const RegisterMemory& memory) {
  return memory.family + u' ' + memory.release;
}

}  // namespace

TransferWindow::TransferWindow(const QString& modelName)
    : FrameWindow("memory", 1), settings_(loadSettings()), modelName_(modelName.trimmed().toUpper()) {
  setWindowTitle(texts_[Message::FrameTitle]);
  buildMenus();
  buildInfoBar();
  setContentSizeTwips(9510, 4920);
  move(0, 0);
}

void TransferWindow::buildMenus() {
  QMenu* const fileMenu = menuBar()->addMenu("File");
  uploadAction =
      fileMenu->addAction(icon("upload"), texts_[Message::UploadMenu], this, &TransferWindow::chooseUploadFile);
  fileMenu->addSeparator();
  downloadAction =
      fileMenu->addAction(icon("download"), texts_[Message::DownloadMenu], this, &TransferWindow::chooseDownloadFile);
  QMenu* const helpMenu = menuBar()->addMenu("?");
  aboutAction = helpMenu->addAction(icon("about"), "About", this, [] { companion::showAbout(aboutBox); });
  helpMenu->addSeparator();
  helpAction = helpMenu->addAction(icon("help"), texts_.isItalian() ? "Aiuto" : "Help", QKeySequence::HelpContents,
                                   this, [this] { texts_.openHelpFile(); });
  exitAction = menuBar()->addAction(texts_[Message::Exit], this, &Window::requestClose);
}

void TransferWindow::buildInfoBar() {
  auto* const settingsLabel = new QLabel(settings_.port.connectionSettings);
  for (QLabel* const label : {modelLabel, settingsLabel})
    label->setTextFormat(Qt::PlainText);
  platform::setBoldFont(*modelLabel, 16);
  releaseList->setFixedSize(200, 5 * (releaseList->fontMetrics().height() + 7));
  releaseList->setSelectionMode(QAbstractItemView::NoSelection);
  releaseList->setFocusPolicy(Qt::ClickFocus);  // not reached with the Tab key, because there is nothing to do here

  auto* panel = new QWidget;
  auto* grid = new QGridLayout(panel);
  grid->setContentsMargins(14, 4, 8, 4);
  grid->addWidget(modelLabel, 1, 0, 1, 2, Qt::AlignBottom);
  grid->addWidget(new QLabel(portName(settings_.port)), 2, 0, Qt::AlignTop);
  grid->addWidget(settingsLabel, 2, 1, Qt::AlignTop);
  grid->addWidget(new QLabel(texts_.isItalian() ? "FW gestiti" : "FW handled"), 0, 2);
  grid->addWidget(releaseList, 1, 2, 2, 1);
  grid->setColumnStretch(1, 1);
  panel->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
  QToolBar* const toolBar = addToolBar(QString());
  toolBar->setMovable(false);
  toolBar->addWidget(panel);
  setContextMenuPolicy(Qt::NoContextMenu);  // its menu would offer to hide the tool bar
}

void TransferWindow::afterFirstShow() {
  statusPanels[0]->setText(texts_.isItalian() ? "Caricamento in corso....." : "Loading.....");
  const std::optional<RegisterMemory> identity = connectToRegister();
  platform::discardPendingInput();
  if (!identity)
    boxes::warning(connectionError(texts_[Message::NotConnected] + "\r\n" + texts_[Message::PortAccess]));
  statusPanels[0]->clear();
  if (!identity)
    reportAndEndProgram(withTranslation(programWillNotRun));
  if (!isKnownFamily(modelName_))
    reportAndEndProgram(withTranslation(unsupportedModel));
  if (identity->family != modelName_)
    reportAndEndProgram(withTranslation(wrongRegisterAtStart).arg(modelName_));
  if (const std::optional<QByteArray> map = readMemoryMap())
    listReleases(*map);
}

std::optional<RegisterMemory> TransferWindow::connectToRegister() {
  const platform::BusyScope busy(*this, true);
  repaintNow();
  return identifyRegister();
}

std::optional<RegisterMemory> TransferWindow::identifyRegister() {
  RegisterMemory memory;
  int code = channel_.isOpen() ? 0 : openLink();  // the line may not be open yet, or may have dropped
  const bool isOpen = code == 0;
  if (isOpen)
    code = identityControl_.readModelName(memory.family);
  if (code == 0)
    code = identityControl_.readFirmwareVersion(memory.release);
  isRegisterBusy_ = code == devices::Answer::Busy;
  const bool isConnected = isOpen && !companion::isNoAnswer(code);
  showRegister(isConnected ? memory : RegisterMemory{});
  if (isConnected)
    return memory;
  closeLink();
  return {};
}

devices::ResultCode TransferWindow::openLink() {
  identityControl_.setTimeout(platform::scaledTime(openingTimeout));
  memoryControl_.setTimeout(platform::scaledTime(openingTimeout));
  return companion::openPort(channel_, settings_.port)
             ? companion::openControls(channel_, {&identityControl_, &memoryControl_})
             : int{devices::Answer::LinkLost};
}

void TransferWindow::closeLink() {
  companion::closeLink(channel_, {&identityControl_, &memoryControl_});
}

void TransferWindow::showRegister(const RegisterMemory& identity) {
  const bool isKnown = !identity.family.isEmpty();
  modelLabel->setText(isKnown && isKnownFamily(modelName_) ? identity.family : unknownModel);
  const QString title = texts_[Message::FrameTitle];
  setWindowTitle(isKnown ? title.trimmed() + " - " + identity.family + " - SWVersion: " + identity.release : title);
}

void TransferWindow::reportAndEndProgram(const QString& reason) {
  boxes::information(reason);
  closeLink();
  platform::endProgramAtOnce();
}

void TransferWindow::handleCloseRequest() {
  if (isDownloading_ && !confirmDiscardingImage())
    return;
  isClosing_ = true;
  closeLink();  // also ends a request that waits for its answer
  closeStartPage();
  closeWithoutAsking();
}

std::optional<QByteArray> TransferWindow::readIntactFile(const QString& path, const QString& displayName) {
  const std::optional<QByteArray> content = readSmallFile(path);
  if (content && isIntact(*content))
    return content;
  boxes::warning(displayName + u' ' + texts_[Message::WrongChecksum]);
  return {};
}

std::optional<QByteArray> TransferWindow::readMemoryMap() {
  return readIntactFile(mapPath(modelName_), mapFileName(modelName_));
}

void TransferWindow::listReleases(const QByteArray& map) {
  const std::optional<MemoryFile> memoryMap = parseMemoryFile(map);
  if (!memoryMap) {
    boxes::warning(messageForUnusableFile(mapPath(modelName_)), texts_[Message::DownloadTitle]);
    return;
  }
  for (const RegisterMemory& memory : *memoryMap)
    releaseList->addItem(memory.family + " - " + memory.release);
}

// Describes the dialog in which the user chooses an image. For a download, the dialog asks before a file is replaced,
// because that file may be the only image of another register. For an upload, the dialog also lists the .Xml files that
// the conversion program writes.
boxes::FileRequest TransferWindow::fileRequest(Direction direction) const {
  using Purpose = boxes::FileRequest::Purpose;
  const bool isUpload = direction == Direction::Upload;
  return {.purpose = isUpload ? Purpose::OpenUnchecked : Purpose::Save,
          .title = texts_[titleOf(direction)],
          .path = proposedPaths_.value(direction, folder_ + u'/' + imageWildcard),
          .filter = QString("All Files (*.*);;Configuration Files(%1)").arg(isUpload ? "*.CRM *.Xml" : imageWildcard),
          .filterNumber = 2};
}

// Asks the user to confirm the file that he has chosen, and returns whether the transfer can use it. The memory maps
// and the template for new images are refused: they are no images of a register, and must not be overwritten.
bool TransferWindow::acceptImagePath(const QString& chosenPath, Direction direction) {
  const QString path = QDir::toNativeSeparators(chosenPath);
  if (hasShippedName(path)) {
    boxes::warning(messageForUnusableFile(path), texts_[titleOf(direction)]);
    return false;
  }
  if (boxes::show(path, boxes::Icon::None, boxes::Buttons::YesNo, texts_[Message::ConfirmFile]) == boxes::Reply::No)
    return false;
  imagePath_ = path;
  folder_ = QFileInfo(path).path();
  return true;
}

bool TransferWindow::chooseImagePath(Direction direction) {
  const QString path = boxes::chooseFile(fileRequest(direction)).path;
  if (path.isEmpty() || QFileInfo(path).fileName() == QLatin1StringView(imageWildcard))
    return false;
  return acceptImagePath(path, direction);
}

void TransferWindow::chooseUploadFile() {
  if (!chooseImagePath(Direction::Upload))
    return;
  if (platform::fileExists(imagePath_))
    openStartPage(Direction::Upload, readIntactFile(imagePath_, imagePath_));
  else
    boxes::warning(messageForUnusableFile(imagePath_), texts_[Message::UploadTitle]);
}

void TransferWindow::chooseDownloadFile() {
  if (chooseImagePath(Direction::Download))
    openStartPage(Direction::Download, readMemoryMap());
}

// Shows the page on which the user starts the transfer. `source` is the content of the image or the memory map, which
// has been checked already. The transfer uses this content even if the file changes meanwhile. If `source` is nullopt,
// no page opens.
void TransferWindow::openStartPage(Direction direction, const std::optional<QByteArray>& source) {
  if (!source)
    return;
  proposedPaths_[direction] = imagePath_;
  const QString fileDescription =
      direction == Direction::Download ? imagePath_ + texts_[Message::NotSavedYet] : imagePath_;
  statusPanels[0]->setText(fileDescription);
  auto* page = new StartPage(texts_, direction, fileDescription);
  connect(page, &StartPage::helpRequested, helpAction, &QAction::trigger);
  connect(page, &StartPage::exitRequested, this, &TransferWindow::closeStartPage);
  // The transfer starts only after the click on the page's button has been handled. If it started at once, and the user
  // closed the main window during a download, the button would be deleted while it still handles the click.
  connect(page, &StartPage::startRequested, this, [this, page, direction, bytes = *source] {
    page->setEnabled(false);
    QTimer::singleShot(0, this, [this, direction, bytes] { runTransfer(direction, bytes); });
  });
  replaceChild(page);
  uploadAction->setEnabled(false);
  downloadAction->setEnabled(false);
}

void TransferWindow::closeStartPage() {
  closeChild();
  statusPanels[0]->clear();
  uploadAction->setEnabled(true);
  downloadAction->setEnabled(true);
}

void TransferWindow::runTransfer(Direction direction, const QByteArray& source) {
  setCursor(Qt::WaitCursor);
  aboutAction->setEnabled(false);  // otherwise its message box would hold up the transfer
  const Result result = transfer(direction, source);
  aboutAction->setEnabled(true);
  unsetCursor();
  if (isClosing_)
    return;
  if (!result.image.isEmpty() && !save(result.image))
    return closeStartPage();
  if (!result.canRetry)
    closeStartPage();  // before the message, because the page says that the file is not saved yet
  if (result.success) {
    proposedPaths_.remove(direction);
    boxes::information(result.text);
  } else {
    boxes::warning(result.text, texts_[titleOf(direction)]);
  }
  if (!result.canRetry)
    return;
  closeLink();  // the next attempt opens the line anew
  startPage()->setEnabled(true);
  startPage()->setFocus();
}

TransferWindow::Result TransferWindow::transfer(Direction direction, const QByteArray& source) {
  const bool isUpload = direction == Direction::Upload;
  ProgressWindow progressWindow(
      *this, isUpload ? ProgressWindow::Direction::Upload : ProgressWindow::Direction::Download,
      texts_[titleOf(direction)], texts_[isUpload ? Message::Uploading : Message::Downloading]);
  progressWindow.addressEdit->show();
  progressWindow.setContentSizeTwips(4824, 2500);
  progressWindow.show();
  const Progress progress = [&progressWindow](const QString& address, int areasDone, int areaCount) {
    progressWindow.addressEdit->setText(address);
    progressWindow.progressBar->setMaximum(areaCount);
    progressWindow.progressBar->setValue(areasDone);
  };
  // A download can be aborted at any time. During an upload the window is locked, because the register must not be left
  // with only a part of the data.
  const QScopedValueRollback downloading(isDownloading_, !isUpload);
  std::optional<platform::BusyScope> busy;
  if (isUpload)
    busy.emplace(*this, true);
  // Handles the user's input at short intervals. Otherwise clicks and keys would have no effect while the program waits
  // for the register's answers.
  QTimer inputTimer;
  connect(&inputTimer, &QTimer::timeout, this, platform::handlePendingInput);
  inputTimer.start(inputInterval);
  return isUpload ? uploadImage(source, progress) : downloadImage(source, progress);
}

TransferWindow::Result TransferWindow::uploadImage(const QByteArray& image, const Progress& progress) {
  const std::optional<MemoryFile> imageFile = parseMemoryFile(image);
  if (!imageFile)
    return {messageForUnusableFile(imagePath_)};
  const std::optional<RegisterMemory> identity = identifyRegister();
  if (const QString error = identificationError(identity); !error.isEmpty())
    return {.text = error, .canRetry = true};
  const Outcome outcome = uploadMemory(memoryControl_, *imageFile, *identity, progress);
  if (outcome == Outcome::NoMatchingEntry && !imageFile->empty()) {
    QStringList releases;
    for (const RegisterMemory& memory : *imageFile)
      releases += releaseName(memory);
    return {texts_[Message::OtherFirmware].arg(common::elide(releases.join(", ")), releaseName(*identity))};
  }
  if (outcome != Outcome::Done)
    return failureResult(outcome, *identity, imagePath_);
  return {texts_[Message::Uploaded], true};
}

TransferWindow::Result TransferWindow::downloadImage(const QByteArray& map, const Progress& progress) {
  const QString templatePath = platform::programFolder() + "/track.xml";
  std::optional<MemoryFile> imageFile = parseMemoryFile(readSmallFile(templatePath).value_or(QByteArray()));
  const std::optional<MemoryFile> memoryMap = parseMemoryFile(map);
  if (!imageFile || !memoryMap)
    return {messageForUnusableFile(imageFile ? mapPath(modelName_) : templatePath)};
  std::optional<RegisterMemory> memory = identifyRegister();
  if (const QString error = identificationError(memory); !error.isEmpty())
    return {.text = error, .canRetry = true};
  const Outcome outcome = downloadMemory(memoryControl_, *memoryMap, *memory, progress);
  if (outcome != Outcome::Done)
    return failureResult(outcome, *memory, mapPath(modelName_));
  imageFile->push_back(*memory);
  return {texts_[Message::Downloaded], true, toFileContent(*imageFile)};
}

// Saves the image that was read from the register. If that fails, asks for another file until the image is saved or the
// user gives up, because reading the register again takes minutes.
bool TransferWindow::save(const QByteArray& image) {
  const auto write = [&] {
    try {
      platform::writeFile(imagePath_, image);
      return true;
    } catch (const platform::RunTimeError& error) {
      boxes::warning(messageForUnusableFile(imagePath_) + "\r\n" + error.description(),
                     texts_[titleOf(Direction::Download)]);
      return false;
    }
  };
  boxes::FileRequest request = fileRequest(Direction::Download);
  const auto accept = [&](const QString& path) { return acceptImagePath(path, Direction::Download) && write(); };
  return write() || !companion::askForFilePath(request, accept, [this] { return confirmDiscardingImage(); }).isEmpty();
}

bool TransferWindow::confirmDiscardingImage() const {
  return boxes::askToConfirm(texts_[Message::DiscardImage], boxes::Icon::Question,
                             texts_[titleOf(Direction::Download)]);
}

TransferWindow::Result TransferWindow::failureResult(Outcome outcome, const RegisterMemory& identity,
                                                     const QString& sourcePath) const {
  if (outcome == Outcome::NoMatchingEntry) {
    return {texts_[Message::NoEntryForModel] + identity.family + texts_[Message::WithVersion] + identity.release +
            texts_[Message::NothingMoved]};
  }
  if (outcome == Outcome::MalformedArea)
    return {messageForUnusableFile(sourcePath)};
  const QString warning = outcome == Outcome::HalfWritten ? "\r\n" + texts_[Message::HalfWritten] : QString();
  return {.text = texts_[Message::LinkFailed] + warning, .canRetry = true};
}

// Returns why the transfer cannot begin, or an empty text if it can. The model is checked again, because the user may
// have connected another register since the program started.
QString TransferWindow::identificationError(const std::optional<RegisterMemory>& identity) const {
  if (!identity || identity->family.isEmpty() || identity->release.isEmpty())
    return connectionError(texts_[Message::LinkFailed]);
  return identity->family == modelName_ ? QString() : withTranslation(wrongRegister).arg(modelName_);
}

QString TransferWindow::connectionError(const QString& defaultText) const {
  return isRegisterBusy_ ? texts_[Message::Busy] : defaultText;
}

QString TransferWindow::withTranslation(const companion::Words& words) const {
  return words.withTranslation(texts_.isItalian() ? common::Language::Italian : common::Language::English);
}

QString TransferWindow::messageForUnusableFile(const QString& path) const {
  return texts_[Message::UnusableFile] + QDir::toNativeSeparators(path);
}

}  // namespace memory_tools
