#include "configurator/shell/mainwindow.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <QStorageInfo>

#include "companion/elidedlabel.h"
#include "configurator/core/asking.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/shell/aboutwindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/commandbutton.h"
#include "configurator/shell/findregister.h"
#include "configurator/shell/linkmark.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/startup.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto dataPage = Text{1160};
constexpr auto miscellaneaPage = Text{457};
constexpr auto archiveOnPc = Text{1032};
constexpr auto databasesTitle = Text{122};
constexpr auto settingsTitle = Text{1202};
constexpr auto transfersTitle = Text{401};
constexpr auto configurationIs = Text{87};
constexpr auto worksOnFiles = Text{88};
constexpr auto worksOnRegister = Text{622};
constexpr auto worksOnPenDrive = Text{1152};
constexpr auto linkOn = Text{165};
constexpr auto linkOff = Text{80};
constexpr auto noHelp = Text{575};
constexpr auto savingData = Text{52};
constexpr auto endNotTold = Text{1227};
constexpr auto connectAgain = Text{1228};
constexpr auto endNotConfirmed = Text{1208};
constexpr auto checkOnRegister = Text{1209};
constexpr auto registerUpdates = Text{623};
constexpr auto waitForRegister = Text{624};
constexpr auto chooseDrive = Text{240};
constexpr auto dataWillBeCopied = Text{1146};
constexpr auto toWorkArea = Text{1147};
constexpr auto goOn = Text{562};
constexpr auto dataWillBeWrittenBack = Text{1148};
constexpr auto noLosesChanges = Text{1149};
constexpr auto cancelGoesOn = Text{1739};
constexpr auto penDriveFolder = Text{1150};
constexpr auto wasNotFound = Text{1151};
constexpr auto operationCancelled = Text{640};
constexpr auto dataSaved = Text{728};
constexpr auto holdsOther = Text{1455};
constexpr auto yesReplacesIt = Text{1456};
constexpr auto noWritesNothing = Text{1457};
constexpr auto presetsNotWritten = Text{1300};
constexpr auto checkPenDrive = Text{1576};
constexpr auto closeElsewhere = Text{1458};
constexpr auto penDriveIsFull = Text{1459};
constexpr auto diskIsFull = Text{1460};
constexpr auto isWriteProtected = Text{1461};
constexpr auto deleteStrangeFile = Text{1672};
constexpr auto archiveIsEmpty = Text{1580};
constexpr auto newConfiguration = Text{101};

constexpr QColor linkDownColour(0xb9, 0x1c, 0x1c);

using platform::boxes::Buttons;
using platform::boxes::Icon;
using platform::boxes::Reply;
using Group = MainCommand::Group;
using enum MainCommand::Group;

QLabel* quietLabel() {
  auto* label = new QLabel;
  platform::setTextColour(*label, platform::colours::quiet);
  return label;
}

template <typename Label = QLabel>
Label* largeLabel() {
  auto* label = new Label;
  platform::makeHeading(*label, 12);
  return label;
}

Text adviceOn(const Session& session, int number, Direction direction) {
  using enum platform::ErrorNumber;
  const bool isReading = direction == Direction::ToWorkFolder;
  if (number == int(FileAlreadyOpen))
    return closeElsewhere;
  if (number == int(DiskFull))
    return isReading ? diskIsFull : penDriveIsFull;
  if (!isReading && (number == int(PermissionDenied) || QStorageInfo(session.penDriveFolder).isReadOnly()))
    return isWriteProtected;
  return checkPenDrive;
}

void tellPenDriveError(const Session& session, int number, Direction direction) {
  const QString error = "  Errore in fase di accesso alla PenDrive : " + platform::spaced(number);
  const QString file = strangeFile(session);
  platform::boxes::critical(file.isEmpty() ? session.texts.explained(error, adviceOn(session, number, direction))
                                           : session.texts.explained(error, deleteStrangeFile) + "\n\n   " + file);
}

