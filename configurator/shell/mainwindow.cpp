#include "configurator/shell/mainwindow.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QMenuBar>

#include "companion/elidedlabel.h"
#include "configurator/core/asking.h"
#include "configurator/core/commandwords.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/datawords.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/shell/aboutwindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/checksameregister.h"
#include "configurator/shell/commandbutton.h"
#include "configurator/shell/linkmark.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/startup.h"
#include "configurator/shell/waitscope.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto windowFor = Text{62};
constexpr auto aboutEntry = Text{77};
constexpr auto helpEntry = Text{83};
constexpr auto registerConnection = Text{63};
constexpr auto workOnRegisterCaption = Text{127};
constexpr auto connectsThePc = Text{129};
constexpr auto workOnFilesCaption = Text{128};
constexpr auto disconnectsThePc = Text{130};
constexpr auto viewOnlyNotice = Text{66};
constexpr auto informationTitle = Text{86};
constexpr auto doubleClickClears = Text{126};
constexpr auto dataPage = Text{1160};
constexpr auto databasesTitle = Text{122};
constexpr auto settingsTitle = Text{1202};
constexpr auto configurationIs = Text{87};
constexpr auto filesWorkplace = Text{88};
constexpr auto registerWorkplace = Text{622};
constexpr auto penDriveWorkplace = Text{1152};
constexpr auto linkOff = Text{80};
constexpr auto endNotReported = Text{1227};
constexpr auto connectAgain = Text{1228};
constexpr auto endNotConfirmed = Text{1208};
constexpr auto checkOnRegister = Text{1209};
constexpr auto registerUpdates = Text{623};
constexpr auto waitForRegister = Text{624};
constexpr auto archiveIsEmpty = Text{1580};
constexpr auto newConfiguration = Text{101};

constexpr QColor linkDownColour(0xb9, 0x1c, 0x1c);

using platform::boxes::Buttons;
using platform::boxes::Icon;
using platform::boxes::Reply;
using Group = MainCommand::Group;
using enum MainCommand::Group;

QLabel* quietLabel(const QString& text = {}) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::quiet);
  return label;
}

template <typename Label = QLabel>
Label* largeLabel(const QString& text = {}) {
  auto* label = new Label;
  label->setText(text);
  platform::makeHeading(*label, 12);
  return label;
}

// A double click anywhere in the list clears it, even below the last line.
class ListClearedByDoubleClick : public platform::LogList {
 protected:
  void mouseDoubleClickEvent(QMouseEvent*) override { clear(); }
};

QString modelTitle(const Session& session) {
  return session.model != nullptr ? session.model->title() : session.modelName;
}

}  // namespace

MainWindow::MainWindow(Session& session, WindowTable windows)
    : Window(Border::Sizable), session_(session), windows_(std::move(windows)) {
  buildMenus();
  buildFilePages();
  buildRegisterPage();
  penDrives = new PenDrivePanel(session_, *this, windows_.convertBackToPresetFiles);

  pages_ = new QStackedWidget;
  for (QWidget* page : std::initializer_list<QWidget*>{filePages, registerPage, penDrives})
    pages_->addWidget(page);
  auto* content = new QWidget;
  auto* rows = new QVBoxLayout(content);
  rows->addWidget(buildTopBar());
  rows->addWidget(pages_);
  rows->addWidget(buildMessageList(), 1);
  setCentralWidget(content);
  archive = windows_.makeArchive(session_, *this);
  pages_->addWidget(archive);

  connect(&session_.log, &Log::addToListRequested, this, [this](const QString& line) {
    if (line.isEmpty())  // the line went to Trace.txt alone; the list only scrolls to its end
      report->selectLast();
    else
      report->add(line);
  });
  connect(&session_.log, &Log::clearListRequested, report, &QListWidget::clear);
  connect(&session_.link(), &Link::stateChanged, this, &MainWindow::refresh);
  connect(&session_.link(), &Link::keyTurned, this, [this](int position) {
    linkLamp->setColour(position == Link::KeyOn ? platform::colours::lightGreen : platform::colours::lightRed);
  });

  report->add(session_.modelName);
  refresh();
  setWindowTitle(session_.texts[windowFor] + modelTitle(session_));
  setWindowIcon(platform::icon("register"));
  setContentSizeTwips(14700, 9300);
  centreOnScreen();
}

void MainWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* menu = menuBar()->addMenu("?");
  about = menu->addAction(platform::icon("about"), texts[aboutEntry], this,
                          [this] { AboutWindow(session_, this).showModal(); });
  menu->addSeparator();
  help = menu->addAction(platform::icon("help"), texts[helpEntry], this, [this] {
    if (!openHelp(session_.language))
      platform::boxes::information(session_.texts[words::noHelp]);
  });
  exit = menuBar()->addAction(texts[words::exit], this, &MainWindow::endProgram);
  waitNotice = largeLabel(texts.trimmed(words::pleaseWait));
  waitNotice->setContentsMargins(0, 0, 12, 0);
  waitNotice->hide();
  menuBar()->setCornerWidget(waitNotice);
}

// The top of the window, which always shows the open configuration and the link.
QWidget* MainWindow::buildTopBar() {
  configuration = largeLabel<companion::ElidedLabel>();
  configuration->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Preferred);  // the lamp stands right behind the name
  configurationLamp = new platform::Lamp;
  configurationLamp->setColour(platform::colours::lightGreen);
  workplace = quietLabel();

  auto* line = new QFrame;
  line->setFixedWidth(1);
  platform::setBackground(*line, palette().color(QPalette::Mid));
  line->setAutoFillBackground(true);

  auto* nameAndLamp = new QHBoxLayout;
  nameAndLamp->addWidget(configuration);
  nameAndLamp->addWidget(configurationLamp);
  nameAndLamp->addStretch();
  auto* work = new QVBoxLayout;
  work->setSpacing(4);
  work->addLayout(nameAndLamp);
  work->addWidget(workplace);

  auto* frame = new QGroupBox;
  auto* columns = new QHBoxLayout(frame);
  columns->setSpacing(16);
  columns->addLayout(work, 1);
  columns->addWidget(line);
  columns->addWidget(buildLink(), 1);
  return frame;
}

QWidget* MainWindow::buildLink() {
  const Texts& texts = session_.texts;
  linkLamp = new platform::Lamp;
  linkState = largeLabel();
  linkedRegister = quietLabel();
  workOnRegister = new QPushButton(texts.trimmed(workOnRegisterCaption));
  workOnRegister->setToolTip(texts[connectsThePc]);
  workOnFiles = new QPushButton(texts.trimmed(workOnFilesCaption));
  workOnFiles->setToolTip(texts[disconnectsThePc]);
  connect(workOnRegister, &QPushButton::clicked, this, &MainWindow::linkRegister);
  connect(workOnFiles, &QPushButton::clicked, this, &MainWindow::unlinkRegister);

  auto* state = new QHBoxLayout;
  state->setSpacing(6);
  state->addWidget(linkLamp);
  state->addWidget(largeLabel(texts[registerConnection]));
  state->addWidget(linkState, 1);
  auto* link = new QVBoxLayout;
  link->setSpacing(4);
  link->addStretch();
  link->addLayout(state);
  link->addWidget(linkedRegister);
  link->addStretch();

  auto* frame = new QWidget;
  auto* columns = new QHBoxLayout(frame);
  columns->setContentsMargins(0, 0, 0, 0);
  columns->addLayout(link, 1);
  for (QPushButton* modeButton : {workOnRegister, workOnFiles}) {
    modeButton->setDefault(true);
    columns->addWidget(modeButton);
  }
  return frame;
}

// Arranges a group's buttons in even columns, without gaps for commands that the model lacks.
void MainWindow::buildCommands(Group group, QWidget& frame, int columns) {
  const Texts& texts = session_.texts;
  const int height = group < Databases ? 96 : 46;  // the pages for the work on files have room
  std::vector<QPushButton*> shown;
  for (const Command& command : mainCommands()) {
    if (command.group != group)
      continue;
    auto* const added = new CommandButton(command.icon, height, &frame);
    added->setText(command.text(texts));
    added->setToolTip(texts[command.toolTip]);
    added->setVisible(isForThisModel(command));
    connect(added, &QPushButton::clicked, this, [this, &command] { run(command); });
    button(command) = added;
    if (isForThisModel(command))
      shown.push_back(added);
  }
  auto* grid = new QGridLayout(&frame);
  for (int place = 0; place < int(shown.size()); ++place)
    grid->addWidget(shown[std::size_t(place)], place / columns, place % columns);
  for (int column = 0; column < columns; ++column)
    grid->setColumnStretch(column, 1);
  grid->setRowStretch(grid->rowCount(), 1);
}

