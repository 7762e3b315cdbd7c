#include "memory_tools/transfer/transferwindow.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QGridLayout>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QTimer>
#include <QToolBar>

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
constexpr auto anyImage = "*.CRM";
constexpr companion::Words notRun{"      Il programma non verra' eseguito !         ", "The program will not run."};
constexpr companion::Words notHandled{
    "                KRV non gestito !      \r\n     Il programma non verra' eseguito !         ",
    "This register model is not handled. The program will not run."};
constexpr companion::Words otherRegister{
    "      Il KRV connesso NON e' un %1 !      \r\n      Il programma non verra' eseguito !         ",
    "The connected register is no %1. The program will not run."};
constexpr companion::Words otherMeanwhile{"      Il KRV connesso NON e' un %1 !      ",
                                          "The connected register is no %1."};

QString portName(const common::PortSettings& port) {
  if (port.isUsb() || port.isLan())
    return port.isUsb() ? "USB" : "LAN";
  return "COM" + QString::number(port.number);
}

Message titleOf(Direction direction) {
  return direction == Direction::Upload ? Message::UploadTitle : Message::DownloadTitle;
}

void deliverHeldInput() {
  // Without wakeUp(), X11 may keep back the waiting input until new input arrives.
  QAbstractEventDispatcher::instance()->wakeUp();
  QCoreApplication::processEvents();
}

}  // namespace

TransferWindow::TransferWindow(const QString& modelName)
    : FrameWindow("memory", 1), setup_(loadSetupOrEndProgram()), modelName_(modelName.trimmed().toUpper()) {
  setWindowTitle(setup_[Message::FrameTitle]);
  buildMenus();
  buildInfoBar();
  setContentSizeTwips(9510, 4920);
  move(0, 0);
}

void TransferWindow::buildMenus() {
  QMenu* const fileMenu = menuBar()->addMenu("File");
  upload = fileMenu->addAction(icon("upload"), setup_[Message::UploadMenu], this, &TransferWindow::chooseUploadFile);
  fileMenu->addSeparator();
  download =
      fileMenu->addAction(icon("download"), setup_[Message::DownloadMenu], this, &TransferWindow::chooseDownloadFile);
  QMenu* const helpMenu = menuBar()->addMenu("?");
  about = helpMenu->addAction(icon("about"), "About", this, [] { companion::showAbout(aboutBox); });
  helpMenu->addSeparator();
  help = helpMenu->addAction(icon("help"), setup_.isItalian() ? "Aiuto" : "Help", QKeySequence::HelpContents, this,
                             [this] { setup_.openHelpFile(); });
  exit = menuBar()->addAction(setup_[Message::Exit], this, &QWidget::close);
}

void TransferWindow::buildInfoBar() {
  auto* const settings = new QLabel(setup_.port.settings);
  for (QLabel* const label : {model, settings})
    label->setTextFormat(Qt::PlainText);
  platform::makeHeading(*model, 16);
  releases->setFixedSize(200, 5 * (releases->fontMetrics().height() + 7));
  releases->setSelectionMode(QAbstractItemView::NoSelection);
  releases->setFocusPolicy(Qt::ClickFocus);  // not reached with the Tab key, because there is nothing to do here

  auto* area = new QWidget;
  auto* grid = new QGridLayout(area);
  grid->setContentsMargins(14, 4, 8, 4);
  grid->addWidget(model, 1, 0, 1, 2, Qt::AlignBottom);
  grid->addWidget(new QLabel(portName(setup_.port)), 2, 0, Qt::AlignTop);
  grid->addWidget(settings, 2, 1, Qt::AlignTop);
  grid->addWidget(new QLabel(setup_.isItalian() ? "FW gestiti" : "FW handled"), 0, 2);
  grid->addWidget(releases, 1, 2, 2, 1);
  grid->setColumnStretch(1, 1);
  area->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
  QToolBar* const bar = addToolBar(QString());
  bar->setMovable(false);
  bar->addWidget(area);
  setContextMenuPolicy(Qt::NoContextMenu);  // its menu would offer to hide the tool bar
}

