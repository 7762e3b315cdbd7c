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

// The buttons from top to bottom.
constexpr struct {
  Language language;
  const char* flag;
} languageButtons[] = {
    {Language::Italian, "flag-italy"}, {Language::English, "flag-uk"},    {Language::German, "flag-germany"},
    {Language::French, "flag-france"}, {Language::Spanish, "flag-spain"},
};

constexpr std::array toolIcons{"logo", "memory", "plu", "conversion", "settings", "keyboard"};

constexpr const char* look = R"(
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

// TolvIta.ini names the programs without the .exe that they end with on Windows.
QString programPath(const Tool& tool) {
  const QString file = platform::programFolder() + u'/' + tool.folder + u'/' + tool.file;
  return platform::fileExists(file + ".exe") ? file + ".exe" : file;
}

QString suiteVersion() {
  try {
    return platform::readLines(suiteFilePath("Versione.txt")).value(0);
  } catch (const platform::RunTimeError&) {
    return QStringLiteral("....");
  }
}

constexpr std::size_t configurator = 4;  // its index among the tools

// Some tools have a fixed caption, whatever name TolvIta.ini gives them. For the others, the text is empty.
QString fixedCaption(std::size_t tool, const QString& machine, const Texts& texts, bool italian) {
  const bool classic = machine == u"BREVIX" || machine == u"ARVO";
  if (tool == 0)
    return QStringLiteral("Logo");
  if (tool == 1 && classic)
    return italian ? "Carica/Scarica memoria" : "Up/Down load memory";
  if (tool == 2 && (classic || common::modelHas(machine, common::AdditionalPlus)))
    return italian ? "Gestione PLU" : "PLU management";
  if (tool == 3 && classic)
    return italian ? "Conversione Fw diversi" : "Release FW conversion";
  if (tool == configurator)
    return texts.configurator;
  return {};
}

QString modelName(std::span<const common::UsbProduct> products, const QString& id) {
  const auto product = std::ranges::find_if(products, [&id](const auto& each) { return id == each.id; });
  return product == products.end() ? " ????" : product->statusText;
}

// Returns an empty text if the file is missing or names no port that the suite knows. Throws Overflow if the port's
// number is too large.
QString connectionText(const QString& iniFile, const QString& language) {
  if (!platform::fileExists(iniFile))
    return {};
  const common::PortSettings port = common::readPortSettings(iniFile);
  if (port.isUsb()) {
    const QString& id = port.settings;
    const QString model =
        language == u"ITA" ? modelName(common::nationalProducts, id) : modelName(common::internationalProducts, id);
    return " USB :  " + id + "  " + model;
  }
  if (port.isLan())
    return " LAN :  " + platform::readProfile(iniFile, "PORT SETTING", "LanAdd");
  if (port.number >= 1 && port.number <= 9)
    return " RS232 :  COM " + QString::number(port.number);
  return {};
}

}  // namespace

MainWindow::MainWindow(QWidget* parent) : Window(Border::NoControls, parent) {
  registerPictureResources();
  setWindowIcon(platform::icon("register"));
  setStyleSheet(look);
  buildMenus();

  pages_ = new QStackedWidget;
  pages_->addWidget(buildTools());
  running_ = new QLabel;
  running_->setObjectName("running");
  running_->setAlignment(Qt::AlignCenter);
  pages_->addWidget(running_);

  auto* content = new QWidget;
  auto* columns = new QHBoxLayout(content);
  columns->setContentsMargins(0, 0, 0, 0);
  columns->setSpacing(0);
  columns->addWidget(buildPicture());
  columns->addWidget(pages_, 1);
  columns->addWidget(buildLanguages());
  setCentralWidget(content);
  setContentSizeTwips(13500, 7500);
  centreOnScreen();
}

void MainWindow::buildMenus() {
  configuration = menuBar()->addMenu(QString());
  portSetup = configuration->addAction(platform::icon("link"), {}, this, &MainWindow::runPortSetup);

  machines = menuBar()->addMenu(QString());
  machineActions_ = new QActionGroup(this);
  for (const int number : menuOrder) {
    if (number == 0) {
      machines->addSeparator();
      continue;
    }
    QAction* action = machines->addAction(machine(number).menuText, this, [this, number] { chooseMachine(number); });
    action->setCheckable(true);
    action->setData(number);
    machineActions_->addAction(action);
  }

  exit = menuBar()->addAction({}, this, &MainWindow::handleCloseRequest);
}

void MainWindow::handleCloseRequest() {
  saveLanguage();
  closeWithoutAsking();
}

