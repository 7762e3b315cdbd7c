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
#include "configurator/shell/linkindicator.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/startup.h"
#include "configurator/shell/waitscope.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto titlePrefix = Text{62};
constexpr auto aboutEntry = Text{77};
constexpr auto helpEntry = Text{83};
constexpr auto registerConnection = Text{63};
constexpr auto linkCaption = Text{127};
constexpr auto linkToolTip = Text{129};
constexpr auto unlinkCaption = Text{128};
constexpr auto unlinkToolTip = Text{130};
constexpr auto viewOnlyNotice = Text{66};
constexpr auto informationTitle = Text{86};
constexpr auto clearToolTip = Text{126};
constexpr auto dataTitle = Text{1160};
constexpr auto databasesTitle = Text{122};
constexpr auto settingsTitle = Text{1202};
constexpr auto configurationCaption = Text{87};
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
constexpr auto closeConfigurationFirst = Text{2221};

constexpr QColor linkDownColour(0xb9, 0x1c, 0x1c);

using platform::boxes::Buttons;
using platform::boxes::Icon;
using platform::boxes::Reply;
using Group = MainCommand::Group;
using enum MainCommand::Group;

QLabel* secondaryLabel(const QString& text = {}) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, platform::colours::secondaryText);
  return label;
}

template <typename Label = QLabel>
Label* largeLabel(const QString& text = {}) {
  auto* label = new Label;
  label->setText(text);
  platform::setBoldFont(*label, 12);
  return label;
}

// A double click anywhere in the list clears it, even below the last line.
class MessageList : public platform::LogList {
 protected:
  void mouseDoubleClickEvent(QMouseEvent*) override { clear(); }
};

QString modelTitle(const Session& session) {
  return session.model != nullptr ? session.model->title() : session.modelName;
}

}  // namespace

MainWindow::MainWindow(Session& session, WindowTable windows)
    : Window(Border::Sizable), session_(session), windowTable_(std::move(windows)) {
  buildMenus();
  buildFilePages();
  buildRegisterPage();
  penDrivePanel = new PenDrivePanel(session_, *this, windowTable_.updatePresetFiles);

  pages_ = new QStackedWidget;
  for (QWidget* page : std::initializer_list<QWidget*>{filePages, registerPage, penDrivePanel})
    pages_->addWidget(page);
  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->addWidget(buildTopBar());
  layout->addWidget(pages_);
  layout->addWidget(buildMessageList(), 1);
  setCentralWidget(content);
  archivePanel = windowTable_.makeArchivePanel(session_, *this);
  pages_->addWidget(archivePanel);

  connect(&session_.log, &Log::lineAdded, this, [this](const QString& line) {
    if (line.isEmpty())  // the line went to Trace.txt alone; the list only scrolls to its end
      messageList->selectLast();
    else
      messageList->add(line);
  });
  connect(&session_.log, &Log::clearListRequested, messageList, &QListWidget::clear);
  connect(&session_.link(), &Link::stateChanged, this, &MainWindow::refresh);
  connect(&session_.link(), &Link::keyTurned, this, [this](int position) {
    linkLamp->setColour(position == Link::KeyOn ? platform::colours::lightGreen : platform::colours::lightRed);
  });

  messageList->add(session_.modelName);
  refresh();
  setWindowTitle(session_.texts[titlePrefix] + modelTitle(session_));
  setWindowIcon(platform::icon("register"));
  setContentSizeTwips(14700, 9300);
  centreOnScreen();
}

void MainWindow::buildMenus() {
  const Texts& texts = session_.texts;
  QMenu* menu = menuBar()->addMenu("?");
  aboutAction = menu->addAction(platform::icon("about"), texts[aboutEntry], this,
                                [this] { AboutWindow(session_, this).showModal(); });
  menu->addSeparator();
  helpAction = menu->addAction(platform::icon("help"), texts[helpEntry], this, [this] {
    if (!openHelp(session_.language))
      platform::boxes::information(session_.texts[words::noHelp]);
  });
  exitAction = menuBar()->addAction(texts[words::exit], this, &MainWindow::endProgram);
  waitLabel = largeLabel(texts.trimmed(words::pleaseWait));
  waitLabel->setContentsMargins(0, 0, 12, 0);
  waitLabel->hide();
  menuBar()->setCornerWidget(waitLabel);
}

