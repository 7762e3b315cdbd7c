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

constexpr Words unknownMachine{
    "                KRV non gestito !      \r\n     Il programma non verra' eseguito !         ",
    "This register model is not handled. The program will not run."};
constexpr Words otherRegister{
    "     L'Ecr connesso non e' quello selezionato  !    \r\n     Il programma non verra' eseguito .",
    "The connected register is not the selected one. The program will not run."};
constexpr Words busyRegister{
    "     L' ECR e' occupato !\r\n     Terminare le operazioni in corso e riprovare.\r\n"
    "     Il programma non verra' eseguito .",
    "The register is busy. Finish what is in progress on it, then try again. The program will not run."};
constexpr Words noRegister{
    "     Connessione non eseguita !                  \r\n     Verificare :\r\n\r\n"
    "       - se l' Ecr sia alimentato        \r\n       - se l' Ecr sia in stato COM        \r\n"
    "       - il cavo di connessione        \r\n       - i parametri di comunicazione  \r\n\r\n"
    "    Il programma non verra' eseguito.\r\n",
    "No connection. Check that the register is on and in the COM state, the cable and the port settings. The program "
    "will "
    "not run."};

bool agrees(const QString& question, boxes::Icon sign) {
  return boxes::givesUp(question, sign, {}, boxes::Buttons::OkCancel);
}

}  // namespace

Form1::Form1(const QString& machine) : Window(Border::Dialog), link(machine) {
  setWindowTitle("Gestione DataBase aggiuntivo           " + link.NomeMacchina);
  setWindowIcon(icon("plu"));
  buildMenus();
  buildPanels();
  setClientTwips(9600, 7800);
  centreOnScreen();
  connect(&serial, &Seriale::saved, this, [this](const PortSettings& port) {
    openLink(port);
    show();
    serial.leave();
  });
}

void Form1::buildMenus() {
  const auto command = [this](const char* picture, Words caption, const char* errorWords, Work work) {
    return D1->addAction(icon(picture), texts[caption], this, [=, this] { onRegister(errorWords, work); });
  };
  D1 = menuBar()->addMenu("DataBase");
  D2 = command("register", {"Info ECR"}, "Errore in routine D2_CLICK : ", &Form1::D2_CLICK);
  D8 = D1->addAction(icon("contents"), "Info File PLU", this, &Form1::D8_CLICK);
  D1->addSeparator();
  D3 = command("settings", {"Format"}, "Errore in routine D3_CLICK : ", &Form1::D3_CLICK);
  D1->addSeparator();
  D4 = command("download", {"Salva su file", "Save on file"}, "Errore in routine D4_CLICK : ", &Form1::D4_CLICK);
  D5 = command("upload", {"Carica su ECR", "Load on ECR"}, "Errore in routine D5_CLICK : ", &Form1::D5_CLICK);

  QMenu* const P1 = menuBar()->addMenu("PLU");
  P1->addAction(texts[{"Gestione dati da file", "Management data saved on file"}])->setEnabled(false);
  P1->addSeparator();
  P4 = P1->addAction(icon("conversion"), "Conversione DB per Ricariche", this, &Form1::convertForTopUps);
  S1 = menuBar()->addAction("Serial_Port", this, &Form1::chooseSerialPort);

  QMenu* const H1 = menuBar()->addMenu("?");
  A1 = H1->addAction(icon("about"), "About", this, &Form1::showAbout);
  H1->addSeparator();
  H11 = H1->addAction(icon("help"), "Help", QKeySequence::HelpContents, this,
                      [this] { platform::openHelp(texts.helpFile()); });
  E1 = menuBar()->addAction(texts[exitCaption], this, &QWidget::close);

  S1->setVisible(false);
  for (QAction* action : {D2, D3, D4, D5, P4})
    action->setEnabled(false);  // until the register is known
}