// A double click clears it, also one below the last line.
class InformationList : public platform::LogList {
 protected:
  void mouseDoubleClickEvent(QMouseEvent*) override { clear(); }
};

// Pointer and notice that ask for patience, put right however the step ends.
class Patience {
 public:
  explicit Patience(MainWindow& window) : busy_(window), notice_(window.Text6) {
    notice_->show();
    window.repaintNow();
  }
  ~Patience() { notice_->hide(); }
  Patience(const Patience&) = delete;
  Patience& operator=(const Patience&) = delete;

 private:
  platform::BusyScope busy_;
  QLabel* notice_;
};

QString wayToTheFirst(const Texts& texts) {
  return texts[archiveIsEmpty] + texts.trimmed(miscellaneaPage) + " > " + texts.trimmed(newConfiguration);
}

}  // namespace

MainWindow::MainWindow(Session& session, WindowTable windows)
    : Window(Border::Sizable), session_(session), windows_(std::move(windows)) {
  buildMenus();
  buildFileCommands();
  buildRegisterCommands();
  Frame6 = new PenDrivePanel(session_);
  connect(Frame6->Command7, &QPushButton::clicked, this, &MainWindow::Command7_Click);
  connect(Frame6->Command8, &QPushButton::clicked, this, &MainWindow::Command8_Click);

  pages_ = new QStackedWidget;
  for (QWidget* page : std::initializer_list<QWidget*>{SSTab1, Frame12, Frame6})
    pages_->addWidget(page);
  auto* content = new QWidget;
  auto* rows = new QVBoxLayout(content);
  rows->addWidget(buildStatus());
  rows->addWidget(pages_);
  rows->addWidget(buildInformation(), 1);
  setCentralWidget(content);
  Frame3 = windows_.configurations(session_, *this);
  pages_->addWidget(Frame3);
  speak();

  connect(&session_.log, &Log::listed, this, [this](const QString& line) {
    if (line.isEmpty())
      List1->selectLast();
    else
      List1->add(line);
  });
  connect(&session_.log, &Log::cleared, List1, &QListWidget::clear);
  connect(&session_.link(), &Link::stateChanged, this, &MainWindow::refresh);
  connect(&session_.link(), &Link::keyTurned, this, [this](int position) {
    Picture2->setColour(position == Link::KeyOn ? platform::colours::lightGreen : platform::colours::lightRed);
  });

  List1->add(session_.modelName);
  if (Frame3->isEmpty())  // all commands in sight are grey, and the one to begin with is on another page
    List1->add(wayToTheFirst(session_.texts));
  refresh();
  setWindowIcon(platform::icon("register"));
  setClientTwips(14700, 9300);
  centreOnScreen();
}

void MainWindow::buildMenus() {
  QMenu* help = menuBar()->addMenu("?");
  M51 = help->addAction(platform::icon("about"), {}, this, [this] { AboutWindow(session_, this).showModal(); });
  help->addSeparator();
  M52 = help->addAction(platform::icon("help"), {}, this, [this] {
    if (!openHelp(session_.language))
      platform::boxes::information(session_.texts[noHelp]);
  });
  M6 = menuBar()->addAction({}, this, &MainWindow::M6_Click);
  Text6 = largeLabel();
  Text6->setContentsMargins(0, 0, 12, 0);
  Text6->hide();
  menuBar()->setCornerWidget(Text6);
}