void TransferWindow::afterFirstShow() {
  status[0]->setText(setup_.isItalian() ? "Caricamento in corso....." : "Loading.....");
  const std::optional<Machine> connected = connectWhileLocked();
  platform::discardPendingInput();
  if (!connected)
    boxes::exclamation(silenceReason(Message::NotConnected));
  status[0]->clear();
  if (!connected)
    reportAndEndProgram(withTranslation(notRun));
  if (!isFamily(modelName_))
    reportAndEndProgram(withTranslation(notHandled));
  if (connected->family != modelName_)
    reportAndEndProgram(withTranslation(otherRegister).arg(modelName_));
  if (const std::optional<QByteArray> map = readMap())
    listReleases(*map);
}

std::optional<Machine> TransferWindow::connectWhileLocked() {
  const platform::BusyScope busy(*this, true);
  repaintNow();
  return identifyRegister();
}

std::optional<Machine> TransferWindow::identifyRegister() {
  Machine machine;
  int code = channel_.isOpen() ? 0 : openRegister();  // the line may not be open yet, or may have dropped
  const bool isOpen = code == 0;
  if (isOpen)
    code = identification_.readModelName(machine.family);
  if (code == 0)
    code = identification_.readFirmwareVersion(machine.release);
  registerIsBusy_ = code == devices::Answer::Busy;
  const bool isThere = isOpen && !companion::isSilence(code);
  showRegister(isThere ? machine : Machine{});
  if (isThere)
    return machine;
  closeRegister();
  return {};
}

devices::ResultCode TransferWindow::openRegister() {
  identification_.setTimeout(platform::scaledTime(openingTimeout));
  parameters_.setTimeout(platform::scaledTime(openingTimeout));
  return companion::openPort(channel_, setup_.port)
             ? companion::openControls(channel_, {&identification_, &parameters_})
             : int{devices::Answer::LinkLost};
}

void TransferWindow::closeRegister() {
  companion::closeLink(channel_, {&identification_, &parameters_});
}

void TransferWindow::showRegister(const Machine& connected) {
  const bool isKnown = !connected.family.isEmpty();
  model->setText(isKnown && isFamily(modelName_) ? connected.family : unknownModel);
  const QString title = setup_[Message::FrameTitle];
  setWindowTitle(isKnown ? title.trimmed() + " - " + connected.family + " - SWVersion: " + connected.release : title);
}

void TransferWindow::reportAndEndProgram(const QString& reason) {
  boxes::information(reason);
  closeRegister();
  platform::endProgramAtOnce();
}

void TransferWindow::handleCloseRequest() {
  if (isReading_ && !confirmDiscardingImage())
    return;
  isClosing_ = true;
  closeRegister();  // also ends a request that waits for its answer
  returnToDirectionChoice();
  closeWithoutAsking();
}

std::optional<QByteArray> TransferWindow::readIntactFile(const QString& path, const QString& shownName) {
  const std::optional<QByteArray> content = readSmallFile(path);
  if (content && isIntact(*content))
    return content;
  boxes::exclamation(shownName + u' ' + setup_[Message::WrongChecksum]);
  return {};
}

std::optional<QByteArray> TransferWindow::readMap() {
  return readIntactFile(mapPath(modelName_), mapFileName(modelName_));
}

void TransferWindow::listReleases(const QByteArray& map) {
  const std::optional<Machines> machines = parseMachines(map);
  if (!machines) {
    boxes::exclamation(messageForUnusableFile(mapPath(modelName_)), setup_[Message::DownloadTitle]);
    return;
  }
  for (const Machine& machine : *machines)
    releases->addItem(machine.family + " - " + machine.release);
}

// The file box of a download asks before a file is replaced, because that file may be the only image of another
// register. The file box of an upload also lists the .Xml files that the conversion program writes.
boxes::FileRequest TransferWindow::requestFor(Direction direction) const {
  using Purpose = boxes::FileRequest::Purpose;
  const bool sends = direction == Direction::Upload;
  return {.purpose = sends ? Purpose::Name : Purpose::Save,
          .title = setup_[titleOf(direction)],
          .path = unusedPaths_.value(direction, folder_ + u'/' + anyImage),
          .filter = QString("All Files (*.*);;Configuration Files(%1)").arg(sends ? "*.CRM *.Xml" : anyImage),
          .filterNumber = 2};
}