// The top of the window, which always shows the open configuration and the link.
QWidget* MainWindow::buildTopBar() {
  configurationLabel = largeLabel<companion::ElidedLabel>();
  configurationLabel->setSizePolicy(QSizePolicy::Maximum,
                                    QSizePolicy::Preferred);  // the lamp stands right behind the name
  configurationLamp = new platform::Lamp;
  configurationLamp->setColour(platform::colours::lightGreen);
  workplaceLabel = secondaryLabel();

  auto* separator = new QFrame;
  separator->setFixedWidth(1);
  platform::setBackground(*separator, palette().color(QPalette::Mid));
  separator->setAutoFillBackground(true);

  auto* nameRow = new QHBoxLayout;
  nameRow->addWidget(configurationLabel);
  nameRow->addWidget(configurationLamp);
  nameRow->addStretch();
  auto* configurationColumn = new QVBoxLayout;
  configurationColumn->setSpacing(4);
  configurationColumn->addLayout(nameRow);
  configurationColumn->addWidget(workplaceLabel);

  auto* frame = new QGroupBox;
  auto* layout = new QHBoxLayout(frame);
  layout->setSpacing(16);
  layout->addLayout(configurationColumn, 1);
  layout->addWidget(separator);
  layout->addWidget(buildLinkPanel(), 1);
  return frame;
}

QWidget* MainWindow::buildLinkPanel() {
  const Texts& texts = session_.texts;
  linkLamp = new platform::Lamp;
  linkStateLabel = largeLabel();
  registerLabel = secondaryLabel();
  linkButton = new QPushButton(texts.trimmed(linkCaption));
  unlinkButton = new QPushButton(texts.trimmed(unlinkCaption));
  unlinkButton->setToolTip(texts[unlinkToolTip]);
  connect(linkButton, &QPushButton::clicked, this, &MainWindow::linkRegister);
  connect(unlinkButton, &QPushButton::clicked, this, &MainWindow::unlinkRegister);

  auto* stateRow = new QHBoxLayout;
  stateRow->setSpacing(6);
  stateRow->addWidget(linkLamp);
  stateRow->addWidget(largeLabel(texts[registerConnection]));
  stateRow->addWidget(linkStateLabel, 1);
  auto* linkColumn = new QVBoxLayout;
  linkColumn->setSpacing(4);
  linkColumn->addStretch();
  linkColumn->addLayout(stateRow);
  linkColumn->addWidget(registerLabel);
  linkColumn->addStretch();

  auto* frame = new QWidget;
  auto* layout = new QHBoxLayout(frame);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addLayout(linkColumn, 1);
  for (QPushButton* connectionButton : {linkButton, unlinkButton}) {
    connectionButton->setDefault(true);
    layout->addWidget(connectionButton);
  }
  return frame;
}

// Arranges a group's buttons in even columns, without gaps for commands that the model lacks.
void MainWindow::buildButtons(Group group, QWidget& frame, int columnCount) {
  const Texts& texts = session_.texts;
  const int height = group < Databases ? 96 : 46;  // the pages for the work on files have room
  std::vector<QPushButton*> buttons;
  for (const Command& command : mainCommands()) {
    if (command.group != group)
      continue;
    auto* const commandButton = new CommandButton(command.icon, height, &frame);
    commandButton->setText(command.text(texts));
    commandButton->setVisible(isForThisModel(command));
    connect(commandButton, &QPushButton::clicked, this, [this, &command] { run(command); });
    button(command) = commandButton;
    if (isForThisModel(command))
      buttons.push_back(commandButton);
  }
  auto* grid = new QGridLayout(&frame);
  for (int index = 0; index < int(buttons.size()); ++index)
    grid->addWidget(buttons[std::size_t(index)], index / columnCount, index % columnCount);
  for (int column = 0; column < columnCount; ++column)
    grid->setColumnStretch(column, 1);
  grid->setRowStretch(grid->rowCount(), 1);
}

void MainWindow::buildFilePages() {
  const Texts& texts = session_.texts;
  filePages = new QTabWidget;
  for (const auto& [group, title] : {std::pair(Data, texts[dataTitle]),
                                     {Exchange, "Import / Export"},
                                     {Miscellaneous, texts[words::miscellaneous]}}) {
    auto* page = new QWidget;
    buildButtons(group, *page, 3);
    filePages->setTabToolTip(filePages->addTab(page, title), "   " + texts[words::archiveOnPc] + "   ");
  }
}