QWidget* MainWindow::buildPicture() {
  auto* picture = new QLabel;
  picture->setPixmap(QIcon(":/launcher/register.svg").pixmap(200, 200));
  auto* name = new QLabel(QStringLiteral("Tolv Suite"));
  auto* panel = new QFrame;
  panel->setObjectName("picture");
  auto* rows = new QVBoxLayout(panel);
  rows->setContentsMargins(24, 24, 24, 24);
  rows->addStretch();
  rows->addWidget(picture, 0, Qt::AlignCenter);
  rows->addSpacing(16);
  rows->addWidget(name, 0, Qt::AlignCenter);
  rows->addStretch();
  return panel;
}

QWidget* MainWindow::buildTools() {
  heading = new QLabel;
  heading->setObjectName("heading");
  heading->setAlignment(Qt::AlignCenter);
  chosenMachine = new QPushButton(QStringLiteral("-----"));
  chosenMachine->setObjectName("machine");
  chosenMachine->setMenu(machines);

  auto* grid = new QWidget;
  toolGrid_ = new QGridLayout(grid);
  toolGrid_->setContentsMargins(0, 0, 0, 0);
  toolGrid_->setSpacing(10);
  toolGrid_->setColumnStretch(0, 1);
  toolGrid_->setColumnStretch(1, 1);
  toolGrid_->setRowStretch(int(tools.size()), 1);
  for (std::size_t tool = 0; tool < tools.size(); ++tool) {
    auto* button = tools[tool] = new QCommandLinkButton(grid);
    button->setIcon(platform::icon(toolIcons[tool]));
    button->setIconSize({36, 36});
    button->setMinimumHeight(72);
    connect(button, &QPushButton::clicked, this, [this, tool] {
      runTool(table_.row(machine_).tools[tool], machine(machine_).section, tools[tool]->text());
    });
  }

  request_ = new QLabel;
  request_->setObjectName("request");
  request_->setAlignment(Qt::AlignCenter);
  request_->setWordWrap(true);
  toolPages_ = new QStackedWidget;
  toolPages_->addWidget(request_);
  toolPages_->addWidget(grid);

  connection = new QLabel;
  connection->setObjectName("status");
  auto* portButton = new QToolButton;
  portButton->setDefaultAction(portSetup);
  portButton->setIconSize({24, 24});
  portButton->setFocusPolicy(Qt::StrongFocus);  // else Enter would start the tool that was used before
  auto* status = new QHBoxLayout;
  status->addWidget(portButton);
  status->addWidget(connection, 1);

  auto* frame = new QFrame;
  frame->setObjectName("tools");
  auto* rows = new QVBoxLayout(frame);
  rows->setContentsMargins(24, 18, 24, 14);
  rows->setSpacing(12);
  rows->addWidget(heading);
  rows->addWidget(chosenMachine);
  rows->addWidget(toolPages_, 1);
  rows->addLayout(status);
  return frame;
}

QWidget* MainWindow::buildLanguages() {
  auto* frame = new QFrame;
  frame->setObjectName("languages");
  auto* rows = new QVBoxLayout(frame);
  rows->setContentsMargins(10, 18, 10, 18);
  rows->setSpacing(8);
  for (std::size_t index = 0; index < languages.size(); ++index) {
    const auto [language, flag] = languageButtons[index];
    auto* button = languages[index] = new QToolButton;
    button->setIcon(platform::icon(flag));
    button->setIconSize({44, 44});
    button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    button->setFocusPolicy(Qt::StrongFocus);
    button->setCheckable(true);
    button->setAutoExclusive(true);
    button->setVisible(false);
    connect(button, &QToolButton::clicked, this, [this, language = language] { chooseLanguage(language); });
    rows->addWidget(button);
  }
  rows->addStretch();
  return frame;
}

void MainWindow::prepareToShow() {
  updateControls();
  refreshFromFiles(true);
}

void MainWindow::refreshFromFiles(bool withLanguageSettings) {
  setWindowTitle("Tolv Suite " + suiteVersion());
  if (withLanguageSettings)
    languageSettings_ = common::readLanguageSettings(suiteFilePath("TolvLang.ini"));

  for (std::size_t index = 0; index < languages.size(); ++index) {
    const Language language = languageButtons[index].language;
    const QString code = common::languageCode(language);
    for (const auto& [entryCode, name] : languageSettings_.languages) {
      if (entryCode == code && !name.isEmpty()) {
        languages[index]->setText(name);
        languages[index]->setVisible(true);
      }
    }
    if (languageSettings_.chosen != code)
      continue;
    languages[index]->setChecked(true);
    texts_ = &languageTexts[std::size_t(common::languageIndex(language))];
    common::setMessageLanguage(code);
    readMachines(suiteFilePath("TolvIta.ini"), code, table_);
    updateControls();
  }
  showConnection(suiteFilePath("TolvIta.ini"));
}