void MainWindow::buildFilePages() {
  const Texts& texts = session_.texts;
  filePages = new QTabWidget;
  for (const auto& [group, title] : {std::pair(Data, texts[dataPage]),
                                     {Exchange, "Import / Export"},
                                     {Miscellaneous, texts[words::miscellaneous]}}) {
    auto* page = new QWidget;
    buildCommands(group, *page, 3);
    filePages->setTabToolTip(filePages->addTab(page, title), "   " + texts[words::archiveOnPc] + "   ");
  }
}

void MainWindow::buildRegisterPage() {
  const Texts& texts = session_.texts;
  auto* databases = new QGroupBox(texts[databasesTitle]);
  auto* settings = new QGroupBox(texts[settingsTitle]);
  auto* transfers = new QGroupBox(texts[words::transfer]);
  buildCommands(Databases, *databases, 4);
  buildCommands(Settings, *settings, session_.has(common::ParameterTables) ? 2 : 1);
  buildCommands(Transfers, *transfers, 1);

  model = largeLabel(modelTitle(session_));
  firmware = quietLabel();
  viewOnly = largeLabel(texts[viewOnlyNotice]);
  platform::setTextColour(*viewOnly, QColor(0xb4, 0x53, 0x09));
  auto* facts = new QHBoxLayout;
  facts->addWidget(quietLabel(texts[words::connectedRegister]));
  facts->addWidget(model);
  facts->addWidget(firmware);
  facts->addStretch();
  facts->addWidget(viewOnly);

  registerPage = new QWidget;
  auto* rows = new QGridLayout(registerPage);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->addLayout(facts, 0, 0, 1, 2);
  rows->addWidget(databases, 1, 0, 1, 2);
  rows->addWidget(settings, 2, 0);
  rows->addWidget(transfers, 2, 1);
  rows->setColumnStretch(0, 1);
  rows->setColumnStretch(1, 1);
}

QWidget* MainWindow::buildMessageList() {
  const Texts& texts = session_.texts;
  report = new ListClearedByDoubleClick;
  report->setToolTip(texts[doubleClickClears]);
  report->setFrameShape(QFrame::NoFrame);
  report->setMinimumHeight(84);
  report->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
  auto* frame = new QGroupBox(texts.trimmed(informationTitle));
  auto* rows = new QVBoxLayout(frame);
  rows->setContentsMargins(4, 4, 4, 4);
  rows->addWidget(report);
  return frame;
}

QPushButton*& MainWindow::button(const Command& command) {
  const auto index = std::size_t(command.index);
  return command.worksOnFiles() ? fileCommands[index] : registerCommands[index];
}

Editor MainWindow::editorForModel(Editor editor) const {
  return editor == Editor::Keyboard && session_.has(common::TouchKeyTable) ? Editor::TouchKeyboard : editor;
}

bool MainWindow::isForThisModel(const Command& command) const {
  return session_.matchesAnyTrait(command.onlyFor) &&
         (command.notFor == 0 || !session_.matchesAnyTrait(command.notFor));
}

bool MainWindow::isUsableNow(const Command& command) const {
  using enum Command::Needs;
  if (std::holds_alternative<ArchiveAction>(command.does) && archive->hasNoneForThisModel())
    return false;
  const bool open = !openConfiguration_.isEmpty();
  switch (command.needs) {
    case NoneOpen:
      return !open;
    case OpenOne:
      return open;
    case OpenInArchive:
      return open && !session_.onPenDrive();
    case KeyTable:
      return open && !lacksTouchKeyboardFiles();
    case NoKeyTable:
      return open && lacksTouchKeyboardFiles();
    case Register:
      return session_.link().hasAcceptedRegister();  // the command opens a dropped line again
    case WritableRegister:
      return session_.link().hasAcceptedRegister() && !session_.viewOnly;
  }
  return false;
}