void MainWindow::buildRegisterPage() {
  const Texts& texts = session_.texts;
  auto* databaseGroup = new QGroupBox(texts[databasesTitle]);
  auto* settingsGroup = new QGroupBox(texts[settingsTitle]);
  auto* transferGroup = new QGroupBox(texts[words::transfer]);
  buildButtons(Databases, *databaseGroup, 4);
  buildButtons(Settings, *settingsGroup, session_.has(common::ParameterTables) ? 2 : 1);
  buildButtons(Transfers, *transferGroup, 1);

  modelLabel = largeLabel(modelTitle(session_));
  firmwareLabel = secondaryLabel();
  viewOnlyLabel = largeLabel(texts[viewOnlyNotice]);
  platform::setTextColour(*viewOnlyLabel, QColor(0xb4, 0x53, 0x09));
  auto* registerRow = new QHBoxLayout;
  registerRow->addWidget(secondaryLabel(texts[words::connectedRegister]));
  registerRow->addWidget(modelLabel);
  registerRow->addWidget(firmwareLabel);
  registerRow->addStretch();
  registerRow->addWidget(viewOnlyLabel);

  registerPage = new QWidget;
  auto* layout = new QGridLayout(registerPage);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addLayout(registerRow, 0, 0, 1, 2);
  layout->addWidget(databaseGroup, 1, 0, 1, 2);
  layout->addWidget(settingsGroup, 2, 0);
  layout->addWidget(transferGroup, 2, 1);
  layout->setColumnStretch(0, 1);
  layout->setColumnStretch(1, 1);
}

QWidget* MainWindow::buildMessageList() {
  const Texts& texts = session_.texts;
  messageList = new MessageList;
  messageList->setToolTip(texts[clearToolTip]);
  messageList->setFrameShape(QFrame::NoFrame);
  messageList->setMinimumHeight(84);
  messageList->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
  auto* frame = new QGroupBox(texts.trimmed(informationTitle));
  auto* layout = new QVBoxLayout(frame);
  layout->setContentsMargins(4, 4, 4, 4);
  layout->addWidget(messageList);
  return frame;
}

QPushButton*& MainWindow::button(const Command& command) {
  const auto index = std::size_t(command.index);
  return command.worksOnFiles() ? fileButtons[index] : registerButtons[index];
}

Editor MainWindow::editorForModel(Editor editor) const {
  return editor == Editor::Keyboard && session_.has(common::TouchKeyTable) ? Editor::TouchKeyboard : editor;
}

bool MainWindow::isForThisModel(const Command& command) const {
  return session_.matchesAnyTrait(command.requiredTrait) &&
         (command.excludedTrait == 0 || !session_.matchesAnyTrait(command.excludedTrait));
}

bool MainWindow::canRun(const Command& command) const {
  using enum Command::Requirement;
  if (std::holds_alternative<ArchiveAction>(command.action) && archivePanel->isEmpty())
    return false;
  const bool hasOpenConfiguration = !openConfigurationName_.isEmpty();
  switch (command.requirement) {
    case NoneOpen:
      return !hasOpenConfiguration;
    case AnyOpen:
      return hasOpenConfiguration;
    case OpenInArchive:
      return hasOpenConfiguration && !session_.isOnPenDrive();
    case FullKeyboard:
      return hasOpenConfiguration && !hasOnlyIndirectAccess();
    case OnlyIndirectAccess:
      return hasOpenConfiguration && hasOnlyIndirectAccess();
    case Register:
      return session_.link().isLinked();  // the command opens a dropped line again
    case WritableRegister:
      return session_.link().isLinked() && !session_.isViewOnly;
  }
  return false;
}

// Whether the open configuration is for a touch model but lacks the files that the keyboard editor needs. The user can
// then edit only the indirect-access keys, in a window of their own.
bool MainWindow::hasOnlyIndirectAccess() const {
  const QString& folder = session_.configurationFolder;
  return session_.has(common::Touch) && !session_.isOnPenDrive() &&
         !(platform::fileExists(datafiles::indirectAccess.pathIn(folder)) &&
           platform::fileExists(datafiles::keyboard.pathIn(folder)));
}