// The file box first opens in the program's folder. The memory maps and the template for new images are refused: they
// are no images of a register, and must not be overwritten.
bool TransferWindow::confirmAndSetImagePath(const QString& chosen, Direction direction) {
  const QString path = QDir::toNativeSeparators(chosen);
  if (hasShippedName(path)) {
    boxes::exclamation(messageForUnusableFile(path), setup_[titleOf(direction)]);
    return false;
  }
  if (boxes::show(path, boxes::Icon::None, boxes::Buttons::YesNo, setup_[Message::ConfirmFile]) == boxes::Reply::No)
    return false;
  imagePath_ = path;
  folder_ = QFileInfo(path).path();
  status[0]->setText(path);
  return true;
}

bool TransferWindow::chooseImagePath(Direction direction) {
  const QString path = boxes::chooseFile(requestFor(direction)).path;
  if (path.isEmpty() || QFileInfo(path).fileName() == QLatin1StringView(anyImage))
    return false;
  unusedPaths_[direction] = path;
  return confirmAndSetImagePath(path, direction);
}

void TransferWindow::chooseUploadFile() {
  if (!chooseImagePath(Direction::Upload))
    return;
  if (platform::fileExists(imagePath_)) {
    openStartPage(Direction::Upload, readIntactFile(imagePath_, imagePath_));
    return;
  }
  boxes::exclamation(messageForUnusableFile(imagePath_), setup_[Message::UploadTitle]);
  status[0]->clear();
}

void TransferWindow::chooseDownloadFile() {
  if (chooseImagePath(Direction::Download))
    openStartPage(Direction::Download, readMap());
}

// Shows the page on which the user starts the transfer. `source` is the checked content of the image or the memory map.
// The transfer uses these bytes even if the file changes meanwhile.
void TransferWindow::openStartPage(Direction direction, const std::optional<QByteArray>& source) {
  if (!source) {
    status[0]->clear();
    return;
  }
  auto* page = new StartPage(setup_, direction, imagePath_);
  connect(page, &StartPage::helpRequested, help, &QAction::trigger);
  connect(page, &StartPage::exitRequested, this, &TransferWindow::returnToDirectionChoice);
  // If the user closes the main window during a download, the button that he clicked is deleted. So the transfer starts
  // only after the click has been handled.
  connect(page, &StartPage::startRequested, this, [this, page, direction, bytes = *source] {
    page->setEnabled(false);
    QTimer::singleShot(0, this, [this, direction, bytes] { runTransfer(direction, bytes); });
  });
  replaceChild(page);
  upload->setEnabled(false);
  download->setEnabled(false);
}

void TransferWindow::returnToDirectionChoice() {
  closeChild();
  status[0]->clear();
  upload->setEnabled(true);
  download->setEnabled(true);
}

void TransferWindow::runTransfer(Direction direction, const QByteArray& source) {
  setCursor(Qt::WaitCursor);
  about->setEnabled(false);  // otherwise its message box would hold up the transfer
  const Report report = transfer(direction, source);
  about->setEnabled(true);
  unsetCursor();
  if (isClosing_)
    return;
  if (!report.image.isEmpty() && !save(report.image))
    return returnToDirectionChoice();
  if (report.success) {
    unusedPaths_.remove(direction);
    boxes::information(report.text);
  } else {
    boxes::exclamation(report.text, setup_[titleOf(direction)]);
  }
  if (!report.mayRepeat)
    return returnToDirectionChoice();
  closeRegister();  // the next attempt opens the line anew
  startPage()->setEnabled(true);
  startPage()->setFocus();
}

TransferWindow::Report TransferWindow::transfer(Direction direction, const QByteArray& source) {
  const bool sends = direction == Direction::Upload;
  ProgressWindow window(*this, sends ? ProgressWindow::Direction::Upload : ProgressWindow::Direction::Download,
                        setup_[titleOf(direction)], setup_[sends ? Message::Uploading : Message::Downloading]);
  window.address->show();
  window.setContentSizeTwips(4824, 2500);
  window.show();
  const Progress progress = [&window](const QString& address, int areasDone, int areas) {
    window.address->setText(address);
    window.bar->setMaximum(areas);
    window.bar->setValue(areasDone);
  };
  // A download can be aborted at any time. During an upload the window is locked, because the register must not be left
  // with only a part of the data.
  const QScopedValueRollback reading(isReading_, !sends);
  std::optional<platform::BusyScope> locked;
  if (sends)
    locked.emplace(*this, true);
  // Delivers the user's input, which would otherwise have to wait for the register's answers.
  QTimer input;
  connect(&input, &QTimer::timeout, this, deliverHeldInput);
  input.start(inputInterval);
  return sends ? uploadImage(source, progress) : downloadImage(source, progress);
}

