#include "launcher/mainwindow.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <algorithm>
#include <span>

#include "common/errortext.h"
#include "common/installation.h"
#include "common/models.h"
#include "common/usbproducts.h"
#include "launcher/passwordwindow.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/program.h"
#include "platform/textfile.h"

// Q_INIT_RESOURCE works only outside of all namespaces.
static void registerPictureResources() {
  Q_INIT_RESOURCE(pictures);
}

namespace launcher {
namespace {

using common::Language;

// The language buttons from top to bottom.
constexpr struct {
  Language language;
  const char* flag;
} languageFlags[] = {
    {Language::Italian, "flag-italy"}, {Language::English, "flag-uk"},    {Language::German, "flag-germany"},
    {Language::French, "flag-france"}, {Language::Spanish, "flag-spain"},
};

constexpr std::array toolIcons{"logo", "memory", "plu", "conversion", "settings", "keyboard"};

constexpr const char* windowStyleSheet = R"(
  #picture { background: qlineargradient(x1:0, y1:0, x2:0, y2:1, stop:0 #23559e, stop:1 #132c54); }
  #picture QLabel { color: white; font-size: 22pt; font-weight: bold; }
  #tools, #running { background: white; }
  #heading { font-size: 13pt; font-weight: bold; }
  #machine { font-size: 15pt; font-weight: bold; color: palette(highlight); padding: 8px 34px; background: white;
             border: 1px solid palette(mid); border-radius: 6px; }
  #machine:hover { background: palette(window); }
  #machine:focus { border: 2px solid palette(highlight); padding: 7px 33px; }
  #machine::menu-indicator { subcontrol-position: right center; right: 14px; }
  #running, #request { color: #5f6b7a; font-size: 12pt; }
  QCommandLinkButton { background: palette(window); border: 1px solid palette(midlight); border-radius: 6px; }
  QCommandLinkButton:hover:enabled { background: #d6e4fa; border-color: palette(highlight); }
  QCommandLinkButton:focus { border: 2px solid palette(highlight); }
  #status { font-weight: bold; }
  #languages { background: palette(window); border-left: 1px solid palette(midlight); }
  #languages QToolButton { border: 2px solid transparent; border-radius: 6px; padding: 4px; }
  #languages QToolButton:hover { background: #d6e4fa; }
  #languages QToolButton:checked { background: white; border-color: palette(highlight); }
  #languages QToolButton:focus { background: #d6e4fa; }
)";

QString suiteFilePath(const char* name) {
  return platform::programFolder() + u'/' + QString::fromLatin1(name);
}

// TolvIta.ini names the programs without an extension, but on Windows their files end with .exe.
QString programPath(const Tool& tool) {
  const QString path = platform::programFolder() + u'/' + tool.folder + u'/' + tool.file;
  return platform::fileExists(path + ".exe") ? path + ".exe" : path;
}

QString suiteVersion() {
  try {
    return platform::readLines(suiteFilePath("Versione.txt")).value(0);
  } catch (const platform::RunTimeError&) {
    return QStringLiteral("....");
  }
}

constexpr std::size_t configuratorIndex = 4;  // its index among the tools

// Returns the caption that the launcher gives to some tools in place of the name in TolvIta.ini. Returns an empty text
// for all other tools.
QString fixedCaption(std::size_t toolIndex, const QString& machineName, const Texts& texts, bool isItalian) {
  const bool hasMemoryTools = machineName == u"BREVIX" || machineName == u"ARVO";
  if (toolIndex == 0)
    return QStringLiteral("Logo");
  if (toolIndex == 1 && hasMemoryTools)
    return isItalian ? "Carica/Scarica memoria" : "Up/Down load memory";
  if (toolIndex == 2 && (hasMemoryTools || common::modelHas(machineName, common::AdditionalPlu)))
    return isItalian ? "Gestione PLU" : "PLU management";
  if (toolIndex == 3 && hasMemoryTools)
    return isItalian ? "Conversione Fw diversi" : "Release FW conversion";
  if (toolIndex == configuratorIndex)
    return texts.configurator;
  return {};
}

QString modelName(std::span<const common::UsbProduct> products, const QString& id) {
  const auto product = std::ranges::find_if(products, [&id](const auto& each) { return id == each.id; });
  return product == products.end() ? " ????" : product->statusText;
}

// Returns how the register is connected, such as " RS232 :  COM 1". Returns an empty text if the file is missing or
// names no port that the suite knows. Throws Overflow if the port's number is too large.
QString connectionText(const QString& iniFile, const QString& language) {
  if (!platform::fileExists(iniFile))
    return {};
  const common::PortSettings port = common::readPortSettings(iniFile);
  if (port.isUsb()) {
    const QString& id = port.connectionSettings;
    const QString model =
        language == u"ITA" ? modelName(common::nationalProducts, id) : modelName(common::internationalProducts, id);
    return " USB :  " + id + "  " + model;
  }
  if (port.isLan())
    return " LAN :  " + platform::readIniValue(iniFile, "PORT SETTING", "LanAdd");
  if (port.number >= 1 && port.number <= 9)
    return " RS232 :  COM " + QString::number(port.number);
  return {};
}

}  // namespace

