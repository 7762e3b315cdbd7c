#include "memory_tools/transfer/mainwindow.h"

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
#include "companion/filename.h"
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
  if (port.usb() || port.lan())
    return port.usb() ? "USB" : "LAN";
  return "COM" + QString::number(port.number);
}

Message titleOf(Direction direction) {
  return direction == Direction::Upload ? Message::UploadTitle : Message::DownloadTitle;
}

void deliverHeldInput() {
  QAbstractEventDispatcher::instance()->wakeUp();  // under X11 it is looked at only when something new has come
  QCoreApplication::processEvents();
}

}  // namespace

MDIFrmUpDwn::MDIFrmUpDwn(const QString& machine)
    : FrameWindow("memory", 1), setup_(CARICALINGUA()), modelName(machine.trimmed().toUpper()) {
  setWindowTitle(setup_[Message::FrameTitle]);
  buildMenus();
  buildToolArea();
  setClientTwips(9510, 4920);
  move(0, 0);
}

void MDIFrmUpDwn::buildMenus() {
  QMenu* const file = menuBar()->addMenu("File");
  mnuUpload = file->addAction(icon("upload"), setup_[Message::UploadMenu], this, &MDIFrmUpDwn::chooseUpload);
  file->addSeparator();
  mnuDownload = file->addAction(icon("download"), setup_[Message::DownloadMenu], this, &MDIFrmUpDwn::chooseDownload);
  QMenu* const help = menuBar()->addMenu("?");
  mnuAbout = help->addAction(icon("about"), "About", this, [] { companion::showAbout(aboutBox); });
  help->addSeparator();
  mnuHelp = help->addAction(icon("help"), setup_.italian() ? "Aiuto" : "Help", QKeySequence::HelpContents, this,
                            [this] { setup_.showHelp(); });
  mnuExit = menuBar()->addAction(setup_[Message::Exit], this, &QWidget::close);
}

void MDIFrmUpDwn::buildToolArea() {
  for (QLabel* const label : {Label1, Label3})
    label->setTextFormat(Qt::PlainText);
  platform::makeHeading(*Label1, 16);
  Label2->setText(portName(setup_.port));
  Label3->setText(setup_.port.settings);
  Label4->setText(setup_.italian() ? "FW gestiti" : "FW handled");
  List1->setFixedSize(200, 5 * (List1->fontMetrics().height() + 7));
  List1->setSelectionMode(QAbstractItemView::NoSelection);
  List1->setFocusPolicy(Qt::ClickFocus);  // no work begins here

  auto* area = new QWidget;
  auto* grid = new QGridLayout(area);
  grid->setContentsMargins(14, 4, 8, 4);
  grid->addWidget(Label1, 1, 0, 1, 2, Qt::AlignBottom);
  grid->addWidget(Label2, 2, 0, Qt::AlignTop);
  grid->addWidget(Label3, 2, 1, Qt::AlignTop);
  grid->addWidget(Label4, 0, 2);
  grid->addWidget(List1, 1, 2, 2, 1);
  grid->setColumnStretch(1, 1);
  area->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
  QToolBar* const bar = addToolBar(QString());
  bar->setMovable(false);
  bar->addWidget(area);
  setContextMenuPolicy(Qt::NoContextMenu);  // it would offer to hide the bar
}

void MDIFrmUpDwn::startUp() {
  status[0]->setText(setup_.italian() ? "Caricamento in corso....." : "Loading.....");
  const std::optional<Machine> connected = openLink();
  platform::forgetInput();
  if (!connected)
    boxes::exclamation(silence(Message::NotConnected));
  status[0]->clear();
  if (!connected)
    refuse(say(notRun));
  if (!isFamily(modelName))
    refuse(say(notHandled));
  if (connected->family != modelName)
    refuse(say(otherRegister).arg(modelName));
  if (const std::optional<QByteArray> map = CONTROLLAMAPPA())
    ELENCAFIRMWARE(*map);
}

std::optional<Machine> MDIFrmUpDwn::openLink() {
  const platform::BusyScope busy(*this, true);
  repaintNow();
  return identify();
}