void MainWindow::refresh() {
  const Texts& texts = session_.texts;
  const Link& link = session_.link();
  const bool isOnRegister = session_.isOnRegister();
  const bool hasArchiveAction = session_.archiveAction != ArchiveAction::None;
  const bool hasOpenConfiguration = !openConfigurationName_.isEmpty();

  exitAction->setEnabled(!isOnRegister && !(hasOpenConfiguration && session_.isOnPenDrive()));
  const QString name = session_.isOnPenDrive()                 ? penDriveTitle
                       : isOnRegister && !hasOpenConfiguration ? configurationToUpload_
                                                               : openConfigurationName_;
  configurationLabel->setText(texts.trimmed(configurationCaption) + ' ' + (name.isEmpty() ? "?????" : name));
  configurationLamp->setVisible(hasOpenConfiguration);
  workplaceLabel->setText(texts.trimmed(isOnRegister              ? registerWorkplace
                                        : session_.isOnPenDrive() ? penDriveWorkplace
                                                                  : filesWorkplace));

  linkLamp->setColour(link.isLineOpen() ? platform::colours::lightGreen : platform::colours::lightRed);
  linkStateLabel->setText(texts[link.isLineOpen() ? words::linkIsOn : linkOff]);
  platform::setTextColour(*linkStateLabel, link.isLineOpen() ? linkUpColour : linkDownColour);
  linkLamp->setToolTip(link.linkedModelText());
  registerLabel->setVisible(link.isLinked());
  registerLabel->setText(link.linkedModelText().trimmed() + " - " + link.transport() + "  -  " +
                         session_.port.connectionSettings);
  linkButton->setEnabled(!isOnRegister && !hasOpenConfiguration && !hasArchiveAction && !penDrivePanel->isChoosing());
  unlinkButton->setEnabled(isOnRegister && !hasArchiveAction);

  const RegisterFacts& registerFacts = session_.registerFacts;
  firmwareLabel->setText("ELA FISC = " + registerFacts.fiscalRelease +
                         " ELA GEST = " + registerFacts.managementRelease + "   " + registerFacts.firmwareRelease);
  viewOnlyLabel->setVisible(session_.isViewOnly);
  linkButton->setToolTip(texts[hasOpenConfiguration ? closeConfigurationFirst : linkToolTip]);
  for (const Command& command : mainCommands()) {
    const bool needsClosing = hasOpenConfiguration && command.requirement == Command::Requirement::NoneOpen;
    button(command)->setEnabled(isForThisModel(command) && canRun(command));
    button(command)->setToolTip(texts[needsClosing ? closeConfigurationFirst : command.toolTip]);
  }
  setArchiveHintVisible(!hasOpenConfiguration && !isOnRegister && archivePanel->isEmpty());

  if (penDrivePanel->isChoosing())
    showPage(penDrivePanel);
  else if (hasArchiveAction)
    showPage(archivePanel);
  else
    showPage(isOnRegister ? registerPage : filePages);
}

// Shows or removes the hint for an empty archive. It tells on which page the user finds the command that creates a
// configuration.
void MainWindow::setArchiveHintVisible(bool visible) {
  const Texts& texts = session_.texts;
  const QString hint =
      texts[archiveIsEmpty] + texts.trimmed(words::miscellaneous) + " > " + texts.trimmed(newConfiguration);
  qDeleteAll(messageList->findItems(hint, Qt::MatchExactly));
  if (visible)
    messageList->add(hint);
}

void MainWindow::showPage(QWidget* page) {
  const bool hasChanged = page != pages_->currentWidget();
  pages_->setCurrentWidget(page);
  if (hasChanged && (page == filePages || page == registerPage))
    restoreFocus();
}

// Focuses the button that the user pressed last, else the first enabled one that does not close the configuration,
// else the button that changes between files and register.
void MainWindow::restoreFocus() {
  const auto canFocus = [this](const QPushButton* candidate) {
    return candidate->isEnabled() && candidate->isVisibleTo(this);
  };
  if (lastButton_ != nullptr && canFocus(lastButton_))
    return lastButton_->setFocus();
  for (const Command& command : mainCommands())
    if (canFocus(button(command)) && command.action != Command::Action(Command::WindowAction::CloseConfiguration))
      return button(command)->setFocus();
  for (QPushButton* connectionButton : {linkButton, unlinkButton})
    if (canFocus(connectionButton))
      connectionButton->setFocus();
}

void MainWindow::prepareToShow() {
  restoreFocus();
}

void MainWindow::setOpenConfiguration(const QString& name) {
  openConfigurationName_ = name;
  refresh();
  restoreFocus();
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
  lastButton_ = button(command);
  if (!command.worksOnFiles() && !checkSameRegister())
    return;
  if (const auto* editor = std::get_if<Editor>(&command.action))
    open(editorForModel(*editor));
  else if (const auto* action = std::get_if<ArchiveAction>(&command.action))
    archivePanel->offerConfigurationsFor(*action);
  else if (const auto* panelFunction = std::get_if<void (AbstractArchivePanel::*)()>(&command.action))
    (archivePanel->**panelFunction)();
  else if (std::get<Command::WindowAction>(command.action) == Command::WindowAction::ChoosePenDrive)
    penDrivePanel->beginChoosing();
  else
    closeConfiguration();
  refresh();
}