// Configuration and link, always in sight.
QWidget* MainWindow::buildStatus() {
  Text4 = largeLabel<companion::ElidedLabel>();
  Text4->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Preferred);  // the lamp follows the name
  Shape4 = new platform::Lamp;
  Shape4->setColour(platform::colours::lightGreen);
  Text5 = quietLabel();
  Frame2 = buildLink();

  auto* line = new QFrame;
  line->setFixedWidth(1);
  platform::setBackground(*line, palette().color(QPalette::Mid));
  line->setAutoFillBackground(true);

  auto* configuration = new QHBoxLayout;
  configuration->addWidget(Text4);
  configuration->addWidget(Shape4);
  configuration->addStretch();
  auto* work = new QVBoxLayout;
  work->setSpacing(4);
  work->addLayout(configuration);
  work->addWidget(Text5);

  auto* frame = new QGroupBox;
  auto* columns = new QHBoxLayout(frame);
  columns->setSpacing(16);
  columns->addLayout(work, 1);
  columns->addWidget(line);
  columns->addWidget(Frame2, 1);
  return frame;
}

QWidget* MainWindow::buildLink() {
  Picture2 = new platform::Lamp;
  linkCaption_ = largeLabel();
  Label2 = largeLabel();
  Text1 = quietLabel();
  Command10 = new QPushButton;
  Command11 = new QPushButton;
  connect(Command10, &QPushButton::clicked, this, &MainWindow::Command10_Click);
  connect(Command11, &QPushButton::clicked, this, &MainWindow::COMMAND1_CLICK);

  auto* state = new QHBoxLayout;
  state->setSpacing(6);
  state->addWidget(Picture2);
  state->addWidget(linkCaption_);
  state->addWidget(Label2, 1);
  auto* link = new QVBoxLayout;
  link->setSpacing(4);
  link->addStretch();
  link->addLayout(state);
  link->addWidget(Text1);
  link->addStretch();

  auto* frame = new QWidget;
  auto* columns = new QHBoxLayout(frame);
  columns->setContentsMargins(0, 0, 0, 0);
  columns->addLayout(link, 1);
  for (QPushButton* modeButton : {Command10, Command11}) {
    modeButton->setDefault(true);
    columns->addWidget(modeButton);
  }
  return frame;
}

// Stands the buttons of a group in even columns, without holes for what the model does not have.
void MainWindow::buildCommands(Group group, QWidget& frame, int columns) {
  const int height = group < Databases ? 96 : 46;  // the pages for the work on files have room
  std::vector<QPushButton*> offered;
  for (const Command& command : mainCommands()) {
    if (command.group != group)
      continue;
    button(command) = new CommandButton(command.icon, height, &frame);
    connect(button(command), &QPushButton::clicked, this, [this, &command] { run(command); });
    button(command)->setVisible(isOffered(command));
    if (isOffered(command))
      offered.push_back(button(command));
  }
  auto* grid = new QGridLayout(&frame);
  for (int place = 0; place < int(offered.size()); ++place)
    grid->addWidget(offered[std::size_t(place)], place / columns, place % columns);
  for (int column = 0; column < columns; ++column)
    grid->setColumnStretch(column, 1);
  grid->setRowStretch(grid->rowCount(), 1);
}

void MainWindow::buildFileCommands() {
  SSTab1 = new QTabWidget;
  for (const Group group : {Data, Exchange, Miscellanea}) {
    auto* page = new QWidget;
    buildCommands(group, *page, 3);
    SSTab1->addTab(page, QString());
  }
}

void MainWindow::buildRegisterCommands() {
  const Texts& texts = session_.texts;
  auto* databases = new QGroupBox(texts[databasesTitle]);
  auto* settings = new QGroupBox(texts[settingsTitle]);
  auto* transfers = new QGroupBox(texts[transfersTitle]);
  buildCommands(Databases, *databases, 4);
  buildCommands(Settings, *settings, session_.has(common::ParameterTables) ? 2 : 1);
  buildCommands(Transfers, *transfers, 1);

  Label7 = quietLabel();
  Label8 = largeLabel();
  Label9 = quietLabel();
  Label10 = largeLabel();
  platform::setTextColour(*Label10, QColor(0xb4, 0x53, 0x09));
  auto* facts = new QHBoxLayout;
  facts->addWidget(Label7);
  facts->addWidget(Label8);
  facts->addWidget(Label9);
  facts->addStretch();
  facts->addWidget(Label10);

  Frame12 = new QWidget;
  auto* rows = new QGridLayout(Frame12);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->addLayout(facts, 0, 0, 1, 2);
  rows->addWidget(databases, 1, 0, 1, 2);
  rows->addWidget(settings, 2, 0);
  rows->addWidget(transfers, 2, 1);
  rows->setColumnStretch(0, 1);
  rows->setColumnStretch(1, 1);
}