std::optional<Machine> MDIFrmUpDwn::identify() {
  Machine machine;
  int code = channel.isOpen() ? 0 : openRegister();  // not yet, or not any more
  const bool isOpen = code == 0;
  if (isOpen)
    code = TRCC.modelName(machine.family);
  if (code == 0)
    code = TRCC.identity(machine.release);
  isBusy_ = code == devices::Answer::Busy;
  const bool isThere = isOpen && !companion::isSilence(code);
  showRegister(isThere ? machine : Machine{});
  if (isThere)
    return machine;
  closeRegister();
  return {};
}

int MDIFrmUpDwn::openRegister() {
  TRCC.setTimeout(platform::scaledTime(openingTimeout));
  APPC.setTimeout(platform::scaledTime(openingTimeout));
  return companion::openPort(channel, setup_.port) ? companion::openControls(channel, {&TRCC, &APPC})
                                                   : int{devices::Answer::LinkLost};
}

void MDIFrmUpDwn::closeRegister() {
  companion::closeLink(channel, {&TRCC, &APPC});
}

void MDIFrmUpDwn::showRegister(const Machine& connected) {
  const bool isKnown = !connected.family.isEmpty();
  Label1->setText(isKnown && isFamily(modelName) ? connected.family : unknownModel);
  const QString title = setup_[Message::FrameTitle];
  setWindowTitle(isKnown ? title.trimmed() + " - " + connected.family + " - SWVersion: " + connected.release : title);
}

void MDIFrmUpDwn::refuse(const QString& reason) {
  boxes::information(reason);
  closeRegister();
  platform::endProgram();
}

void MDIFrmUpDwn::exitCommand() {
  if (isReading_ && !givesUpImage())
    return;
  ChiusuraInCorso = true;
  closeRegister();  // which ends a request that waits
  closeWorkWindow();
  leave();
}

std::optional<QByteArray> MDIFrmUpDwn::intactContent(const QString& path, const QString& shownName) {
  const std::optional<QByteArray> content = contentOf(path);
  if (content && CONTROLLOCRCMEMORIA(*content))
    return content;
  boxes::exclamation(shownName + u' ' + setup_[Message::WrongChecksum]);
  return {};
}

std::optional<QByteArray> MDIFrmUpDwn::CONTROLLAMAPPA() {
  return intactContent(mapPath(modelName), mapName(modelName));
}

void MDIFrmUpDwn::ELENCAFIRMWARE(const QByteArray& map) {
  const std::optional<Machines> machines = LEGGIXMLFILE(map);
  if (!machines) {
    boxes::exclamation(unusable(mapPath(modelName)), setup_[Message::DownloadTitle]);
    return;
  }
  for (const Machine& machine : *machines)
    List1->addItem(machine.family + " - " + machine.release);
}

// A download asks before it replaces a file: that may be the only image of another register. What can be sent has also
// come from a conversion.
boxes::FileRequest MDIFrmUpDwn::requestFor(Direction direction) const {
  using Purpose = boxes::FileRequest::Purpose;
  const bool sends = direction == Direction::Upload;
  return {.purpose = sends ? Purpose::Name : Purpose::Save,
          .title = setup_[titleOf(direction)],
          .path = unused_.value(direction, folder_ + u'/' + anyImage),
          .filter = QString("All Files (*.*);;Configuration Files(%1)").arg(sends ? "*.CRM *.Xml" : anyImage),
          .filterIndex = 2};
}

// The box opens beside the program's own files, which neither take an image nor hold one.
bool MDIFrmUpDwn::take(const QString& chosen, Direction direction) {
  const QString path = QDir::toNativeSeparators(chosen);
  if (isShipped(path)) {
    boxes::exclamation(unusable(path), setup_[titleOf(direction)]);
    return false;
  }
  if (boxes::show(path, boxes::Icon::None, boxes::Buttons::YesNo, setup_[Message::ConfirmFile]) == boxes::Reply::No)
    return false;
  FileImmagine = path;
  folder_ = QFileInfo(path).path();
  status[0]->setText(path);
  return true;
}