MainWindow::MainWindow(QWidget* parent) : Window(Border::NoControls, parent) {
  registerPictureResources();
  setWindowIcon(platform::icon("register"));
  setStyleSheet(windowStyleSheet);
  buildMenus();

  pageStack_ = new QStackedWidget;
  pageStack_->addWidget(buildToolPanel());
  runningToolLabel_ = new QLabel;
  runningToolLabel_->setObjectName("running");
  runningToolLabel_->setAlignment(Qt::AlignCenter);
  pageStack_->addWidget(runningToolLabel_);

  auto* content = new QWidget;
  auto* layout = new QHBoxLayout(content);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(0);
  layout->addWidget(buildPicturePanel());
  layout->addWidget(pageStack_, 1);
  layout->addWidget(buildLanguagePanel());
  setCentralWidget(content);
  setContentSizeTwips(13500, 7500);
  centreOnScreen();
}

void MainWindow::buildMenus() {
  configurationMenu = menuBar()->addMenu(QString());
  portSetupAction = configurationMenu->addAction(platform::icon("link"), {}, this, &MainWindow::runPortSetup);

  machineMenu = menuBar()->addMenu(QString());
  machineActions_ = new QActionGroup(this);
  for (const int number : menuOrder) {
    if (number == 0) {
      machineMenu->addSeparator();
      continue;
    }
    QAction* action = machineMenu->addAction(machine(number).menuText, this, [this, number] { chooseMachine(number); });
    action->setCheckable(true);
    action->setData(number);
    machineActions_->addAction(action);
  }

  exitAction = menuBar()->addAction({}, this, &MainWindow::requestClose);
}

void MainWindow::handleCloseRequest() {
  // The language was saved when the user chose it. The file may have been changed since, so the launcher writes it only
  // if it is lost. If the launcher has no settings either, the file stays missing: an installation adds a missing file,
  // but leaves an existing one alone.
  if (!readLanguageFile() && languageSettings_ != common::LanguageSettings())
    saveLanguage();
  closeWithoutAsking();
}

QWidget* MainWindow::buildPicturePanel() {
  auto* picture = new QLabel;
  picture->setPixmap(platform::iconFromFile(":/launcher/register.svg").pixmap(200, 200));
  auto* nameLabel = new QLabel(QStringLiteral("Tolv Suite"));
  auto* panel = new QFrame;
  panel->setObjectName("picture");
  auto* layout = new QVBoxLayout(panel);
  layout->setContentsMargins(24, 24, 24, 24);
  layout->addStretch();
  layout->addWidget(picture, 0, Qt::AlignCenter);
  layout->addSpacing(16);
  layout->addWidget(nameLabel, 0, Qt::AlignCenter);
  layout->addStretch();
  return panel;
}