QWidget* MainWindow::buildInformation() {
  Frame1 = new QGroupBox;
  List1 = new InformationList;
  List1->setFrameShape(QFrame::NoFrame);
  List1->setMinimumHeight(84);
  List1->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
  auto* rows = new QVBoxLayout(Frame1);
  rows->setContentsMargins(4, 4, 4, 4);
  rows->addWidget(List1);
  return Frame1;
}

void MainWindow::speak() {
  const Texts& texts = session_.texts;
  const auto trimmed = [&texts](Text entry) { return texts.trimmed(entry); };
  const QString model = session_.model != nullptr ? session_.model->title() : session_.modelName;

  const struct {
    QObject* control;
    const char* property;
    QString text;
  } captions[] = {
      {this, "windowTitle", texts[Text{62}] + model},
      {M51, "text", texts[Text{77}]},
      {M52, "text", texts[Text{83}]},
      {M6, "text", texts[Text{15}]},
      {Frame1, "title", trimmed(Text{86})},
      {linkCaption_, "text", texts[Text{63}]},
      {Text6, "text", trimmed(Text{81})},
      {Label7, "text", texts[Text{91}]},
      {Label8, "text", model},
      {Label10, "text", texts[Text{66}]},
      {List1, "toolTip", texts[Text{126}]},
      {Command10, "text", trimmed(Text{127})},
      {Command10, "toolTip", texts[Text{129}]},
      {Command11, "text", trimmed(Text{128})},
      {Command11, "toolTip", texts[Text{130}]},
  };
  for (const auto& [control, property, text] : captions)
    control->setProperty(property, text);

  SSTab1->setTabText(Data, texts[dataPage]);
  SSTab1->setTabText(Exchange, "Import / Export");
  SSTab1->setTabText(Miscellanea, texts[miscellaneaPage]);
  for (const Group page : {Data, Exchange, Miscellanea})
    SSTab1->setTabToolTip(page, "   " + texts[archiveOnPc] + "   ");
  for (const Command& command : mainCommands()) {
    button(command)->setText(command.text(texts));
    button(command)->setToolTip(texts[command.toolTip]);
  }
}

QPushButton*& MainWindow::button(const Command& command) {
  const auto index = std::size_t(command.index);
  return command.worksOnFiles() ? Command4[index] : Command5[index];
}

// The touch models have their keys edited in a window of their own.
Editor MainWindow::forModel(Editor editor) const {
  return editor == Editor::Keyboard && session_.has(common::TouchKeyTable) ? Editor::TouchKeyboard : editor;
}

bool MainWindow::isOffered(const Command& command) const {
  return session_.isAmong(command.onlyFor) && (command.notFor == 0 || !session_.isAmong(command.notFor));
}

bool MainWindow::isReady(const Command& command) const {
  using enum Command::Needs;
  const bool open = !configuration_.isEmpty();
  switch (command.needs) {
    case NoneOpen:
      return !open;
    case OneToChoose:
      return !open && !Frame3->isEmpty();
    case OpenOne:
      return open;
    case OpenInArchive:
      return open && !session_.onPenDrive();
    case KeyTable:
      return open && !lacksKeyTable();
    case NoKeyTable:
      return open && lacksKeyTable();
    case Register:
      return session_.link().isOpen();  // a line that dropped is found again
    case WritableRegister:
      return session_.link().isOpen() && !session_.viewOnly;
  }
  return false;
}

