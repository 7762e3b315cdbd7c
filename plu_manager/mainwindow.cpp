#include "plu_manager/mainwindow.h"

#include <QMenuBar>
#include <QScopeGuard>
#include <QVBoxLayout>

#include "common/version.h"
#include "companion/link.h"
#include "platform/boxes.h"
#include "platform/help.h"
#include "platform/program.h"
#include "plu_manager/topupwindow.h"

namespace plu_manager {
namespace {

namespace boxes = platform::boxes;
using platform::icon;

constexpr Words unsupportedModel{
    "                KRV non gestito !      \r\n     Il programma non verra' eseguito !         ",
    "This register model is not handled. The program will not run."};
constexpr Words wrongRegister{
    "     L'Ecr connesso non e' quello selezionato  !    \r\n     Il programma non verra' eseguito .",
    "The connected register is not the selected one. The program will not run."};
constexpr Words busyRegister{
    "     L' ECR e' occupato !\r\n     Terminare le operazioni in corso e riprovare.\r\n"
    "     Il programma non verra' eseguito .",
    "The register is busy. Finish what is in progress on it, then try again. The program will not run."};
constexpr Words noRegister{
    "     Connessione non eseguita !                  \r\n     Verificare :\r\n\r\n"
    "       - se l' Ecr sia alimentato        \r\n       - se l' Ecr sia in stato COM        \r\n"
    "       - il cavo di connessione        \r\n       - i parametri di comunicazione  \r\n"
    "       - che nessun altro programma usi la porta e, in Linux, l'utente sia nel gruppo dialout\r\n\r\n"
    "    Il programma non verra' eseguito.\r\n",
    "No connection. Check that the register is on and in the COM state, the cable and the port settings. No other "
    "program may use the port; on Linux you must belong to the group dialout. The program will not run."};

bool askOkCancel(const QString& question, boxes::Icon boxIcon) {
  return boxes::askToConfirm(question, boxIcon, {}, boxes::Buttons::OkCancel);
}

}  // namespace

MainWindow::MainWindow(const QString& model) : Window(Border::Dialog), link(model) {
  setWindowTitle("Gestione DataBase aggiuntivo           " + link.modelName);
  setWindowIcon(icon("plu"));
  buildMenus();
  buildPanels();
  setContentSizeTwips(9600, 7800);
  centreOnScreen();
  connect(&serialWindow, &SerialWindow::saved, this, [this](const PortSettings& port) {
    if (const RegisterLink::Status status = openLink(port); status != RegisterLink::Status::Connected)
      showFailure(status);
    show();
    serialWindow.closeWithoutAsking();
  });
}

void MainWindow::buildMenus() {
  const auto addCommand = [this](const char* iconName, Words caption, const char* errorPrefix, Command command) {
    return databaseMenu->addAction(icon(iconName), texts[caption], this,
                                   [=, this] { runCommand(errorPrefix, command); });
  };
  databaseMenu = menuBar()->addMenu("DataBase");
  structureAction = addCommand("register", {"Info ECR"}, "Errore in routine D2_CLICK : ", &MainWindow::showStructure);
  fileHeaderAction = databaseMenu->addAction(icon("contents"), "Info File PLU", this, &MainWindow::showFileHeader);
  databaseMenu->addSeparator();
  formatAction = addCommand("settings", {"Format"}, "Errore in routine D3_CLICK : ", &MainWindow::openFormatPanel);
  databaseMenu->addSeparator();
  saveAction = addCommand("download", {"Salva su file", "Save on file"},
                          "Errore in routine D4_CLICK : ", &MainWindow::saveDatabase);
  restoreAction = addCommand("upload", {"Carica su ECR", "Load on ECR"},
                             "Errore in routine D5_CLICK : ", &MainWindow::restoreDatabase);

  QMenu* const pluMenu = menuBar()->addMenu("PLU");
  pluMenu->addAction(texts[{"Gestione dati da file", "Management data saved on file"}])->setEnabled(false);
  pluMenu->addSeparator();
  convertAction =
      pluMenu->addAction(icon("conversion"), "Conversione DB per Ricariche", this, &MainWindow::runTopUpWindow);
  serialPortAction = menuBar()->addAction("Serial_Port", this, &MainWindow::switchToSerialWindow);

  QMenu* const helpMenu = menuBar()->addMenu("?");
  aboutAction = helpMenu->addAction(icon("about"), "About", this, &MainWindow::showAbout);
  helpMenu->addSeparator();
  helpMenu->addAction(icon("help"), "Help", QKeySequence::HelpContents, this,
                      [this] { platform::openHelp(texts.helpFilePath()); });
  exitAction = menuBar()->addAction(texts[exitCaption], this, &Window::requestClose);

  serialPortAction->setVisible(false);
  for (QAction* action : {structureAction, formatAction, saveAction, restoreAction, convertAction})
    action->setEnabled(false);  // until the register is known
}

void MainWindow::buildPanels() {
  auto* backdrop = new QLabel;
  backdrop->setAlignment(Qt::AlignCenter);
  backdrop->setPixmap(windowIcon().pixmap(QSize(96, 96), devicePixelRatio(), QIcon::Disabled));
  panelStack_->addWidget(backdrop);
  panelStack_->setFocusPolicy(Qt::TabFocus);  // else the exit button would get what is typed where nothing takes text
  for (QWidget* panel :
       std::initializer_list<QWidget*>{structurePanel, fileHeaderPanel, savePanel, restorePanel, formatPanel}) {
    panel->layout()->setContentsMargins(0, 0, 0, 0);
    panelStack_->addWidget(panel);
  }
  exitButton = new QPushButton(icon("close"), texts[exitCaption]);
  connect(exitButton, &QPushButton::clicked, this, &Window::requestClose);
  connect(formatPanel->formatButton, &QPushButton::clicked, this, &MainWindow::formatDatabase);
  connect(formatPanel->cancelButton, &QPushButton::clicked, this, [this] {
    if (formatPanel->confirmDiscardingEntries())
      showPanel(nullptr);
  });

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setContentsMargins(16, 14, 16, 14);
  layout->addWidget(panelStack_, 1);
  layout->addWidget(exitButton, 0, Qt::AlignRight);
}

// Shows a panel in the window; null: only the program's icon. While the format panel is shown, the database menu and
// the exit button are disabled, because the user leaves this panel with its own buttons.
void MainWindow::showPanel(QWidget* panel) {
  panelStack_->setCurrentWidget(panel != nullptr ? panel : panelStack_->widget(0));
  panelStack_->setFocus();
  setCommandsEnabled(panel != formatPanel);
}

void MainWindow::setCommandsEnabled(bool enabled) {
  databaseMenu->menuAction()->setEnabled(enabled);
  exitButton->setEnabled(enabled);
}

void MainWindow::connectToRegister() {
  if (!link.isChosenModelSupported()) {
    boxes::information(texts.withTranslation(unsupportedModel));
    platform::endProgramAtOnce();
  }
  tryToMakePluFolder();
  openPort();
}

void MainWindow::openPort() {
  std::optional<PortSettings> port;
  runReportingErrors("Errore in routine FORM!_LOAD : ", [&] {
    port = readSuitePortFile();
    serialPortAction->setVisible(!port);
    if (!port)
      port = readOwnPortFile();
  });
  if (port) {
    const RegisterLink::Status status = openLink(*port);
    if (status == RegisterLink::Status::Connected)
      return;
    if (!serialPortAction->isVisible())
      // The whole suite shares these settings, so the user cannot correct them in this program.
      reportAndEndProgram(status);
    showFailure(status);
  }
  switchToSerialWindow();
}

void MainWindow::switchToSerialWindow() {
  serialWindow.show();
  hide();
}

// Runs a request that waits for the register's answers. Meanwhile the window is disabled, so that the user sees that
// the program is waiting.
RegisterLink::Status MainWindow::askRegister(const std::function<RegisterLink::Status()>& request) {
  const RegisterLink::Status status = [&] {
    const platform::BusyScope busy(*this, true);
    return request();
  }();
  platform::discardPendingInput();
  return status;
}

RegisterLink::Status MainWindow::openLink(const PortSettings& port) {
  const RegisterLink::Status status = askRegister([&] { return link.open(port); });
  if (status != RegisterLink::Status::Connected) {
    link.close();
    return status;
  }
  for (QAction* action : {structureAction, formatAction, convertAction})
    action->setEnabled(!link.hasFixedFormat());
  for (QAction* action : {saveAction, restoreAction})
    action->setEnabled(true);
  return status;
}

// Returns whether a register of the chosen model answers. If none does, the user gets a message. He can then turn the
// register's key or move the cable, and repeat his command.
bool MainWindow::checkRegister() {
  const RegisterLink::Status status = askRegister([this] { return link.reconnect(); });
  if (status != RegisterLink::Status::Connected)
    showFailure(status);
  return status == RegisterLink::Status::Connected;
}

void MainWindow::showFailure(RegisterLink::Status status) const {
  if (status == RegisterLink::Status::OtherModel)
    boxes::information(texts[messages::otherRegister]);
  else
    boxes::critical(texts[status == RegisterLink::Status::Busy ? messages::busy : messages::noAnswer]);
}

void MainWindow::reportAndEndProgram(RegisterLink::Status status) {
  if (status == RegisterLink::Status::OtherModel)
    boxes::information(texts.withTranslation(wrongRegister));
  else
    boxes::critical(texts.withTranslation(status == RegisterLink::Status::Busy ? busyRegister : noRegister));
  platform::endProgramAtOnce();
}

void MainWindow::handleCloseRequest() {
  if (panelStack_->currentWidget() == formatPanel && !formatPanel->confirmDiscardingEntries())
    return;
  link.close();
  closeWithoutAsking();
}

void MainWindow::runCommand(const char* errorPrefix, Command command) {
  runReportingErrors(errorPrefix, [&] {
    showPanel(nullptr);
    const platform::BusyScope busy(*this);
    if (checkRegister())
      runOnDatabase(command);
  });
}

// Opens the register's database for a command, and closes it afterwards. The user gets a message if the database cannot
// be opened.
void MainWindow::runOnDatabase(Command command) {
  const bool isOpen = link.openDatabase();
  platform::discardPendingInput();
  if (!isOpen)
    return showFailure(link.databaseResult == devices::Answer::Busy ? RegisterLink::Status::Busy
                                                                    : RegisterLink::Status::NoAnswer);
  const auto guard = qScopeGuard([this] {
    link.closeDatabase();
    platform::discardPendingInput();
  });
  (this->*command)();
}

void MainWindow::showStructure() {
  const Structure& currentFormat = link.database.structure();
  if (!currentFormat.isInitialised())
    return boxes::information(texts[messages::noStructure]);
  structurePanel->showStructure(currentFormat);
  showPanel(structurePanel);
  structurePanel->grid->setFocus();
}

void MainWindow::openFormatPanel() {
  if (!link.database.structure().isInitialised())
    boxes::information(texts[messages::noStructure]);
  else if (!askOkCancel(texts[messages::formatErasesData], boxes::Icon::Critical))
    return;
  confirmedFormats_ = {link.database.structure()};
  formatPanel->prepare();
  showPanel(formatPanel);
  formatPanel->identifierEdit->setFocus();
}

void MainWindow::formatDatabase() {
  if (const QString errorText = formatPanel->checkEntries(); !errorText.isEmpty())
    return boxes::critical(errorText, "Formattazione");
  const platform::BusyScope busy(*this);
  if (checkRegister())
    runOnDatabase(&MainWindow::formatIfConfirmed);
}

// Whether the register may have PLUs. A database without a format has none. If the format is fixed, it does not show
// this, so the program tries to read a PLU.
bool MainWindow::checkForPlu() {
  return link.hasFixedFormat() ? link.database.probeForPlu() : link.database.structure().isInitialised();
}

// Returns whether the database may be erased. The user's consent holds only for the format of the database that he was
// asked about. If the register has PLUs in another format now, he is asked again, because another register of the same
// model may have been connected.
bool MainWindow::confirmErasingDatabase(Words question) {
  const Structure& currentFormat = link.database.structure();
  if (confirmedFormats_.contains(currentFormat) || !checkForPlu())
    return true;
  if (!askOkCancel(texts[question], boxes::Icon::Critical))
    return false;
  confirmedFormats_ = {currentFormat};
  return true;
}

void MainWindow::formatIfConfirmed() {
  if (!confirmErasingDatabase(messages::formatErasesData))
    return;
  formatPanel->applyTo(link.newFormat);
  const bool done = link.formatDatabase();
  if (companion::isNoAnswer(link.databaseResult))
    // The register may have taken the new format although it did not answer. So this format, too, may be erased without
    // a question if the user presses the button once more.
    confirmedFormats_ += link.newFormat;
  platform::discardPendingInput();
  if (!done)
    return boxes::critical(texts[messages::formatFailed] + texts.codeWithReason(link.databaseResult));
  boxes::information(texts[messages::completed]);
  showPanel(nullptr);
}

void MainWindow::saveDatabase() {
  if (!link.database.structure().isInitialised())
    return boxes::information(texts[messages::nothingToSave]);
  showPanel(savePanel);
  setCommandsEnabled(false);
  savePanel->save(link.database, fileDialogs_);
  setCommandsEnabled(true);
}

void MainWindow::restoreDatabase() {
  const bool hasVariableFormat = !link.hasFixedFormat();
  const bool mayHavePlu = checkForPlu();
  if (mayHavePlu && !askOkCancel(texts[messages::restoreErasesData], boxes::Icon::Warning))
    return;
  if (hasVariableFormat && !mayHavePlu)
    boxes::information(texts[messages::restoreNeedsFile]);
  confirmedFormats_.clear();
  if (mayHavePlu)
    confirmedFormats_ += link.database.structure();
  const bool ignoreLastFile = hasVariableFormat && mayHavePlu && restorePath_.isEmpty();
  restorePath_ =
      fileDialogs_.chooseFile(ignoreLastFile ? FileDialogs::Proposal::None : FileDialogs::Proposal::LastFile);
  if (restorePath_.isEmpty())
    return boxes::information(texts[messages::noFileChosen]);
  if (checkRegister())  // another register may have been connected while the file box was open
    runOnDatabase(&MainWindow::restoreChosenFile);
}

void MainWindow::restoreChosenFile() {
  if (!confirmErasingDatabase(messages::restoreErasesData))
    return;
  showPanel(restorePanel);
  setCommandsEnabled(false);
  if (restorePanel->restore(link, restorePath_))
    restorePath_.clear();
  setCommandsEnabled(true);
}

void MainWindow::showFileHeader() {
  showPanel(nullptr);
  runReportingErrors("Errore nel modulo LEGGIINFODAFILE : ", [this] {
    if (fileHeaderPanel->showHeader(fileDialogs_.chooseFile(FileDialogs::Proposal::LastFile)))
      showPanel(fileHeaderPanel);
  });
}

void MainWindow::runTopUpWindow() {
  TopUpWindow(texts, this).showModal();
}

void MainWindow::showAbout() {
  boxes::information(texts[messages::programName] + " ---- " + texts[messages::version] + common::suiteVersion() +
                     "\r\n\r\n" + texts[messages::usedControls] + "\r\n   " + PluControl::nameAndVersion());
}

}  // namespace plu_manager