bool MDIFrmUpDwn::SCEGLIFILE(Direction direction) {
  const QString path = boxes::chooseFile(requestFor(direction)).path;
  if (path.isEmpty() || QFileInfo(path).fileName() == QLatin1StringView(anyImage))
    return false;
  unused_[direction] = path;
  return take(path, direction);
}

void MDIFrmUpDwn::chooseUpload() {
  if (!SCEGLIFILE(Direction::Upload))
    return;
  if (platform::fileExists(FileImmagine)) {
    openWorkWindow(Direction::Upload, intactContent(FileImmagine, FileImmagine));
    return;
  }
  boxes::exclamation(unusable(FileImmagine), setup_[Message::UploadTitle]);
  status[0]->clear();
}

void MDIFrmUpDwn::chooseDownload() {
  if (SCEGLIFILE(Direction::Download))
    openWorkWindow(Direction::Download, CONTROLLAMAPPA());
}

// The transfer goes by the very bytes whose checksum was found right, whatever becomes of their file meanwhile.
void MDIFrmUpDwn::openWorkWindow(Direction direction, const std::optional<QByteArray>& source) {
  if (!source) {
    status[0]->clear();
    return;
  }
  auto* work = new FrmUpDwn(setup_, direction, FileImmagine);
  connect(work, &FrmUpDwn::helpAsked, mnuHelp, &QAction::trigger);
  connect(work, &FrmUpDwn::exitAsked, this, &MDIFrmUpDwn::closeWorkWindow);
  // Queued, because closing the frame during the transfer deletes the button that was pressed.
  connect(work, &FrmUpDwn::startAsked, this, [this, work, direction, bytes = *source] {
    work->setEnabled(false);
    QTimer::singleShot(0, this, [this, direction, bytes] { run(direction, bytes); });
  });
  openChild(work);
  mnuUpload->setEnabled(false);
  mnuDownload->setEnabled(false);
}

void MDIFrmUpDwn::closeWorkWindow() {
  closeChild();
  status[0]->clear();
  mnuUpload->setEnabled(true);
  mnuDownload->setEnabled(true);
}

void MDIFrmUpDwn::run(Direction direction, const QByteArray& source) {
  setCursor(Qt::WaitCursor);
  mnuAbout->setEnabled(false);  // its box would hold the transfer up
  const Report report = transfer(direction, source);
  mnuAbout->setEnabled(true);
  unsetCursor();
  if (ChiusuraInCorso)
    return;
  if (!report.image.isEmpty() && !save(report.image))
    return closeWorkWindow();
  if (report.success) {
    unused_.remove(direction);
    boxes::information(report.text);
  } else {
    boxes::exclamation(report.text, setup_[titleOf(direction)]);
  }
  if (!report.mayRepeat)
    return closeWorkWindow();
  closeRegister();  // so that the next try begins afresh
  workWindow()->setEnabled(true);
  workWindow()->setFocus();
}

MDIFrmUpDwn::Report MDIFrmUpDwn::transfer(Direction direction, const QByteArray& source) {
  const bool sends = direction == Direction::Upload;
  ProgressWindow window(*this, sends ? ProgressWindow::Direction::ToRegister : ProgressWindow::Direction::FromRegister,
                        setup_[titleOf(direction)], setup_[sends ? Message::Uploading : Message::Downloading]);
  window.address->show();
  window.setClientTwips(4824, 2500);
  window.show();
  const Progress progress = [&window](const QString& address, int areasDone, int areas) {
    window.address->setText(address);
    window.bar->setMaximum(areas);
    window.bar->setValue(areasDone);
  };
  // What has been read may be given up at any time. A register that has only a part of its memory may not.
  const QScopedValueRollback reading(isReading_, !sends);
  std::optional<platform::BusyScope> locked;
  if (sends)
    locked.emplace(*this, true);
  QTimer input;  // a waiting request holds the user's input back
  connect(&input, &QTimer::timeout, this, deliverHeldInput);
  input.start(inputInterval);
  return sends ? upload(source, progress) : download(source, progress);
}