// Whether the open configuration is for a touch model but lacks the files for its keyboard editor. Of its keys, the
// user can then edit only those for indirect access, in a window of their own.
bool MainWindow::lacksTouchKeyboardFiles() const {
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
  const bool open = !openConfiguration_.isEmpty();

  exit->setEnabled(!onRegister && !(open && session_.onPenDrive()));
  const QString name = session_.onPenDrive() ? penDriveTitle
                       : onRegister && !open ? configurationToUpload_
                                             : openConfiguration_;
  configuration->setText(texts.trimmed(configurationIs) + ' ' + (name.isEmpty() ? "?????" : name));
  configurationLamp->setVisible(open);
  workplace->setText(texts.trimmed(onRegister              ? registerWorkplace
                                   : session_.onPenDrive() ? penDriveWorkplace
                                                           : filesWorkplace));

  linkLamp->setColour(link.isLineOpen() ? platform::colours::lightGreen : platform::colours::lightRed);
  linkState->setText(texts[link.isLineOpen() ? words::linkIsOn : linkOff]);
  platform::setTextColour(*linkState, link.isLineOpen() ? linkUpColour : linkDownColour);
  linkLamp->setToolTip(link.linkedModelLabel());
  linkedRegister->setVisible(link.hasAcceptedRegister());
  linkedRegister->setText(link.linkedModelLabel().trimmed() + " - " + link.transport() + "  -  " +
                          session_.port.settings);
  workOnRegister->setEnabled(!onRegister && !open && !choosing && !penDrives->isChoosing());
  workOnFiles->setEnabled(onRegister && !choosing);

  const RegisterFacts& facts = session_.facts;
  firmware->setText("ELA FISC = " + facts.fiscalRelease + " ELA GEST = " + facts.managementRelease + "   " +
                    facts.release);
  viewOnly->setVisible(session_.viewOnly);
  for (const Command& command : mainCommands())
    button(command)->setEnabled(isForThisModel(command) && isUsableNow(command));
  showHintOnEmptyArchive(!open && !onRegister && archive->hasNoneForThisModel());

  if (penDrives->isChoosing())
    showPage(penDrives);
  else if (choosing)
    showPage(archive);
  else
    showPage(onRegister ? registerPage : filePages);
}

// Shows or removes the hint for an empty archive. It tells on which page the user finds the command that creates a
// configuration.
void MainWindow::showHintOnEmptyArchive(bool isWanted) {
  const Texts& texts = session_.texts;
  const QString hint =
      texts[archiveIsEmpty] + texts.trimmed(words::miscellaneous) + " > " + texts.trimmed(newConfiguration);
  qDeleteAll(report->findItems(hint, Qt::MatchExactly));
  if (isWanted)
    report->add(hint);
}

void MainWindow::showPage(QWidget* page) {
  const bool turned = page != pages_->currentWidget();
  pages_->setCurrentWidget(page);
  if (turned && (page == filePages || page == registerPage))
    focusLastCommand();
}

// Focuses the button that the user pressed last, else the first enabled one that does not close the configuration,
// else the button that changes between files and register.
void MainWindow::focusLastCommand() {
  const auto usable = [this](const QPushButton* each) { return each->isEnabled() && each->isVisibleTo(this); };
  if (lastCommand_ != nullptr && usable(lastCommand_))
    return lastCommand_->setFocus();
  for (const Command& command : mainCommands())
    if (usable(button(command)) && command.does != Command::Does(Command::Own::CloseConfiguration))
      return button(command)->setFocus();
  for (QPushButton* modeButton : {workOnRegister, workOnFiles})
    if (usable(modeButton))
      modeButton->setFocus();
}

void MainWindow::prepareToShow() {
  focusLastCommand();
}

void MainWindow::setOpenConfiguration(const QString& nameOrEmpty) {
  openConfiguration_ = nameOrEmpty;
  refresh();
  focusLastCommand();
}

void MainWindow::setConfigurationToUpload(const QString& name) {
  configurationToUpload_ = name;
  refresh();
}

// Called before each command on the register. Returns false, after telling the user why, if the register does not
// answer or another one is connected.
bool MainWindow::checkSameRegister() {
  return configurator::checkSameRegister<WaitScope>(session_, *this);
}

void MainWindow::run(const Command& command) {
  lastCommand_ = button(command);
  if (!command.worksOnFiles() && !checkSameRegister())
    return;
  if (const auto* editor = std::get_if<Editor>(&command.does))
    open(editorForModel(*editor));
  else if (const auto* action = std::get_if<ArchiveAction>(&command.does))
    archive->offerConfigurationsFor(*action);
  else if (const auto* request = std::get_if<void (AbstractArchivePanel::*)()>(&command.does))
    (archive->**request)();
  else if (std::get<Command::Own>(command.does) == Command::Own::ChoosePenDrive)
    penDrives->beginChoosing();
  else
    closeConfiguration();
  refresh();
}