void MainWindow::open(Editor editor) {
  const EditorInfo& info = editorInfo(editor);
  attempt(session_, {.routine = info.routine, .module = "Main"}, [&] {
    const Refusal refusal = info.prepare != nullptr ? info.prepare(session_) : Refusal{};
    if (!refusal.text.isEmpty()) {
      platform::boxes::show(refusal.text, refusal.icon);
      return;
    }
    const WaitScope wait(*this);
    setEnabled(false);
    Window* window = nullptr;
    try {
      window = windowTable_.editorFactories.at(editor)(session_, this);
      connect(window, &Window::closed, this, [this, window] {
        window->deleteLater();
        handleEditorClosed();
      });
      if (info.placement == EditorInfo::Placement::Relative)
        window->moveRelativeTo(*this, 40, 100);
      window->show();
    } catch (...) {
      delete window;
      handleEditorClosed();
      throw;
    }
  });
}

void MainWindow::handleEditorClosed() {
  setEnabled(true);
  activateWindow();
  archivePanel->refresh();  // an import or a transfer may have changed the archive
  refresh();
  restoreFocus();  // the window lost the focus while it was disabled
}

void MainWindow::linkRegister() {
  configurationToUpload_.clear();
  const auto confirmViewOnly = [](const QString& question) {
    platform::discardPendingInput();
    return platform::boxes::show(question, Icon::Information, Buttons::YesNo) == Reply::Yes;
  };
  Link::OpenResult result;
  {
    const WaitScope wait(*this);
    result = session_.link().open(confirmViewOnly);
    platform::discardPendingInput();
  }
  if (!result.refusal.text.isEmpty())
    platform::boxes::show(result.refusal.text, result.refusal.icon);
}

bool MainWindow::unlinkRegister() {
  using enum Link::EndOfWork;
  const Link::EndOfWork endOfWork = sendEndOfWork();
  bool isClosed = false;
  {
    const WaitScope wait(*this);
    isClosed = session_.link().close();
    platform::discardPendingInput();
  }
  if (endOfWork == Due)
    platform::boxes::warning(session_.texts.lines({endNotReported, connectAgain}));
  else if (endOfWork == NotConfirmed)
    platform::boxes::warning(session_.texts.lines({endNotConfirmed, checkOnRegister}));
  else if (endOfWork == Confirmed && session_.has(common::Touch))
    platform::boxes::information(session_.texts.lines({registerUpdates, waitForRegister}), "Warning");
  else if (!isClosed)
    platform::boxes::warning(session_.texts[endNotConfirmed]);
  return endOfWork != Due;
}

Link::EndOfWork MainWindow::sendEndOfWork() {
  using enum Link::EndOfWork;
  const ErrorContext context{.routine = "CHIUDILAVOROECR", .module = "Main"};
  return attempt(session_, context, NotConfirmed, [this] {
    const WaitScope wait(*this);  // opening a dropped line again takes time
    try {
      if (!session_.link().checkEndOfWorkNeeded())
        return NotNeeded;
    } catch (const NoAnswerError&) {
      return Due;
    }
    const BusyNotice notice(session_, *this, words::saveData, BusyNotice::Indicator::Animation);
    return session_.link().sendEndOfWork();
  });
}

// Returns false if a pen drive stays open because its changes have not been written back.
bool MainWindow::closeConfiguration() {
  if (session_.isOnPenDrive() && !penDrivePanel->closeDrive())
    return false;
  messageList->clear();
  setOpenConfiguration({});
  return true;
}

// Leaving the program also ends the work on the register or the pen drive. If the register could not be told that the
// work is over, the program stays open, because a restarted program would not try again.
void MainWindow::handleCloseRequest() {
  if (session_.isOnRegister() && !unlinkRegister())
    return;
  if (!session_.isOnPenDrive() || closeConfiguration())
    endProgram();
}

void MainWindow::endProgram() {
  updateConfigIni(session_);
  platform::endProgramAtOnce();
}

// Key combinations for two switches that no button or menu shows.
bool MainWindow::filterKeyPress(QKeyEvent* event) {
  if (event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier)) {
    if (event->key() == Qt::Key_Z)
      session_.ignoresPendingZReports = !session_.ignoresPendingZReports;
    else if (event->key() == Qt::Key_L)
      session_.tracesLan = !session_.tracesLan;
  }
  return false;
}

}  // namespace configurator