QWidget* MainWindow::buildToolPanel() {
  headingLabel = new QLabel;
  headingLabel->setObjectName("heading");
  headingLabel->setAlignment(Qt::AlignCenter);
  machineButton = new QPushButton(QStringLiteral("-----"));
  machineButton->setObjectName("machine");
  machineButton->setMenu(machineMenu);

  auto* toolPage = new QWidget;
  toolGrid_ = new QGridLayout(toolPage);
  toolGrid_->setContentsMargins(0, 0, 0, 0);
  toolGrid_->setSpacing(10);
  toolGrid_->setColumnStretch(0, 1);
  toolGrid_->setColumnStretch(1, 1);
  toolGrid_->setRowStretch(int(toolButtons.size()), 1);
  for (std::size_t index = 0; index < toolButtons.size(); ++index) {
    auto* button = toolButtons[index] = new QCommandLinkButton(toolPage);
    button->setIconSize({36, 36});
    button->setMinimumHeight(72);
    connect(button, &QPushButton::clicked, this, [this, index] {
      runTool(machineTable_.row(machineNumber_).tools[index], machine(machineNumber_).section,
              toolButtons[index]->text());
    });
  }

  promptLabel_ = new QLabel;
  promptLabel_->setObjectName("request");
  promptLabel_->setAlignment(Qt::AlignCenter);
  promptLabel_->setWordWrap(true);
  toolPageStack_ = new QStackedWidget;
  toolPageStack_->addWidget(promptLabel_);
  toolPageStack_->addWidget(toolPage);

  connectionLabel = new QLabel;
  connectionLabel->setObjectName("status");
  auto* portButton = new QToolButton;
  portButton->setDefaultAction(portSetupAction);
  portButton->setIconSize({24, 24});
  portButton->setFocusPolicy(Qt::StrongFocus);  // else Enter would start the tool that was used before
  auto* statusRow = new QHBoxLayout;
  statusRow->addWidget(portButton);
  statusRow->addWidget(connectionLabel, 1);

  auto* frame = new QFrame;
  frame->setObjectName("tools");
  auto* layout = new QVBoxLayout(frame);
  layout->setContentsMargins(24, 18, 24, 14);
  layout->setSpacing(12);
  layout->addWidget(headingLabel);
  layout->addWidget(machineButton);
  layout->addWidget(toolPageStack_, 1);
  layout->addLayout(statusRow);
  return frame;
}

QWidget* MainWindow::buildLanguagePanel() {
  auto* frame = new QFrame;
  frame->setObjectName("languages");
  auto* layout = new QVBoxLayout(frame);
  layout->setContentsMargins(10, 18, 10, 18);
  layout->setSpacing(8);
  for (std::size_t index = 0; index < languageButtons.size(); ++index) {
    const auto [language, flag] = languageFlags[index];
    auto* button = languageButtons[index] = new QToolButton;
    button->setIcon(platform::icon(flag));
    button->setIconSize({44, 44});
    button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    button->setFocusPolicy(Qt::StrongFocus);
    button->setCheckable(true);
    button->setAutoExclusive(true);
    button->setVisible(false);
    connect(button, &QToolButton::clicked, this, [this, language = language] { chooseLanguage(language); });
    layout->addWidget(button);
  }
  layout->addStretch();
  return frame;
}

void MainWindow::prepareToShow() {
  updateControls();
  readLanguageFile();
  refreshFromFiles();
}

bool MainWindow::readLanguageFile() {
  const common::LanguageSettings settings = common::readLanguageSettings(suiteFilePath("TolvLang.ini"));
  if (settings == common::LanguageSettings())
    return false;
  languageSettings_ = settings;
  return true;
}

void MainWindow::refreshFromFiles() {
  setWindowTitle("Tolv Suite " + suiteVersion());
  for (std::size_t index = 0; index < languageButtons.size(); ++index) {
    const Language language = languageFlags[index].language;
    const QString code = common::languageCode(language);
    for (const auto& [entryCode, name] : languageSettings_.languages) {
      if (entryCode == code && !name.isEmpty()) {
        languageButtons[index]->setText(name);
        languageButtons[index]->setVisible(true);
      }
    }
    if (languageSettings_.chosenCode != code)
      continue;
    languageButtons[index]->setChecked(true);
    texts_ = &languageTexts[std::size_t(common::languageIndex(language))];
    common::setMessageLanguage(code);
    readMachines(suiteFilePath("TolvIta.ini"), code, machineTable_);
    updateControls();
  }
  showConnection(suiteFilePath("TolvIta.ini"));
}

void MainWindow::updateControls() {
  configurationMenu->setTitle(texts_->configuration);
  portSetupAction->setText(texts_->portSetup);
  machineMenu->setTitle(texts_->machineMenu);
  exitAction->setText(texts_->exit);
  headingLabel->setText(texts_->heading);
  machineButton->setToolTip(QString(texts_->machineMenu).remove(u'&'));
  promptLabel_->setText(texts_->chooseMachine);
  for (QAction* action : machineActions_->actions())
    action->setVisible(machineTable_.row(action->data().toInt()).isAvailable);
}

void MainWindow::chooseMachine(int number) {
  machineNumber_ = number;
  showTools(machine(number).name);
}