// The open configuration of a touch model then has its indirect-access keys edited in a grid instead.
bool MainWindow::lacksKeyTable() const {
  const QString& folder = session_.configurationFolder;
  return session_.has(common::Touch) && !session_.onPenDrive() &&
         !(platform::fileExists(datafiles::indirectAccess.pathIn(folder)) &&
           platform::fileExists(datafiles::keyboard.pathIn(folder)));
}

void MainWindow::refresh() {
  const Texts& texts = session_.texts;
  const Link& link = session_.link();
  const bool onRegister = session_.onRegister();
  const bool choosing = session_.archiveAction != ArchiveAction::None;
  const bool open = !configuration_.isEmpty();

  M6->setEnabled(!onRegister && !(open && session_.onPenDrive()));
  const QString configuration = session_.onPenDrive() ? penDriveTitle : onRegister && !open ? loaded_ : configuration_;
  Text4->setText(texts.trimmed(configurationIs) + ' ' + (configuration.isEmpty() ? "?????" : configuration));
  Shape4->setVisible(open);
  Text5->setText(texts.trimmed(onRegister ? worksOnRegister : session_.onPenDrive() ? worksOnPenDrive : worksOnFiles));

  Picture2->setColour(link.isUp() ? platform::colours::lightGreen : platform::colours::lightRed);
  Label2->setText(texts[link.isUp() ? linkOn : linkOff]);
  platform::setTextColour(*Label2, link.isUp() ? linkUpColour : linkDownColour);
  Picture2->setToolTip(link.registerLabel());
  Text1->setVisible(link.isOpen());
  Text1->setText(link.registerLabel().trimmed() + " - " + link.transport() + "  -  " + session_.port.settings);
  Command10->setEnabled(!onRegister && !open && !choosing && !choosingPenDrive_);
  Command11->setEnabled(onRegister && !choosing);

  const RegisterFacts& facts = session_.facts;
  Label9->setText("ELA FISC = " + facts.fiscalRelease + " ELA GEST = " + facts.managementRelease + "   " +
                  facts.release);
  Label10->setVisible(session_.viewOnly);
  for (const Command& command : mainCommands())
    button(command)->setEnabled(isOffered(command) && isReady(command));

  if (choosingPenDrive_)
    showPage(Frame6);
  else if (choosing)
    showPage(Frame3);
  else
    showPage(onRegister ? Frame12 : SSTab1);
}

void MainWindow::showPage(QWidget* page) {
  const bool turned = page != pages_->currentWidget();
  pages_->setCurrentWidget(page);
  if (turned && (page == SSTab1 || page == Frame12))
    focusWork();
}

// The command that the user came from, else the first that can be pressed, else the change of mode.
void MainWindow::focusWork() {
  const auto usable = [this](const QPushButton* each) { return each->isEnabled() && each->isVisibleTo(this); };
  if (lastCommand_ != nullptr && usable(lastCommand_))
    return lastCommand_->setFocus();
  for (const Command& command : mainCommands())
    if (usable(button(command)) && command.does != Command::Does(Command::Own::CloseConfiguration))
      return button(command)->setFocus();
  for (QPushButton* modeButton : {Command10, Command11})
    if (usable(modeButton))
      modeButton->setFocus();
}

void MainWindow::load() {
  focusWork();
}

void MainWindow::setConfiguration(const QString& name) {
  configuration_ = name;
  refresh();
  focusWork();
}

void MainWindow::setLoaded(const QString& name) {
  loaded_ = name;
  refresh();
}

// Nobody shall read another register's data, or type into a window that cannot send.
bool MainWindow::findRegister() {
  return configurator::findRegister<Patience>(session_, *this);
}