MDIFrmUpDwn::Report MDIFrmUpDwn::upload(const QByteArray& file, const Progress& progress) {
  const std::optional<Machines> machines = LEGGIXMLFILE(file);
  if (!machines)
    return {unusable(FileImmagine)};
  const std::optional<Machine> connected = identify();
  if (const QString obstacle = obstacleTo(connected); !obstacle.isEmpty())
    return {.text = obstacle, .mayRepeat = true};
  const Outcome outcome = UPLOADMEMORIA(APPC, *machines, *connected, progress);
  if (outcome != Outcome::Done)
    return failure(outcome, *connected, FileImmagine);
  return {setup_[Message::Uploaded], true};
}

MDIFrmUpDwn::Report MDIFrmUpDwn::download(const QByteArray& map, const Progress& progress) {
  const QString templatePath = platform::programFolder() + "/track.xml";
  std::optional<Machines> document = LEGGIXMLFILE(contentOf(templatePath).value_or(QByteArray()));
  const std::optional<Machines> machines = LEGGIXMLFILE(map);
  if (!document || !machines)
    return {unusable(document ? mapPath(modelName) : templatePath)};
  std::optional<Machine> image = identify();
  if (const QString obstacle = obstacleTo(image); !obstacle.isEmpty())
    return {.text = obstacle, .mayRepeat = true};
  const Outcome outcome = DOWNLOADMEMORIA(APPC, *machines, *image, progress);
  if (outcome != Outcome::Done)
    return failure(outcome, *image, mapPath(modelName));
  document->push_back(*image);
  return {setup_[Message::Downloaded], true, fileOf(*document)};
}

// Until it is in a file, or the user gives up: reading it again takes minutes.
bool MDIFrmUpDwn::save(const QByteArray& image) {
  const auto write = [&] {
    try {
      platform::writeFile(FileImmagine, image);
      return true;
    } catch (const platform::RunTimeError& error) {
      boxes::exclamation(unusable(FileImmagine) + "\r\n" + error.description(), setup_[titleOf(Direction::Download)]);
      return false;
    }
  };
  boxes::FileRequest request = requestFor(Direction::Download);
  const auto willDo = [&](const QString& path) { return take(path, Direction::Download) && write(); };
  return write() || !companion::askForName(request, willDo, [this] { return givesUpImage(); }).isEmpty();
}

bool MDIFrmUpDwn::givesUpImage() const {
  return boxes::givesUp(setup_[Message::GiveUpImage], boxes::Icon::Question, setup_[titleOf(Direction::Download)]);
}

MDIFrmUpDwn::Report MDIFrmUpDwn::failure(Outcome outcome, const Machine& connected, const QString& source) const {
  if (outcome == Outcome::NoEntry) {
    return {setup_[Message::NoEntryForModel] + connected.family + setup_[Message::WithVersion] + connected.release +
            setup_[Message::NothingMoved]};
  }
  if (outcome == Outcome::MalformedArea)
    return {unusable(source)};
  const QString halfWritten = outcome == Outcome::HalfWritten ? "\r\n" + setup_[Message::HalfWritten] : QString();
  return {.text = setup_[Message::LinkFailed] + halfWritten, .mayRepeat = true};
}

// The cable may have been moved since the program started.
QString MDIFrmUpDwn::obstacleTo(const std::optional<Machine>& connected) const {
  if (!connected || connected->family.isEmpty() || connected->release.isEmpty())
    return silence(Message::LinkFailed);
  return connected->family == modelName ? QString() : say(otherMeanwhile).arg(modelName);
}

QString MDIFrmUpDwn::silence(Message usual) const {
  return setup_[isBusy_ ? Message::Busy : usual];
}

QString MDIFrmUpDwn::say(const companion::Words& refusal) const {
  return refusal.withEnglish(setup_.italian() ? common::Language::Italian : common::Language::English);
}

QString MDIFrmUpDwn::unusable(const QString& path) const {
  return setup_[Message::UnusableFile] + QDir::toNativeSeparators(path);
}

}  // namespace memory_tools