void MainWindow::showTools(const QString& machineName) {
  machineButton->setText(machineName);
  const bool isItalian = languageSettings_.chosenCode == common::languageCode(Language::Italian);
  // The user or the simulator can change the edition while the launcher runs.
  const QString edition = common::readLanguageSettings(suiteFilePath("TolvLang.ini")).edition;
  const auto& machineTools = machineTable_.row(machineNumber_).tools;
  int cellIndex = 0;
  for (std::size_t index = 0; index < machineTools.size(); ++index) {
    const Tool& tool = machineTools[index];
    const QString caption = fixedCaption(index, machineName, *texts_, isItalian);
    QString problem;
    if (tool.file.isEmpty())
      problem = texts_->notForMachine;
    else if (!platform::fileExists(programPath(tool)))
      problem = texts_->notInstalled;
    else if (index == configuratorIndex && !common::isSupportedByEdition(machine(machineNumber_).section, edition))
      problem = texts_->otherEdition;  // the configurator would refuse this machine

    QCommandLinkButton* button = toolButtons[index];
    button->setIcon(platform::icon(toolIcons[index]));  // when a button gets its style, Qt replaces its icon
    button->setText(caption.isEmpty() ? tool.name : caption);
    button->setDescription(problem.isEmpty() ? tool.purpose : problem);
    button->setToolTip(problem);
    button->setEnabled(problem.isEmpty());
    button->setVisible(!button->text().isEmpty());
    if (!button->isHidden()) {
      toolGrid_->addWidget(button, cellIndex / 2, cellIndex % 2);
      ++cellIndex;
    }
  }
  toolPageStack_->setCurrentIndex(1);
}

void MainWindow::chooseLanguage(Language language) {
  readLanguageFile();
  languageSettings_.chosenCode = common::languageCode(language);
  refreshFromFiles();
  saveLanguage();
  if (machineNumber_ != 0)
    chooseMachine(machineNumber_);
}

void MainWindow::saveLanguage() {
  try {
    common::writeLanguageSettings(suiteFilePath("TolvLang.ini"), languageSettings_);
  } catch (const platform::RunTimeError& error) {
    platform::boxes::critical(common::italianErrorText(error, "UPDATEFILELINGUAGGI"));
  }
}

void MainWindow::showConnection(const QString& iniFile) {
  try {
    if (const QString text = connectionText(iniFile, languageSettings_.chosenCode); !text.isEmpty())
      connectionLabel->setText(texts_->connectionPrefix + text);
  } catch (const platform::RunTimeError&) {
    // The port number in TolvIta.ini is too large. No message is needed: the user can correct the number with the port
    // program, which he can open from this window's menu.
  }
}

void MainWindow::runTool(const Tool& tool, const QString& argument, const QString& caption) {
  runningToolLabel_->setText(QString(texts_->toolRunning).arg(caption));
  pageStack_->setCurrentWidget(runningToolLabel_);
  runProgram(tool, argument);
  pageStack_->setCurrentIndex(0);
}

void MainWindow::runPortSetup() {
  runTool(machineTable_.portSetup, QStringLiteral("0"), portSetupAction->text());
  showConnection(suiteFilePath("TolvIta.ini"));
}

void MainWindow::runProgram(const Tool& tool, const QString& argument) {
  const QString path = programPath(tool);
  if (!platform::fileExists(path))
    platform::boxes::critical("Eseguibile non trovato !\r\nVerificare il file di configurazione.\r\n\r\n" +
                              QString(texts_->installAgain));
  else if (!platform::runProgram(path, {argument}))
    platform::boxes::critical(path + "\r\nImpossibile eseguire il programma !\r\n\r\n" + texts_->installAgain);
}

bool MainWindow::filterKeyPress(QKeyEvent* event) {
  const bool hasControlAlt = event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier);
  if (event->key() != Qt::Key_L || !hasControlAlt)
    return false;
  startFreeLogoMode();
  return true;
}

// The free logo mode loads logos into any register. It exists only if TolvIta.ini has a password for it.
void MainWindow::startFreeLogoMode() {
  const QString password = platform::readIniValue(suiteFilePath("TolvIta.ini"), "LOGO FREE", "CodiceAccesso");
  if (password.isEmpty())
    return;
  platform::boxes::information(
      QStringLiteral("   ATTENZIONE : usare con cautela , sara' cura dell'utente introdurre dati ragionevoli!"),
      QStringLiteral("Caricamento LOGO (free)."));
  PasswordWindow passwordWindow(this);
  passwordWindow.showModal();
  if (passwordWindow.isCancelled())
    return;
  if (passwordWindow.typedPassword() == password)
    runTool(machineTable_.row(1).tools[0], "TEST_ECR", "Logo");
  else
    platform::boxes::information(QStringLiteral("    -----   PWD errata !   -----    "));
}

}  // namespace launcher
