#include "logo_loader/mainwindow.h"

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

constexpr auto fileMenu = Text{236};
constexpr auto openMenu = Text{234};
constexpr auto verifyMenu = Text{235};
constexpr auto downloadMenu = Text{238};
constexpr auto finishOnRegister = Text{252};
constexpr auto aboutMenu = Text{287};
constexpr auto exitMenu = Text{241};

constexpr auto notConnected = Text{243};
constexpr auto noPictures = Text{255};
constexpr auto notUsedYet = Text{256};
constexpr auto searchRuns = Text{260};
constexpr auto selected = Text{284};
constexpr auto otherRegister = Text{285};
constexpr auto withoutRegisterOnly = Text{286};
constexpr auto connected = Text{289};

constexpr companion::About aboutBox{"Programma Brevix.exe", "   Programma Brevix.exe                       "};

common::Language chooseLanguage() {
  const common::Language language = common::readLanguageChoice(common::languageFile()).language;
  common::speak(common::languageCode(language));
  return language;
}

// Without the launcher's language file the folder above is not taken for the suite's.
common::PortSettings LEGGIFILECONFIGURAZIONE() {
  return platform::fileExists(common::languageFile()) ? companion::portSettings() : common::PortSettings{};
}

QString portText(const common::PortSettings& port) {
  if (port.usb())
    return " USB   " + port.settings;
  if (port.lan())
    return " LAN    " + port.settings.section(u',', 0, 0);
  return " COM" + QString::number(port.number) + "    " + port.settings;
}

}  // namespace

MDIForm1::MDIForm1(const QString& machine)
    : FrameWindow("logo", Panels),
      texts_(chooseLanguage()),
      port_(LEGGIFILECONFIGURAZIONE()),
      link_(machine.trimmed().toUpper()),
      folder_(platform::programFolder()) {
  setWindowTitle("Logo");
  buildMenus();
  status[Port]->setText(portText(port_));
  status[Machine]->setText(texts_[selected] + link_.modelName);
  setClientTwips(10380, 6360);
  move(0, 0);
}

void MDIForm1::buildMenus() {
  using platform::icon;
  QMenu* const mnuFile = menuBar()->addMenu(texts_[fileMenu]);
  mnuOpen = mnuFile->addAction(icon("open"), texts_[openMenu], QKeySequence::Open, this, &MDIForm1::openPicture);
  mnuFile->addSeparator();
  mnuPrint = mnuFile->addAction(icon("printer"), texts_[verifyMenu], this, &MDIForm1::verify);
  mnuPrint->setEnabled(false);
  connect(mnuFile, &QMenu::aboutToShow, this, [this] { findRegister(Form1::Need::Offer); });
  mnuDownload = menuBar()->addAction(texts_[downloadMenu]);
  mnuDownload->setEnabled(false);
  Q1 = menuBar()->addAction("QRCode", this, [this] { openLogoWindow().offerQrCode(); });
  QMenu* const HHHH = menuBar()->addMenu("?");
  About = HHHH->addAction(icon("about"), texts_[aboutMenu], [] { companion::showAbout(aboutBox); });
  HHHH->addSeparator();
  mnuHelp = HHHH->addAction(icon("help"), texts_[helpCaption], QKeySequence::HelpContents, this,
                            [this] { platform::openHelp(texts_.helpFile()); });
  mnuExit = menuBar()->addAction(texts_[exitMenu], this, &QWidget::close);
}

void MDIForm1::startUp() {
  status[Activity]->setText(texts_[loadingRuns]);
  askRegister(PrinterLink::Patience::Looking);
  tellObstacle(Form1::Need::Offer);
  openLogoWindow();
  status[Activity]->clear();
}

void MDIForm1::findRegister(Form1::Need need) {
  if (need == Form1::Need::Offer) {
    if (link_.isSilent())
      showRegister({});
    else if (link_.isOther())  // the right one may have taken its place
      askRegister(PrinterLink::Patience::Looking);
    return;
  }
  status[Activity]->setText(texts_[searchRuns]);
  askRegister(PrinterLink::Patience::Needed);
  status[Activity]->clear();
  tellObstacle(need);
}