void MainWindow::run(const Command& command) {
  lastCommand_ = button(command);
  if (!command.worksOnFiles() && !findRegister())
    return;
  if (const auto* editor = std::get_if<Editor>(&command.does))
    open(forModel(*editor));
  else if (const auto* action = std::get_if<ArchiveAction>(&command.does))
    Frame3->choose(*action);
  else if (const auto* request = std::get_if<void (ConfigurationPanel::*)()>(&command.does))
    (Frame3->**request)();
  else if (std::get<Command::Own>(command.does) == Command::Own::ChoosePenDrive)
    openPenDrivePanel();
  else
    closeConfiguration();
  refresh();
}

void MainWindow::open(Editor editor) {
  const EditorOpening& opening = openingOf(editor);
  trapped(session_, {.name = opening.name, .module = "Main"}, [&] {
    const Refusal refusal = opening.prepare != nullptr ? opening.prepare(session_) : Refusal{};
    if (!refusal.text.isEmpty()) {
      platform::boxes::show(refusal.text, refusal.icon);
      return;
    }
    const Patience patience(*this);
    setEnabled(false);
    Window* window = nullptr;
    try {
      window = windows_.editors.at(editor)(session_, this);
      connect(window, &Window::closed, this, [this, window] {
        window->deleteLater();
        editorClosed();
      });
      if (opening.place == EditorOpening::Place::Beside)
        window->placeBy(*this, 40, 100);
      window->show();
    } catch (...) {
      delete window;
      editorClosed();
      throw;
    }
  });
}

void MainWindow::editorClosed() {
  setEnabled(true);
  activateWindow();
  Frame3->refresh();  // an import or a transfer may have changed it
  if (!Frame3->isEmpty())
    qDeleteAll(List1->findItems(wayToTheFirst(session_.texts), Qt::MatchExactly));
  refresh();
  focusWork();  // a disabled window has lost it
}

void MainWindow::Command10_Click() {
  loaded_.clear();
  const auto viewOnly = [](const QString& question) {
    platform::forgetInput();
    return platform::boxes::show(question, Icon::Information, Buttons::YesNo) == Reply::Yes;
  };
  Link::Opening opening;
  {
    const Patience patience(*this);
    opening = session_.link().open(viewOnly);
    platform::forgetInput();
  }
  if (!opening.refusal.text.isEmpty())
    platform::boxes::show(opening.refusal.text, opening.refusal.icon);
}

bool MainWindow::COMMAND1_CLICK() {
  using enum Link::WorkEnd;
  const Link::WorkEnd end = finishRegisterWork();
  bool left = false;
  {
    const Patience patience(*this);
    left = session_.link().close();
    platform::forgetInput();
  }
  if (end == Due)
    platform::boxes::exclamation(session_.texts.lines({endNotTold, connectAgain}));
  else if (end == NotConfirmed)
    platform::boxes::exclamation(session_.texts.lines({endNotConfirmed, checkOnRegister}));
  else if (end == Confirmed && session_.has(common::Touch))
    platform::boxes::information(session_.texts.lines({registerUpdates, waitForRegister}), "Warning");
  else if (!left)
    platform::boxes::exclamation(session_.texts[endNotConfirmed]);
  return end != Due;
}

Link::WorkEnd MainWindow::finishRegisterWork() {
  using enum Link::WorkEnd;
  const Trap trap{.name = "CHIUDILAVOROECR", .module = "Main"};
  return trapped(session_, trap, NotConfirmed, [this] {
    const platform::BusyScope busy(*this, true);
    const Patience patience(*this);  // a line that dropped takes its time to open
    try {
      if (!session_.link().wantsClosingStep())
        return NotNeeded;
    } catch (const Silence&) {
      return Due;
    }
    const BusyNotice notice(session_, *this, savingData, BusyNotice::Life::Moving);
    return session_.link().finishWork();
  });
}

void MainWindow::openPenDrivePanel() {
  choosingPenDrive_ = true;
  session_.workplace = Workplace::PenDrive;
  const Patience patience(*this);
  Frame6->search();
}

