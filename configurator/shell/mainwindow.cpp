#include "configurator/shell/mainwindow.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QMenuBar>

#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/shell/aboutwindow.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/commandbutton.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/startup.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto presetsNotWritten = Text{1300};

using platform::boxes::Buttons;
using platform::boxes::Icon;
using platform::boxes::Reply;

QLabel* quietLabel() {
  auto* label = new QLabel;
  platform::setTextColour(*label, platform::colours::quiet);
  return label;
}

QLabel* largeLabel() {
  auto* label = new QLabel;
  platform::makeHeading(*label, 12);
  return label;
}

// A double click clears it, also one below the last line.
class InformationList : public platform::LogList {
 protected:
  void mouseDoubleClickEvent(QMouseEvent*) override { clear(); }
};

// Pointer and notice that ask for patience, put right however the step ends.
class Patience {
 public:
  explicit Patience(Main& window) : busy_(window), notice_(window.Text6) {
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

constexpr int closeCommand = 4;
constexpr int penDriveCommand = 13;

}  // namespace

// In the order in which they stand in their group.
constexpr Main::Command Main::commands[] = {
    {5, "open", Data, AzioneRichiesta::Open},
    {closeCommand, "close", Data},
    {penDriveCommand, "pendrive", Data, std::monostate(), common::PenDrive},
    {0, "grid", Data, Editor::AllDBinGrid},
    {1, "receipt", Data, Editor::LayoutSC},
    {2, "settings", Data, Editor::AltreImpostazioni},
    {3, "keyboard", Data, Editor::Tastiera},
    {9, "plu", Data, Editor::DBPluIndAccGrid, common::Touch},

    {10, "import", Exchange, Editor::Archivi},
    {11, "export", Exchange, AzioneRichiesta::Export},
    {14, "barcode", Exchange, AzioneRichiesta::ImportCsv},
    {15, "barcode", Exchange, AzioneRichiesta::ImportArchive, 0, common::International},

    {6, "new", Miscellanea, &ConfigurationPanel::AggancioNuovoCliente},
    {7, "duplicate", Miscellanea, AzioneRichiesta::Duplicate},
    {8, "delete", Miscellanea, AzioneRichiesta::Delete},

    {0, "department", Databases, Editor::DbReparti},
    {1, "plu", Databases, Editor::DBPluInterni},
    {9, "barcode", Databases, Editor::DbPlu},
    {4, "group", Databases, Editor::DBGruppiMerce, common::MerchandiseGroups},
    {3, "vat", Databases, Editor::DBIva},
    {2, "payment", Databases, Editor::DBPagamenti},
    {5, "discount", Databases, Editor::DBScontiMagg},
    {6, "hours", Databases, Editor::DBOrari},
    {15, "operator", Databases, Editor::DBOperatori, common::CustomerDatabases},
    {7, "customer", Databases, Editor::DBContoClienti, common::CustomerDatabases},
    {16, "promotion", Databases, Editor::DBPromozioni, common::CustomerDatabases},
    {17, "ticket", Databases, Editor::DBTickets, common::CustomerDatabases},

    {10, "receipt", Settings, Editor::LayoutSC},
    {11, "keyboard", Settings, Editor::Tastiera},
    {12, "settings", Settings, Editor::AltreImpostazioni},
    {18, "operator", Settings, Editor::PermessiLivelli, common::ParameterTables},
    {19, "grid", Settings, Editor::PermessiTabelle, common::ParameterTables},
    {20, "notes", Settings, Editor::PermessiVarianti, common::ParameterTables},

    {13, "download", Transfers, &ConfigurationPanel::ScaricaConfigurazioneDaECR},
    {14, "upload", Transfers, AzioneRichiesta::LoadRegister},
    {8, "barcode", Transfers, AzioneRichiesta::LoadChosenPlu},
};

Main::Main(Session& session, Additions additions)
    : Window(Border::Sizable), session_(session), additions_(std::move(additions)) {
  buildMenus();
  buildFileCommands();
  buildRegisterCommands();
  Frame6 = new PenDrivePanel(session_);
  connect(Frame6->Command7, &QPushButton::clicked, this, &Main::Command7_Click);
  connect(Frame6->Command8, &QPushButton::clicked, this, &Main::Command8_Click);

  pages_ = new QStackedWidget;
  for (QWidget* page : std::initializer_list<QWidget*>{SSTab1, Frame12, Frame6})
    pages_->addWidget(page);
  auto* content = new QWidget;
  auto* rows = new QVBoxLayout(content);
  rows->addWidget(buildStatus());
  rows->addWidget(pages_);
  rows->addWidget(buildInformation(), 1);
  setCentralWidget(content);
  if (additions_.configurations) {
    Frame3 = additions_.configurations(session_, *this);
    pages_->addWidget(Frame3);
  }
  MultiLingua();

  connect(&session_.log, &Log::listed, this, [this](const QString& line) {
    if (line.isEmpty())
      List1->selectLast();
    else
      List1->add(line);
  });
  connect(&session_.link(), &Link::stateChanged, this, &Main::refresh);
  connect(&session_.link(), &Link::keyTurned, this, [this](int position) {
    Picture2->setColour(position == 1 ? platform::colours::lightGreen : platform::colours::lightRed);
  });

  List1->add(session_.ModelloCorrente);
  refresh();
  if (Frame3 != nullptr && Frame3->isEmpty())
    SSTab1->setCurrentIndex(Miscellanea);  // nothing to open yet: a new configuration comes first
  setWindowIcon(platform::icon("register"));
  setClientTwips(14700, 9300);
  centreOnScreen();
}

void Main::buildMenus() {
  QMenu* help = menuBar()->addMenu("?");
  M51 = help->addAction(platform::icon("about"), {}, this, [this] { frmAbout(session_, this).showModal(); });
  help->addSeparator();
  M52 = help->addAction(platform::icon("help"), {}, this, [this] {
    if (!APRIHELP(session_.language))
      platform::boxes::information(session_.texts[Text{575}]);
  });
  M6 = menuBar()->addAction({}, this, &Main::M6_Click);
  Text6 = largeLabel();
  Text6->setContentsMargins(0, 0, 12, 0);
  Text6->hide();
  menuBar()->setCornerWidget(Text6);
}

// Configuration and link, always in sight.
QWidget* Main::buildStatus() {
  Text4 = largeLabel();
  Shape4 = new platform::Lamp;
  Shape4->setColour(platform::colours::lightGreen);
  Text5 = quietLabel();
  Frame2 = buildLink();

  auto* line = new QFrame;
  line->setFixedWidth(1);
  platform::setBackground(*line, palette().color(QPalette::Midlight));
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

QWidget* Main::buildLink() {
  Picture2 = new platform::Lamp;
  linkCaption_ = largeLabel();
  Label2 = largeLabel();
  Text1 = quietLabel();
  Command10 = new QPushButton;
  Command11 = new QPushButton;
  connect(Command10, &QPushButton::clicked, this, &Main::Command10_Click);
  connect(Command11, &QPushButton::clicked, this, &Main::COMMAND1_CLICK);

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
void Main::buildCommands(Group group, QWidget& frame, int columns) {
  const int height = group < Databases ? 96 : 46;  // the pages for the work on files have room
  std::vector<QPushButton*> offered;
  for (const Command& command : commands) {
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

void Main::buildFileCommands() {
  SSTab1 = new QTabWidget;
  for (const Group group : {Data, Exchange, Miscellanea}) {
    auto* page = new QWidget;
    buildCommands(group, *page, 3);
    SSTab1->addTab(page, QString());
  }
}

void Main::buildRegisterCommands() {
  const TestiLingua& texts = session_.texts;
  auto* databases = new QGroupBox(texts[Text{122}]);
  auto* settings = new QGroupBox(texts[Text{1202}]);
  auto* transfers = new QGroupBox(texts[Text{401}]);
  buildCommands(Databases, *databases, 4);
  buildCommands(Settings, *settings, session_.has(common::ParameterTables) ? 2 : 1);
  buildCommands(Transfers, *transfers, 1);

  Label8 = largeLabel();
  Label9 = quietLabel();
  Label10 = largeLabel();
  platform::setTextColour(*Label10, QColor(0xb4, 0x53, 0x09));
  auto* facts = new QHBoxLayout;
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

QWidget* Main::buildInformation() {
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

void Main::MultiLingua() {
  const TestiLingua& texts = session_.texts;
  const auto trimmed = [&texts](Text entry) { return texts.trimmed(entry); };
  const auto database = [&texts](Text entry) { return "DB " + texts.trimmed(entry); };
  const QString model = session_.model != nullptr ? session_.model->title() : session_.ModelloCorrente;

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
      {linkCaption_, "text", texts[Text{63}] + " :"},
      {Text6, "text", trimmed(Text{81})},
      {Label8, "text", model},
      {Label10, "text", texts[Text{66}]},
      {List1, "toolTip", texts[Text{126}]},
      {Command10, "text", trimmed(Text{127})},
      {Command10, "toolTip", texts[Text{129}]},
      {Command11, "text", trimmed(Text{128})},
      {Command11, "toolTip", texts[Text{130}]},

      {Command4[0], "text", texts[Text{122}]},
      {Command4[1], "text", trimmed(Text{95})},
      {Command4[1], "toolTip", texts[Text{97}]},
      {Command4[2], "text", trimmed(Text{93})},
      {Command4[3], "text", trimmed(Text{8})},
      {Command4[3], "toolTip", texts[Text{96}]},
      {Command4[4], "text", trimmed(Text{98})},
      {Command4[4], "toolTip", texts[Text{99}]},
      {Command4[5], "text", trimmed(Text{100})},
      {Command4[5], "toolTip", texts[Text{104}]},
      {Command4[6], "text", trimmed(Text{101})},
      {Command4[6], "toolTip", texts[Text{105}]},
      {Command4[7], "text", trimmed(Text{102})},
      {Command4[7], "toolTip", texts[Text{106}]},
      {Command4[8], "text", trimmed(Text{103})},
      {Command4[8], "toolTip", texts[Text{107}]},
      {Command4[9], "text", texts[Text{14}]},
      {Command4[10], "text", trimmed(Text{110})},
      {Command4[10], "toolTip", texts[Text{108}]},
      {Command4[11], "text", texts[Text{1203}]},
      {Command4[11], "toolTip", texts[Text{109}]},
      {Command4[13], "text", trimmed(Text{1143})},
      {Command4[13], "toolTip", texts[Text{1144}]},
      {Command4[14], "text", trimmed(Text{112})},
      {Command4[15], "text", texts[Text{1204}]},
      {Command4[15], "toolTip", texts[Text{1205}]},

      {Command5[0], "text", database(Text{45})},
      {Command5[1], "text", database(Text{115})},
      {Command5[2], "text", database(Text{118})},
      {Command5[3], "text", database(Text{116})},
      {Command5[4], "text", database(Text{117})},
      {Command5[5], "text", database(Text{123})},
      {Command5[6], "text", database(Text{120})},
      {Command5[7], "text", database(Text{121})},
      {Command5[8], "text", trimmed(Text{137})},
      {Command5[9], "text", database(Text{48})},
      {Command5[10], "text", trimmed(Text{95})},
      {Command5[11], "text", trimmed(Text{8})},
      {Command5[12], "text", trimmed(Text{93})},
      {Command5[13], "text", trimmed(Text{124})},
      {Command5[13], "toolTip", texts[Text{133}]},
      {Command5[14], "text", trimmed(Text{125})},
      {Command5[14], "toolTip", texts[Text{134}]},
      {Command5[15], "text", database(Text{119})},
      {Command5[16], "text", database(Text{131})},
      {Command5[17], "text", database(Text{132})},
      {Command5[18], "text", trimmed(Text{1126}) + " (" + trimmed(Text{46}) + ')'},
      {Command5[19], "text", trimmed(Text{1125})},
      {Command5[20], "text", trimmed(Text{1131})},
  };
  for (const auto& [control, property, text] : captions)
    control->setProperty(property, text);

  SSTab1->setTabText(Data, texts[Text{1160}]);
  SSTab1->setTabText(Exchange, "Import / Export");
  SSTab1->setTabText(Miscellanea, texts[Text{457}]);
  for (const Group page : {Data, Exchange, Miscellanea})
    SSTab1->setTabToolTip(page, "   " + texts[Text{1032}] + "   ");
  for (const Command& command : commands)
    if (!isBuilt(command))
      button(command)->setToolTip(texts[Text{1201}]);
}

QPushButton*& Main::button(const Command& command) {
  const auto index = std::size_t(command.index);
  return command.group < Databases ? Command4[index] : Command5[index];
}

// The touch models have their keys edited in a window of their own.
Editor Main::forModel(Editor editor) const {
  return editor == Editor::Tastiera && session_.has(common::TouchKeyTable) ? Editor::TastiereCall : editor;
}

bool Main::isOffered(const Command& command) const {
  return session_.isAmong(command.onlyFor) && (command.notFor == 0 || !session_.isAmong(command.notFor));
}

bool Main::isBuilt(const Command& command) const {
  if (const auto* editor = std::get_if<Editor>(&command.does))
    return additions_.editors.contains(forModel(*editor));
  if (const auto* action = std::get_if<AzioneRichiesta>(&command.does))
    return Frame3 != nullptr && Frame3->isBuilt(*action);
  return std::holds_alternative<std::monostate>(command.does) || Frame3 != nullptr;
}

bool Main::isReady(const Command& command) const {
  if (command.group >= Databases)
    return session_.link().isUp() && (command.group != Transfers || !session_.SoloVisualizzazione);
  const bool open = !configuration_.isEmpty();
  switch (command.index) {
    case 0:
    case closeCommand:
      return open;
    case 1:
    case 2:
      return open && !session_.FlagPenDrive;
    case 3:
      return open && !lacksKeyTable();
    case 9:
      return open && lacksKeyTable();
    case 5:
    case 7:
    case 8:
    case 11:
      return !open && !Frame3->isEmpty();
    default:
      return !open;
  }
}

// The open configuration of a touch model then has its indirect-access keys edited in a grid instead.
bool Main::lacksKeyTable() const {
  const QString& folder = session_.PercorsoConfigurazione;
  return session_.has(common::Touch) && !session_.FlagPenDrive &&
         !(platform::fileExists(folder + "/Descr.PIA") && platform::fileExists(folder + "/Descr.TAS"));
}

void Main::refresh() {
  const TestiLingua& texts = session_.texts;
  const Link& link = session_.link();
  const bool onRegister = session_.ModalitaSuEcr;
  const bool choosing = Frame3 != nullptr && session_.azione != AzioneRichiesta::None;
  const bool open = !configuration_.isEmpty();

  M6->setEnabled(!onRegister && !(open && session_.FlagPenDrive));
  const QString configuration = session_.FlagPenDrive ? "SET 345." : configuration_;
  Text4->setText(texts.trimmed(Text{87}) + ' ' + (configuration.isEmpty() ? "?????" : configuration));
  Shape4->setVisible(open);
  Text5->setText(texts.trimmed(onRegister ? Text{622} : session_.FlagPenDrive ? Text{1152} : Text{88}));

  Picture2->setColour(link.isUp() ? platform::colours::lightGreen : platform::colours::lightRed);
  Label2->setText(texts[link.isUp() ? Text{165} : Text{80}]);
  Text1->setVisible(link.isOpen());
  Text1->setText(link.EtichettaEcr().trimmed() + " - " + link.transport() + "  -  " + session_.port.ImpostazioniPorta);
  Command10->setEnabled(!onRegister && !open && !choosing && !choosingPenDrive_);
  Command11->setEnabled(onRegister && !choosing);

  const RegisterFacts& facts = session_.facts;
  Label9->setText("ELA FISC = " + facts.ReleaseFiscaleEcr + " ELA GEST = " + facts.ReleaseGestionaleEcr + "   " +
                  facts.ReleaseEcr);
  Label10->setVisible(session_.SoloVisualizzazione);
  for (const Command& command : commands)
    button(command)->setEnabled(isOffered(command) && isBuilt(command) && isReady(command));

  if (choosingPenDrive_)
    pages_->setCurrentWidget(Frame6);
  else if (choosing)
    pages_->setCurrentWidget(Frame3);
  else
    pages_->setCurrentWidget(onRegister ? Frame12 : SSTab1);
}

void Main::setConfiguration(const QString& name) {
  configuration_ = name;
  refresh();
  Command4[name.isEmpty() ? 5 : 0]->setFocus();  // what comes next
}

void Main::run(const Command& command) {
  if (const auto* editor = std::get_if<Editor>(&command.does))
    open(forModel(*editor));
  else if (const auto* action = std::get_if<AzioneRichiesta>(&command.does))
    Frame3->choose(*action);
  else if (const auto* request = std::get_if<void (ConfigurationPanel::*)()>(&command.does))
    (Frame3->**request)();
  else if (command.index == penDriveCommand)
    openPenDrivePanel();
  else if (command.index == closeCommand)
    closeConfiguration();
  refresh();
}

void Main::open(Editor editor) {
  const EditorOpening& opening = openingOf(editor);
  const auto factory = additions_.editors.find(editor);
  if (factory == additions_.editors.end())
    return platform::boxes::information(session_.texts[Text{1201}]);
  trapped(session_, {.name = opening.name, .module = "Main"}, [&] {
    const Refusal refusal = opening.prepare != nullptr ? opening.prepare(session_) : Refusal{};
    if (!refusal.text.isEmpty()) {
      platform::boxes::show(refusal.text, refusal.icon);
      return;
    }
    const Patience patience(*this);
    session_.CodiceChiamante = opening.CodiceChiamante;
    setEnabled(false);
    Window* window = nullptr;
    try {
      window = factory->second(session_, this);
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

void Main::editorClosed() {
  session_.CodiceChiamante = caller::none;
  if (session_.modoTrasferimento == ModoTrasferimento::EDITOR_IMPOSTAZIONI)
    session_.modoTrasferimento = ModoTrasferimento::Idle;
  setEnabled(true);
  activateWindow();
  if (Frame3 != nullptr)
    Frame3->AGGIORNAELENCO();  // an import or a transfer may have changed it
  refresh();
}

void Main::Command10_Click() {
  session_.DatiInviatiEcr = false;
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
  if (opening.accepted)
    Command5[0]->setFocus();
  else if (!opening.refusal.text.isEmpty())
    platform::boxes::show(opening.refusal.text, opening.refusal.icon);
}

void Main::COMMAND1_CLICK() {
  const WorkEnd end = finishRegisterWork();
  {
    const Patience patience(*this);
    session_.link().close();
    platform::forgetInput();
  }
  session_.DatiInviatiEcr = false;
  if (end == WorkEnd::NotConfirmed)
    platform::boxes::exclamation(session_.texts.lines({Text{1208}, Text{1209}}));
  else if (end == WorkEnd::Confirmed && session_.has(common::Touch))
    platform::boxes::information(session_.texts.lines({Text{623}, Text{624}}), "Warning");
}

Main::WorkEnd Main::finishRegisterWork() {
  const Trap trap{.name = "CHIUDILAVOROECR", .module = "Main"};
  return trapped(session_, trap, WorkEnd::NotConfirmed, [this] {
    const platform::BusyScope busy(*this, true);
    if (!session_.link().wantsClosingStep())
      return WorkEnd::NotNeeded;
    const GestioneDaFile notice(session_, *this, Text{52}, GestioneDaFile::Life::Moving);
    return session_.link().CHIUDILAVOROECR() ? WorkEnd::Confirmed : WorkEnd::NotConfirmed;
  });
}

void Main::openPenDrivePanel() {
  choosingPenDrive_ = session_.FlagPenDrive = true;
  const Patience patience(*this);
  Frame6->search();
}

void Main::Command7_Click() {
  const TestiLingua& texts = session_.texts;
  const QString folder = Frame6->folder();
  if (folder.isEmpty())
    return platform::boxes::information(texts[Text{240}]);
  const QString question = texts.lines({Text{1146}, Text{1147}}) + "\n\n" + texts[Text{562}];
  if (platform::boxes::show(question, Icon::Exclamation, Buttons::YesNo, "  PenDrive USB") != Reply::Yes)
    return;
  int error = 0;
  {
    const Patience patience(*this);
    error = readPenDrive(session_, folder);
    platform::forgetInput();
  }
  if (error != 0)
    return platform::boxes::critical("  Errore in fase di accesso alla PenDrive :" + platform::spaced(error));
  choosingPenDrive_ = false;
  setConfiguration(folder);
}

void Main::Command8_Click() {
  choosingPenDrive_ = session_.FlagPenDrive = false;
  refresh();
}

// False when the user's changes are not on the pen drive yet; the configuration then stays open for another try.
bool Main::closeConfiguration() {
  if (session_.FlagPenDrive) {
    if ((session_.FileUsbModificati || session_.FileTastiereModificati) && !writeBack())
      return false;
    session_.FlagPenDrive = session_.FileUsbModificati = session_.FileTastiereModificati = false;
  }
  List1->clear();
  setConfiguration({});
  return true;
}

// True also when the user gives the changes up.
bool Main::writeBack() {
  const TestiLingua& texts = session_.texts;
  const QString question = texts.lines({Text{1148}, Text{1149}}) + "\n\n" + texts[Text{562}];
  if (platform::boxes::show(question, Icon::Information, Buttons::YesOrGiveUp, "  PenDrive USB") != Reply::Yes)
    return true;
  if (!platform::folderExists(session_.CartellaPenDrive)) {
    platform::boxes::critical(texts.lines({Text{1150}, Text{1151}}) + "\n\n" + texts[Text{640}]);
    return false;
  }
  static constexpr int notConverted = -2;
  const int error = trapped(session_, {.name = "COMMAND4_Click", .module = "Main", .where = " in modulo "}, -1, [this] {
    const platform::BusyScope busy(*this);
    const GestioneDaFile notice(session_, *this, Text{52});
    if (additions_.RICONVERTIDATI && !additions_.RICONVERTIDATI(session_))
      return notConverted;
    return COPIAFILEUSBWORK(session_, Direction::ToPenDrive);
  });
  platform::forgetInput();
  if (error > 0)
    platform::boxes::critical("  Errore in fase di accesso alla PenDrive :" + platform::spaced(error));
  else if (error == notConverted)
    platform::boxes::critical(texts[presetsNotWritten], " PenDrive");
  else if (error == 0)
    platform::boxes::information(texts[Text{728}], " PenDrive");
  return error == 0;
}

// Leaving the program is also leaving the register or the pen drive.
void Main::exitCommand() {
  if (session_.ModalitaSuEcr)
    COMMAND1_CLICK();
  if (!session_.FlagPenDrive || closeConfiguration())
    M6_Click();
}

void Main::M6_Click() {
  SCRIVIFILECONFIGURAZIONE(session_);
  platform::endProgram();
}

// Two switches for those who know them; nothing shows them.
bool Main::keyPreview(QKeyEvent* event) {
  if (event->modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier)) {
    if (event->key() == Qt::Key_Z)
      session_.IgnoraStatoEcr = !session_.IgnoraStatoEcr;
    else if (event->key() == Qt::Key_L)
      session_.TracciaLan = !session_.TracciaLan;
  }
  return false;
}

}  // namespace configurator