void Form1::buildPanels() {
  auto* backdrop = new QLabel;
  backdrop->setAlignment(Qt::AlignCenter);
  backdrop->setPixmap(windowIcon().pixmap(QSize(96, 96), devicePixelRatio(), QIcon::Disabled));
  panels_->addWidget(backdrop);
  for (QWidget* panel : std::initializer_list<QWidget*>{Frame1, Frame2, Frame3, Frame4, Frame5}) {
    panel->layout()->setContentsMargins(0, 0, 0, 0);
    panels_->addWidget(panel);
  }
  Command1 = new QPushButton(icon("close"), texts[exitCaption]);
  connect(Command1, &QPushButton::clicked, this, &QWidget::close);
  connect(Frame5->Command8, &QPushButton::clicked, this, &Form1::COMMAND8_CLICK);
  connect(Frame5->Command10, &QPushButton::clicked, this, [this] {
    if (Frame5->mayGo())
      showPanel(nullptr);
  });

  setCentralWidget(new QWidget);
  auto* layout = new QVBoxLayout(centralWidget());
  layout->setContentsMargins(16, 14, 16, 14);
  layout->addWidget(panels_, 1);
  layout->addWidget(Command1, 0, Qt::AlignRight);
}

// The format screen is left by its own buttons only.
void Form1::showPanel(QWidget* panel) {
  panels_->setCurrentWidget(panel != nullptr ? panel : panels_->widget(0));
  offerCommands(panel != Frame5);
}

void Form1::offerCommands(bool offered) {
  D1->menuAction()->setEnabled(offered);
  Command1->setEnabled(offered);
}

void Form1::startUp() {
  if (!link.isManaged()) {
    boxes::information(texts.refusal(unknownMachine));
    platform::endProgram();
  }
  makePluFolder();
  findPort();
}

void Form1::findPort() {
  std::optional<PortSettings> port;
  reportingErrors("Errore in routine FORM!_LOAD : ", [&] {
    port = LEGGIINIFILE();
    S1->setVisible(!port);
    if (!port)
      port = readOwnPort();
  });
  if (!port || !openLink(*port))
    chooseSerialPort();
}

void Form1::chooseSerialPort() {
  serial.show();
  hide();
}

// The window is grey meanwhile, so that the seconds that a silent register takes are no mystery.
RegisterLink::Found Form1::ask(const std::function<RegisterLink::Found()>& question) {
  const RegisterLink::Found found = [&] {
    const platform::BusyScope busy(*this, true);
    return question();
  }();
  platform::forgetInput();
  return found;
}

// False when nothing but the program's own port can be wrong, which the user sets right here and nowhere else.
bool Form1::openLink(const PortSettings& port) {
  const RegisterLink::Found found = ask([&] { return link.APERTURABOX(port); });
  if (found != RegisterLink::Found::Chosen) {
    if (!S1->isVisible())
      refuse(found);
    link.CHIUSURABOX();
    tell(found);
    return false;
  }
  for (QAction* action : {D2, D3, P4})
    action->setEnabled(!link.keepsItsFormat());
  for (QAction* action : {D4, D5})
    action->setEnabled(true);
  return true;
}

// A register that is silent may only have its key turned, and another one its cable: the user can try again.
bool Form1::findRegister() {
  const RegisterLink::Found found = ask([this] { return link.acceptRegister(); });
  if (found != RegisterLink::Found::Chosen)
    tell(found);
  return found == RegisterLink::Found::Chosen;
}

void Form1::tell(RegisterLink::Found found) const {
  if (found == RegisterLink::Found::Other)
    boxes::information(texts[Messaggi::otherRegister]);
  else
    boxes::critical(texts[found == RegisterLink::Found::Busy ? Messaggi::busy : Messaggi::noDialogue]);
}

void Form1::refuse(RegisterLink::Found found) {
  link.CHIUSURABOX();
  if (found == RegisterLink::Found::Other)
    boxes::information(texts.refusal(otherRegister));
  else
    boxes::critical(texts.refusal(found == RegisterLink::Found::Busy ? busyRegister : noRegister));
  platform::endProgram();
}

void Form1::exitCommand() {
  if (panels_->currentWidget() == Frame5 && !Frame5->mayGo())
    return;
  link.CHIUSURABOX();
  leave();
}

void Form1::onRegister(const char* errorWords, Work work) {
  reportingErrors(errorWords, [&] {
    showPanel(nullptr);
    const platform::BusyScope busy(*this);
    if (findRegister())
      withDatabase(work);
  });
}

void Form1::withDatabase(Work work) {
  const bool isOpen = link.APERTURAMODULODBA();
  platform::forgetInput();
  if (!isOpen)
    return tell(link.EsitoDba == devices::Answer::Busy ? RegisterLink::Found::Busy : RegisterLink::Found::None);
  const auto closed = qScopeGuard([this] {
    link.CHIUSURAMODULODBA();
    platform::forgetInput();
  });
  (this->*work)();
}

