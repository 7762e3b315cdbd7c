#include "logo_loader/mainwindow.h"

#include <QEventLoopLocker>
#include <QFileInfo>
#include <QMenuBar>
#include <QScopedValueRollback>

#include "common/installation.h"
#include "common/languagefile.h"
#include "companion/about.h"
#include "companion/link.h"
#include "logo_loader/widgets.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/files.h"
#include "platform/help.h"
#include "platform/program.h"

namespace logo_loader {
namespace {

namespace boxes = platform::boxes;

constexpr auto fileCaption = Text{236};
constexpr auto openCaption = Text{234};
constexpr auto testPrintCaption = Text{235};
constexpr auto uploadTitle = Text{238};
constexpr auto finishOnRegister = Text{252};
constexpr auto aboutCaption = Text{287};
constexpr auto exitMenuCaption = Text{241};

constexpr auto notConnected = Text{243};
constexpr auto noPictures = Text{255};
constexpr auto discardEntries = Text{256};
constexpr auto searchInProgress = Text{260};
constexpr auto selectedCaption = Text{284};
constexpr auto otherRegister = Text{285};
constexpr auto offlineOnly = Text{286};
constexpr auto connectedCaption = Text{289};

constexpr companion::About aboutBox{"Programma Brevix.exe", "   Programma Brevix.exe                       "};

common::Language loadChosenLanguage() {
  const common::Language language = common::readLanguageChoice(common::languageSettingsPath()).language;
  common::setMessageLanguage(common::languageCode(language));
  return language;
}

// Reads the port settings that the suite's programs share. If the launcher's language file is missing, this program
// runs outside the suite, so it uses the default settings.
common::PortSettings readPort() {
  return platform::fileExists(common::languageSettingsPath()) ? companion::portSettings() : common::PortSettings{};
}

QString portText(const common::PortSettings& port) {
  if (port.isUsb())
    return " USB   " + port.connectionSettings;
  if (port.isLan())
    return " LAN    " + port.connectionSettings.section(u',', 0, 0);
  return " COM" + QString::number(port.number) + "    " + port.connectionSettings;
}

}  // namespace

MainWindow::MainWindow(const QString& model)
    : FrameWindow("logo", PanelCount),
      texts_(loadChosenLanguage()),
      port_(readPort()),
      link_(model.trimmed().toUpper()),
      lastFolder_(platform::programFolder()) {
  setWindowTitle("Logo");
  buildMenus();
  statusPanels[Port]->setText(portText(port_));
  statusPanels[Model]->setText(texts_[selectedCaption] + link_.modelName);
  setContentSizeTwips(10380, 6360);
  move(0, 0);
}

void MainWindow::buildMenus() {
  using platform::icon;
  QMenu* const fileMenu = menuBar()->addMenu(texts_[fileCaption]);
  openAction =
      fileMenu->addAction(icon("open"), texts_[openCaption], QKeySequence::Open, this, &MainWindow::openPicture);
  fileMenu->addSeparator();
  testPrintAction = fileMenu->addAction(icon("printer"), texts_[testPrintCaption], this, &MainWindow::openTestPrint);
  testPrintAction->setEnabled(false);
  connect(fileMenu, &QMenu::aboutToShow, this, [this] { checkRegister(LogoWindow::Purpose::ShowStatus); });
  uploadAction = menuBar()->addAction(texts_[uploadTitle]);
  uploadAction->setEnabled(false);
  qrCodeAction = menuBar()->addAction("QRCode", this, [this] { openLogoWindow().showQrCodePage(); });
  QMenu* const helpMenu = menuBar()->addMenu("?");
  aboutAction = helpMenu->addAction(icon("about"), texts_[aboutCaption], [] { companion::showAbout(aboutBox); });
  helpMenu->addSeparator();
  helpMenu->addAction(icon("help"), texts_[helpCaption], QKeySequence::HelpContents, this,
                      [this] { platform::openHelp(texts_.helpFilePath()); });
  exitAction = menuBar()->addAction(texts_[exitMenuCaption], this, &Window::requestClose);
}

void MainWindow::afterFirstShow() {
  statusPanels[Activity]->setText(texts_[loadingInProgress]);
  identifyRegister(PrinterLink::Timeout::Short);
  warnIfRegisterUnusable(LogoWindow::Purpose::ShowStatus);
  openLogoWindow();
  statusPanels[Activity]->clear();
}

// Before a print or an upload, looks for the register, and tells the user if it cannot be used. Otherwise only updates
// what the window shows about the register.
void MainWindow::checkRegister(LogoWindow::Purpose purpose) {
  if (purpose == LogoWindow::Purpose::ShowStatus) {
    if (link_.isDisconnected())
      showRegister({});
    else if (link_.isOtherModelConnected())  // the right register may have been connected meanwhile
      identifyRegister(PrinterLink::Timeout::Short);
    return;
  }
  statusPanels[Activity]->setText(texts_[searchInProgress]);
  identifyRegister(PrinterLink::Timeout::Long);
  statusPanels[Activity]->clear();
  warnIfRegisterUnusable(purpose);
}

void MainWindow::identifyRegister(PrinterLink::Timeout timeout) {
  const std::optional<PrinterLink::Identification> identification = [&] {
    const platform::BusyScope busy(*this, true);
    repaintNow();
    return link_.identify(port_, timeout);
  }();
  platform::discardPendingInput();
  showRegister(identification.value_or(PrinterLink::Identification{}));
}

void MainWindow::warnIfRegisterUnusable(LogoWindow::Purpose purpose) {
  if (link_.isDisconnected())
    warn(texts_, texts_.failureText(link_.lastConnectResult(), notConnected));
  else if (link_.isOtherModelConnected())
    boxes::information(texts_[otherRegister] +
                       (purpose == LogoWindow::Purpose::ShowStatus ? "\r\n" + texts_[offlineOnly] : QString()));
  else if (link_.isExternalLinkRefused && purpose != LogoWindow::Purpose::Print)
    boxes::critical("\r\n    Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !    \r\n\r\n    " +
                    texts_[finishOnRegister]);
}

void MainWindow::showRegister(const PrinterLink::Identification& identification) {
  const QString& name = identification.reportedName;
  setWindowTitle(name.isEmpty() ? "Logo"
                                : "Logo - " + name + " - SWVersion: " + identification.firmwareVersion +
                                      " - ELAVersion: " + identification.elaRelease +
                                      " - ELAFiscVersion: " + identification.fiscalRelease);
  statusPanels[Connection]->setText(texts_[connectedCaption] + " : " + (name.isEmpty() ? "???? " : link_.linkedModel));
  // The test print stays enabled while the register is silent, because openTestPrint() begins by looking for the
  // register.
  testPrintAction->setEnabled(!link_.isOtherModelConnected());
}

bool MainWindow::confirmDiscardingEntries() {
  const QStringList entries = logoWindow() == nullptr ? QStringList() : logoWindow()->pendingEntries();
  return entries.isEmpty() || boxes::askToConfirm(texts_[discardEntries].arg(entries.join("\r\n")),
                                                  boxes::Icon::Question, texts_[warningTitle]);
}

void MainWindow::handleCloseRequest() {
  if (!confirmDiscardingEntries())
    return;
  // Closing the link may have to wait for a silent register, which the user need not see. The program ends behind it.
  const QEventLoopLocker runningProgram;
  closeWithoutAsking();
  link_.close(port_);
}

LogoWindow& MainWindow::openLogoWindow() {
  if (logoWindow() == nullptr) {
    replaceChild(new LogoWindow(*this, link_, texts_));
    connect(logoWindow(), &LogoWindow::registerCheckRequested, this, &MainWindow::checkRegister);
    connect(logoWindow(), &LogoWindow::exitRequested, this, [this] {
      if (!confirmDiscardingEntries())
        return;
      closeChild();
      statusPanels[Connection]->clear();
    });
  }
  return *logoWindow();
}

QString MainWindow::choosePicture() {
  const QString path =
      boxes::chooseExistingFile(openAction->text(), lastFolder_, "BitMap Files (*.bmp *.bim);;All Files (*.*)");
  if (!path.isEmpty())
    lastFolder_ = QFileInfo(path).path();
  return path;
}

void MainWindow::openPicture() {
  const QString path = choosePicture();
  if (path.isEmpty())
    return;  // what the window shows stays as it is
  openLogoWindow().openPicture(path);
}

void MainWindow::openTestPrint() {
  if (isOpeningTestPrint_)
    return;
  const QScopedValueRollback guard(isOpeningTestPrint_, true);
  checkRegister(LogoWindow::Purpose::Print);
  if (!link_.isChosenModelConnected())
    return;  // the user has been told
  int storedPictureCount = 0;
  const int result = [&] {
    const platform::BusyScope busy(*this);
    return link_.readPictureCount(storedPictureCount);
  }();
  LogoWindow& window = openLogoWindow();
  if (storedPictureCount > 0)
    window.showTestPrintPage(storedPictureCount);
  else
    warn(texts_, result == 0 ? texts_[noPictures] : texts_.failureText(result, notConnected));
}

}  // namespace logo_loader