void MainWindow::Command7_Click() {
  const Texts& texts = session_.texts;
  const QString folder = Frame6->folder();
  if (folder.isEmpty())
    return platform::boxes::information(texts[chooseDrive]);
  const QString question = texts.lines({dataWillBeCopied, toWorkArea}) + "\n\n" + texts[goOn];
  if (platform::boxes::show(question, Icon::Exclamation, Buttons::YesNo, "  PenDrive USB") != Reply::Yes)
    return;
  int error = 0;
  {
    const Patience patience(*this);
    error = readPenDrive(session_, folder);
    platform::forgetInput();
  }
  if (error != 0)
    return tellPenDriveError(session_, error, Direction::ToWorkFolder);
  choosingPenDrive_ = false;
  setConfiguration(folder);
}

void MainWindow::Command8_Click() {
  choosingPenDrive_ = false;
  session_.workplace = Workplace::Configuration;
  refresh();
}

// False when the user's changes are not on the pen drive yet; the configuration then stays open for another try.
bool MainWindow::closeConfiguration() {
  if (session_.onPenDrive()) {
    if ((session_.filesChanged || session_.keysChanged) && !writeBack())
      return false;
    session_.workplace = Workplace::Configuration;
    session_.filesChanged = session_.keysChanged = false;
  }
  List1->clear();
  setConfiguration({});
  return true;
}

// True also when the user gives the changes up.
bool MainWindow::writeBack() {
  const Texts& texts = session_.texts;
  const QString question = texts.lines({dataWillBeWrittenBack, noLosesChanges, cancelGoesOn}) + "\n\n" + texts[goOn];
  const Reply reply = platform::boxes::show(question, Icon::Information, Buttons::YesNoCancel, "  PenDrive USB");
  if (reply != Reply::Yes)
    return reply == Reply::No;
  if (!platform::folderExists(session_.penDriveFolder)) {
    platform::boxes::critical(texts.lines({penDriveFolder, wasNotFound}) + "\n\n" + texts[operationCancelled]);
    return false;
  }
  static constexpr int notConverted = -2;
  const auto write = [this](Direction direction) {
    return trapped(session_, {.name = "COMMAND4_Click", .module = "Main", .where = " in modulo "}, -1, [&] {
      const platform::BusyScope busy(*this);
      const BusyNotice notice(session_, *this, savingData);
      return windows_.completePresets(session_) ? copyExchangeFiles(session_, direction) : notConverted;
    });
  };
  int error = write(Direction::ToPenDrive);
  platform::forgetInput();
  if (error == otherData) {
    const QString warning = texts.lines({holdsOther, yesReplacesIt, noWritesNothing});
    if (!platform::boxes::givesUp(warning, Icon::Exclamation, "  PenDrive USB"))
      return false;
    error = write(Direction::ToAnyPenDrive);
    platform::forgetInput();
  }
  if (error > 0)
    tellPenDriveError(session_, error, Direction::ToPenDrive);
  else if (error == notConverted)
    platform::boxes::critical(texts[presetsNotWritten], " PenDrive");
  else if (error == 0)
    platform::boxes::information(texts[dataSaved], " PenDrive");
  return error == 0;
}

// Leaving the program is also leaving the register or the pen drive.
void MainWindow::exitCommand() {
  if (session_.onRegister() && !COMMAND1_CLICK())
    return;  // only this run of the program knows what the register is still to be told
  if (!session_.onPenDrive() || closeConfiguration())
    M6_Click();
}

void MainWindow::M6_Click() {
  saveConfigIni(session_);
  platform::endProgram();
}

// Two switches for those who know them; nothing shows them.
bool MainWindow::keyPreview(QKeyEvent* event) {
  if (event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier)) {
    if (event->key() == Qt::Key_Z)
      session_.ignoresReports = !session_.ignoresReports;
    else if (event->key() == Qt::Key_L)
      session_.tracesLan = !session_.tracesLan;
  }
  return false;
}

}  // namespace configurator