void Form1::D2_CLICK() {
  const StrutturaDba& StrutturaAttuale = link.DBAControl1.Structure();
  if (!StrutturaAttuale.isInitialised())
    return boxes::information(texts[Messaggi::noStructure]);
  Frame1->showStructure(StrutturaAttuale);
  showPanel(Frame1);
  Frame1->MSFlexGrid1->setFocus();
}

void Form1::D3_CLICK() {
  if (!link.DBAControl1.Structure().isInitialised())
    boxes::information(texts[Messaggi::noStructure]);
  else if (!agrees(texts[Messaggi::formatOverData], boxes::Icon::Critical))
    return;
  toBeLost_ = {link.DBAControl1.Structure()};
  Frame5->prepare();
  showPanel(Frame5);
  Frame5->Text4->setFocus();
}

void Form1::COMMAND8_CLICK() {
  if (const QString refusal = Frame5->refusal(); !refusal.isEmpty())
    return boxes::critical(refusal, "Formattazione");
  const platform::BusyScope busy(*this);
  if (findRegister())
    withDatabase(&Form1::sendFormat);
}

// Since he was asked, another register of the same model may have been plugged in.
bool Form1::mayDropData(Words question) {
  const StrutturaDba& present = link.DBAControl1.Structure();
  if (!present.isInitialised() || toBeLost_.contains(present))
    return true;
  if (!agrees(texts[question], boxes::Icon::Critical))
    return false;
  toBeLost_ = {present};
  return true;
}

void Form1::sendFormat() {
  if (!mayDropData(Messaggi::formatOverData))
    return;
  Frame5->RIEMPISTRUTTUREPERFILE(link.StrutturaDaInviare);
  const bool done = link.format();
  if (companion::isSilence(link.EsitoDba))
    toBeLost_ += link.StrutturaDaInviare;  // which it may have taken
  platform::forgetInput();
  if (!done)
    return boxes::critical(texts[Messaggi::notFormatted] + texts.withReason(link.EsitoDba));
  boxes::information(texts[Messaggi::completed]);
  showPanel(nullptr);
}

void Form1::D4_CLICK() {
  if (!link.DBAControl1.Structure().isInitialised())
    return boxes::information(texts[Messaggi::nothingToExport]);
  showPanel(Frame3);
  offerCommands(false);
  Frame3->save(link.DBAControl1, files_);
  offerCommands(true);
}

void Form1::D5_CLICK() {
  const bool formats = !link.keepsItsFormat();
  const bool holdsData = formats ? link.DBAControl1.Structure().isInitialised() : link.DBAControl1.holdsPlus();
  if (holdsData && !agrees(texts[Messaggi::loadOverData], boxes::Icon::Exclamation))
    return;
  if (formats && !holdsData)
    boxes::information(texts[Messaggi::loadNeedsFile]);
  toBeLost_ = {link.DBAControl1.Structure()};
  const bool isNew = formats && holdsData && toRestore_.isEmpty();
  toRestore_ = files_.chooseToOpen(isNew ? FileBoxes::Proposal::None : FileBoxes::Proposal::LastChosen);
  if (toRestore_.isEmpty())
    return boxes::information(texts[Messaggi::noFileChosen]);
  if (findRegister())  // nobody knows how long the file box was open
    withDatabase(&Form1::restoreFile);
}

void Form1::restoreFile() {
  if (!mayDropData(Messaggi::loadOverData))
    return;
  showPanel(Frame4);
  offerCommands(false);
  if (Frame4->RESTOREDATIDAFILE(link, toRestore_))
    toRestore_.clear();
  offerCommands(true);
}

void Form1::D8_CLICK() {
  showPanel(nullptr);
  reportingErrors("Errore nel modulo LEGGIINFODAFILE : ", [this] {
    if (Frame2->LEGGIINFODAFILE(files_.chooseToOpen(FileBoxes::Proposal::LastChosen)))
      showPanel(Frame2);
  });
}

void Form1::convertForTopUps() {
  ConvDBRicariche(texts, this).showModal();
}

void Form1::showAbout() {
  boxes::information(texts[Messaggi::programName] + " ---- " + texts[Messaggi::version] + common::suiteVersion() +
                     "\r\n\r\n" + texts[Messaggi::controls] + "\r\n   " + DBAControl::VersionInfo());
}

}  // namespace plu_manager