void MDIForm1::askRegister(PrinterLink::Patience patience) {
  const std::optional<PrinterLink::Identification> found = [&] {
    const platform::BusyScope busy(*this, true);
    repaintNow();
    return link_.find(port_, patience);
  }();
  platform::forgetInput();
  showRegister(found.value_or(PrinterLink::Identification{}));
}

void MDIForm1::tellObstacle(Form1::Need need) {
  if (link_.isSilent())
    warn(texts_, texts_.failure(link_.outcome(), notConnected));
  else if (link_.isOther())
    boxes::information(texts_[otherRegister] +
                       (need == Form1::Need::Offer ? "\r\n" + texts_[withoutRegisterOnly] : QString()));
  else if (link_.CollegamentoEsternoNegato && need != Form1::Need::Print)
    boxes::critical("\r\n    Lo stato macchina NON consente l'abilitazione al COLLEGAMENTO ESTERNO !    \r\n\r\n    " +
                    texts_[finishOnRegister]);
}

// A register that is not there is looked for by the test print itself. Another one is known not to do.
void MDIForm1::showRegister(const PrinterLink::Identification& found) {
  const QString& name = found.reportedName;
  setWindowTitle(name.isEmpty() ? "Logo"
                                : "Logo - " + name + " - SWVersion: " + found.Identity + " - ELAVersion: " +
                                      found.ElaRelease + " - ELAFiscVersion: " + found.FiscalRelease);
  status[Connection]->setText(texts_[connected] + " : " + (name.isEmpty() ? "???? " : link_.linkedModel));
  mnuPrint->setEnabled(!link_.isOther());
}

bool MDIForm1::mayDropEntries() {
  const QStringList entries = logoWindow() == nullptr ? QStringList() : logoWindow()->unusedEntries();
  return entries.isEmpty() ||
         boxes::givesUp(texts_[notUsedYet].arg(entries.join("\r\n")), boxes::Icon::Question, texts_[warningTitle]);
}

void MDIForm1::exitCommand() {
  if (!mayDropEntries())
    return;
  hide();  // a register that is silent is waited for behind the scenes
  link_.leave(port_);
  leave();
}

Form1& MDIForm1::openLogoWindow() {
  if (logoWindow() == nullptr) {
    openChild(new Form1(*this, link_, texts_));
    connect(logoWindow(), &Form1::registerNeeded, this, &MDIForm1::findRegister);
    connect(logoWindow(), &Form1::exitAsked, this, [this] {
      if (!mayDropEntries())
        return;
      closeChild();
      status[Connection]->clear();
    });
  }
  return *logoWindow();
}

QString MDIForm1::SCEGLIFILE() {
  const QString path = boxes::openFile(mnuOpen->text(), folder_, "BitMap Files (*.bmp *.bim);;All Files (*.*)");
  if (!path.isEmpty())
    folder_ = QFileInfo(path).path();
  return path;
}

void MDIForm1::openPicture() {
  const QString path = SCEGLIFILE();
  if (path.isEmpty())
    return;  // what the window shows stays as it is
  openLogoWindow().APRIIMMAGINE(path);
}

void MDIForm1::verify() {
  if (OperazioneInCorso)
    return;
  const QScopedValueRollback running(OperazioneInCorso, true);
  findRegister(Form1::Need::Print);
  if (!link_.isChosen())
    return;  // the user has been told
  int pictures = 0;
  const int result = [&] {
    const platform::BusyScope busy(*this);
    return link_.PictureCount(pictures);
  }();
  Form1& window = openLogoWindow();
  if (pictures > 0)
    window.Print_logo(pictures);
  else
    warn(texts_, result == 0 ? texts_[noPictures] : texts_.failure(result, notConnected));
}

}  // namespace logo_loader