void MainWindow::open(Editor editor) {
  const EditorOpening& opening = openingOf(editor);
  attempt(session_, {.name = opening.name, .module = "Main"}, [&] {
    const Refusal refusal = opening.prepare != nullptr ? opening.prepare(session_) : Refusal{};
    if (!refusal.text.isEmpty()) {
      platform::boxes::show(refusal.text, refusal.icon);
      return;
    }
    const WaitScope wait(*this);
    setEnabled(false);
    Window* window = nullptr;
    try {
      window = windows_.editors.at(editor)(session_, this);
      connect(window, &Window::closed, this, [this, window] {
        window->deleteLater();
        refreshAfterEditorClosed();
      });
      if (opening.place == EditorOpening::Place::Beside)
        window->placeFromTopLeftOf(*this, 40, 100);
      window->show();
    } catch (...) {
      delete window;
      refreshAfterEditorClosed();
      throw;
    }
  });
}

void MainWindow::refreshAfterEditorClosed() {
  setEnabled(true);
  activateWindow();
  archive->refresh();  // an import or a transfer may have changed the archive
  refresh();
  focusLastCommand();  // the window lost the focus while it was disabled
}

void MainWindow::linkRegister() {
  configurationToUpload_.clear();
  const auto confirmViewing = [](const QString& question) {
    platform::discardPendingInput();
    return platform::boxes::show(question, Icon::Information, Buttons::YesNo) == Reply::Yes;
  };
  Link::Opening opening;
  {
    const WaitScope wait(*this);
    opening = session_.link().open(confirmViewing);
    platform::discardPendingInput();
  }
  if (!opening.refusal.text.isEmpty())
    platform::boxes::show(opening.refusal.text, opening.refusal.icon);
}

bool MainWindow::unlinkRegister() {
  using enum Link::WorkEnd;
  const Link::WorkEnd end = sendEndOfWork();
  bool isClosed = false;
  {
    const WaitScope wait(*this);
    isClosed = session_.link().close();
    platform::discardPendingInput();
  }
  if (end == Due)
    platform::boxes::exclamation(session_.texts.lines({endNotReported, connectAgain}));
  else if (end == NotConfirmed)
    platform::boxes::exclamation(session_.texts.lines({endNotConfirmed, checkOnRegister}));
  else if (end == Confirmed && session_.has(common::Touch))
    platform::boxes::information(session_.texts.lines({registerUpdates, waitForRegister}), "Warning");
  else if (!isClosed)
    platform::boxes::exclamation(session_.texts[endNotConfirmed]);
  return end != Due;
}

Link::WorkEnd MainWindow::sendEndOfWork() {
  using enum Link::WorkEnd;
  const ErrorContext context{.name = "CHIUDILAVOROECR", .module = "Main"};
  return attempt(session_, context, NotConfirmed, [this] {
    const WaitScope wait(*this);  // opening a dropped line again takes time
    try {
      if (!session_.link().needsEndOfWork())
        return NotNeeded;
    } catch (const Silence&) {
      return Due;
    }
    const BusyNotice notice(session_, *this, words::saveData, BusyNotice::SignOfLife::Moving);
    return session_.link().sendEndOfWork();
  });
}

// Returns false if a pen drive stays open because its changes have not been written back.
bool MainWindow::closeConfiguration() {
  if (session_.onPenDrive() && !penDrives->closeDrive())
    return false;
  report->clear();
  setOpenConfiguration({});
  return true;
}

// Leaving the program also ends the work on the register or the pen drive. If the register could not be told that the
// work is over, the program stays open, because a restarted program would not try again.
void MainWindow::handleCloseRequest() {
  if (session_.onRegister() && !unlinkRegister())
    return;
  if (!session_.onPenDrive() || closeConfiguration())
    endProgram();
}

void MainWindow::endProgram() {
  updateConfigIni(session_);
  platform::endProgramAtOnce();
}

// Key combinations for two switches that no button or menu shows.
bool MainWindow::handleKeyBeforeControls(QKeyEvent* event) {
  if (event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier)) {
    if (event->key() == Qt::Key_Z)
      session_.ignoresPendingZReports = !session_.ignoresPendingZReports;
    else if (event->key() == Qt::Key_L)
      session_.tracesLan = !session_.tracesLan;
  }
  return false;
}

}  // namespace configurator