void MainWindow::updateControls() {
  configuration->setTitle(texts_->configuration);
  portSetup->setText(texts_->portSetup);
  machines->setTitle(texts_->machineMenu);
  exit->setText(texts_->exit);
  heading->setText(texts_->heading);
  chosenMachine->setToolTip(QString(texts_->machineMenu).remove(u'&'));
  request_->setText(texts_->chooseMachine);
  for (QAction* action : machineActions_->actions())
    action->setVisible(table_.row(action->data().toInt()).available);
}

void MainWindow::chooseMachine(int number) {
  machine_ = number;
  showToolsOfChosenMachine(machine(number).name);
}

void MainWindow::showToolsOfChosenMachine(const QString& machineName) {
  chosenMachine->setText(machineName);
  const bool italian = languageSettings_.chosen == common::languageCode(Language::Italian);
  const auto& machineTools = table_.row(machine_).tools;
  int place = 0;
  for (std::size_t index = 0; index < machineTools.size(); ++index) {
    const Tool& tool = machineTools[index];
    const QString fixed = fixedCaption(index, machineName, *texts_, italian);
    QString obstacle;
    if (tool.file.isEmpty())
      obstacle = texts_->notForMachine;
    else if (!platform::fileExists(programPath(tool)))
      obstacle = texts_->notInstalled;
    else if (index == configurator &&
             !common::isSupportedByEdition(machine(machine_).section, languageSettings_.edition))
      obstacle = texts_->otherEdition;  // the configurator would refuse this machine

    QCommandLinkButton* button = tools[index];
    button->setText(fixed.isEmpty() ? tool.name : fixed);
    button->setDescription(obstacle.isEmpty() ? tool.purpose : obstacle);
    button->setToolTip(obstacle);
    button->setEnabled(obstacle.isEmpty());
    button->setVisible(!button->text().isEmpty());
    if (!button->isHidden()) {
      toolGrid_->addWidget(button, place / 2, place % 2);
      ++place;
    }
  }
  toolPages_->setCurrentIndex(1);
}

void MainWindow::chooseLanguage(Language language) {
  languageSettings_.chosen = common::languageCode(language);
  refreshFromFiles(false);
  saveLanguage();
  if (machine_ != 0)
    chooseMachine(machine_);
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
    if (const QString link = connectionText(iniFile, languageSettings_.chosen); !link.isEmpty())
      connection->setText(texts_->selected + link);
  } catch (const platform::RunTimeError&) {
    // The port number in TolvIta.ini is too large. No message is needed: the user can correct the number with the port
    // program, which he can open from this window's menu.
  }
}

void MainWindow::runTool(const Tool& tool, const QString& argument, const QString& caption) {
  running_->setText(QString(texts_->running).arg(caption));
  pages_->setCurrentWidget(running_);
  runProgram(tool, argument);
  pages_->setCurrentIndex(0);
}

void MainWindow::runPortSetup() {
  runProgram(table_.portSetup, QStringLiteral("0"));
  showConnection(suiteFilePath("TolvIta.ini"));
}

void MainWindow::runProgram(const Tool& tool, const QString& argument) {
  const QString file = programPath(tool);
  if (!platform::fileExists(file))
    platform::boxes::critical("Eseguibile non trovato !\r\nVerificare il file di configurazione.\r\n\r\n" +
                              QString(texts_->installAgain));
  else if (!platform::runProgram(file, {argument}))
    platform::boxes::critical(file + "\r\nImpossibile eseguire il programma !\r\n\r\n" + texts_->installAgain);
}

bool MainWindow::handleKeyBeforeControls(QKeyEvent* event) {
  const bool controlAlt = event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier);
  if (event->key() != Qt::Key_L || !controlAlt)
    return false;
  startFreeLogoMode();
  return true;
}

// The free logo mode loads logos into any register. It exists only if TolvIta.ini has an access code for it.
void MainWindow::startFreeLogoMode() {
  const QString accessCode = platform::readProfile(suiteFilePath("TolvIta.ini"), "LOGO FREE", "CodiceAccesso");
  if (accessCode.isEmpty())
    return;
  platform::boxes::information(
      QStringLiteral("   ATTENZIONE : usare con cautela , sara' cura dell'utente introdurre dati ragionevoli!"),
      QStringLiteral("Caricamento LOGO (free)."));
  PasswordWindow password(this);
  password.showModal();
  if (password.isCancelled())
    return;
  if (password.typedCode() == accessCode)
    runTool(table_.row(1).tools[0], "TEST_ECR", "Logo");
  else
    platform::boxes::information(QStringLiteral("    -----   PWD errata !   -----    "));
}

}  // namespace launcher