TransferWindow::Report TransferWindow::uploadImage(const QByteArray& file, const Progress& progress) {
  const std::optional<Machines> machines = parseMachines(file);
  if (!machines)
    return {messageForUnusableFile(imagePath_)};
  const std::optional<Machine> connected = identifyRegister();
  if (const QString obstacle = obstacleTo(connected); !obstacle.isEmpty())
    return {.text = obstacle, .mayRepeat = true};
  const Outcome outcome = uploadMemoryToRegister(parameters_, *machines, *connected, progress);
  if (outcome != Outcome::Done)
    return failureReport(outcome, *connected, imagePath_);
  return {setup_[Message::Uploaded], true};
}

TransferWindow::Report TransferWindow::downloadImage(const QByteArray& map, const Progress& progress) {
  const QString templatePath = platform::programFolder() + "/track.xml";
  std::optional<Machines> document = parseMachines(readSmallFile(templatePath).value_or(QByteArray()));
  const std::optional<Machines> machines = parseMachines(map);
  if (!document || !machines)
    return {messageForUnusableFile(document ? mapPath(modelName_) : templatePath)};
  std::optional<Machine> image = identifyRegister();
  if (const QString obstacle = obstacleTo(image); !obstacle.isEmpty())
    return {.text = obstacle, .mayRepeat = true};
  const Outcome outcome = downloadMemoryFromRegister(parameters_, *machines, *image, progress);
  if (outcome != Outcome::Done)
    return failureReport(outcome, *image, mapPath(modelName_));
  document->push_back(*image);
  return {setup_[Message::Downloaded], true, toFileContent(*document)};
}

// Asks for another file until the image is saved or the user gives up, because reading the register again takes
// minutes.
bool TransferWindow::save(const QByteArray& image) {
  const auto write = [&] {
    try {
      platform::writeFile(imagePath_, image);
      return true;
    } catch (const platform::RunTimeError& error) {
      boxes::exclamation(messageForUnusableFile(imagePath_) + "\r\n" + error.description(),
                         setup_[titleOf(Direction::Download)]);
      return false;
    }
  };
  boxes::FileRequest request = requestFor(Direction::Download);
  const auto accept = [&](const QString& path) { return confirmAndSetImagePath(path, Direction::Download) && write(); };
  return write() || !companion::askForFilePath(request, accept, [this] { return confirmDiscardingImage(); }).isEmpty();
}

bool TransferWindow::confirmDiscardingImage() const {
  return boxes::askToConfirm(setup_[Message::GiveUpImage], boxes::Icon::Question, setup_[titleOf(Direction::Download)]);
}

TransferWindow::Report TransferWindow::failureReport(Outcome outcome, const Machine& connected,
                                                     const QString& sourcePath) const {
  if (outcome == Outcome::NoEntry) {
    return {setup_[Message::NoEntryForModel] + connected.family + setup_[Message::WithVersion] + connected.release +
            setup_[Message::NothingMoved]};
  }
  if (outcome == Outcome::MalformedArea)
    return {messageForUnusableFile(sourcePath)};
  const QString halfWritten = outcome == Outcome::HalfWritten ? "\r\n" + setup_[Message::HalfWritten] : QString();
  return {.text = setup_[Message::LinkFailed] + halfWritten, .mayRepeat = true};
}

// Returns why the transfer cannot begin, or an empty text if it can. The model is checked again, because the user may
// have connected another register since the program started.
QString TransferWindow::obstacleTo(const std::optional<Machine>& connected) const {
  if (!connected || connected->family.isEmpty() || connected->release.isEmpty())
    return silenceReason(Message::LinkFailed);
  return connected->family == modelName_ ? QString() : withTranslation(otherMeanwhile).arg(modelName_);
}

QString TransferWindow::silenceReason(Message unlessBusy) const {
  return setup_[registerIsBusy_ ? Message::Busy : unlessBusy];
}

QString TransferWindow::withTranslation(const companion::Words& refusal) const {
  return refusal.withTranslation(setup_.isItalian() ? common::Language::Italian : common::Language::English);
}

QString TransferWindow::messageForUnusableFile(const QString& path) const {
  return setup_[Message::UnusableFile] + QDir::toNativeSeparators(path);
}

}  // namespace memory_tools
