#include "configurator/import/exchangewindow.h"

#include <QDir>
#include <QElapsedTimer>
#include <QGridLayout>

#include "configurator/configurations/archive.h"
#include "configurator/import/exchangejob.h"
#include "configurator/import/pluformatwindow.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto chosenConfiguration = Text{89};
constexpr auto importOptions = Text{230};
constexpr auto replaceExisting = Text{231};
constexpr auto processed = Text{232};
constexpr auto destination = Text{234};
constexpr auto reportTitle = Text{237};
constexpr auto cancelled = Text{563};
constexpr auto chooseConfiguration = Text{578};
constexpr auto notForThisModel = Text{590};
constexpr auto onPenDrive = Text{593};
constexpr auto fileToImport = Text{603};
constexpr auto noDefaultDatabase = Text{604};
constexpr auto cannotBegin = Text{605};
constexpr auto plusAtStart = Text{606};
constexpr auto begun = Text{607};
constexpr auto theArchive = Text{1032};
constexpr auto chosenFile = Text{1060};
constexpr auto databaseCreated = Text{1061};
constexpr auto fromDefault = Text{1062};
constexpr auto formatSaved = Text{1063};
constexpr auto formatKept = Text{1064};
constexpr auto nothingImported = Text{1758};
constexpr auto limitReached = Text{878};
constexpr auto restLeftOut = Text{1038};
constexpr auto makeRoom = Text{1039};

constexpr int foldersAlone = platform::pixels(4140);
constexpr int foldersAboveFiles = platform::pixels(2565);
constexpr int beforeImport = 500;
constexpr int betweenCounts = 40;  // no eye follows more, and painting a line's number takes longer than importing it

}  // namespace

struct ExchangeWindow::Mode {
  Task task;
  const char* icon;
  Caption title;
  Text picking;
  Text folderHint;
  Text command;
  const char* help = nullptr;
};

const ExchangeWindow::Mode& ExchangeWindow::modeOf(Task task) {
  static constexpr Mode modes[] = {
      {Task::ExportConfiguration, "export", {Text{229}}, Text{238}, Text{594}, Text{135}, "HelpArchivio.txt"},
      {Task::ImportConfiguration,
       "import",
       {Text{596}, inCapitals(Text{110})},
       Text{595},
       Text{239},
       Text{597},
       "HelpArchivio.txt"},
      {Task::ExportCsv, "pendrive", {Text{1059}}, Text{238}, Text{239}, Text{598}},
      {Task::ImportCsv, "barcode", {Text{600}}, Text{599}, Text{601}, Text{597}, "HelpImpPluBcr.txt"},
  };
  return *std::ranges::find(modes, task, &Mode::task);
}

ExchangeWindow::ExchangeWindow(Session& session, Task task, QWidget* owner)
    : ToolWindow(session, owner, captionText(session.texts, modeOf(task).title), modeOf(task).icon),
      mode_(modeOf(task)),
      configuration_(folderName(session.configurationFolder)) {
  C2 = addHelp(mode_.help);
  C3 = addExit();
  picker = new PlacePicker(session, "Archivi");
  Label1 = new QGroupBox(texts_[mode_.picking]);
  Label1->setLayout(column({picker}));
  Label1->setFixedWidth(330);

  auto* layout = new QGridLayout;
  layout->addWidget(buildHeading(), 0, 0, 1, 2);
  layout->addWidget(Label1, 1, 0);
  layout->addLayout(buildReport(), 1, 1);
  layout->setRowStretch(1, 1);
  setContent(layout);
  adaptToMode();
  exitOnEscape();

  Timer1 = new QTimer(this);
  Timer1->setSingleShot(true);
  connect(Timer1, &QTimer::timeout, this, &ExchangeWindow::Timer1_Timer);
  connect(picker, &PlacePicker::folderChanged, this, &ExchangeWindow::Dir1_Change);
  connect(picker, &PlacePicker::fileChanged, this, &ExchangeWindow::File1_Click);
  connect(Command1, &QPushButton::clicked, this, &ExchangeWindow::Command1_Click);
}

QWidget* ExchangeWindow::buildHeading() {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon(mode_.icon).pixmap(40, 40));
  Label2 = new QLabel(texts_[chosenConfiguration]);
  Label3 = new companion::ElidedLabel;
  Label7 = new QLabel(texts_[destination]);
  Label8 = new companion::ElidedLabel;
  platform::keepRoomWhenHidden(*Label2);
  platform::makeHeading(*Label3);
  platform::makeHeading(*Label8);

  auto* heading = new QWidget;
  auto* layout = new QGridLayout(heading);
  layout->setContentsMargins({});
  layout->setHorizontalSpacing(14);
  const bool oneLine = mode_.task == Task::ImportCsv;
  layout->addWidget(picture, 0, 0, 2, 1);
  layout->addWidget(Label2, 0, 1, oneLine ? 2 : 1, 1);
  layout->addWidget(Label3, 0, 2, oneLine ? 2 : 1, 1);
  layout->addWidget(Label7, 1, 1);
  layout->addWidget(Label8, 1, 2);
  layout->setColumnStretch(2, 1);
  return heading;
}

QLayout* ExchangeWindow::buildReport() {
  List1 = new ReportList;
  Label4 = new QGroupBox(texts_[reportTitle]);
  Label4->setLayout(column({List1}));
  Check2 = new QCheckBox(texts_[replaceExisting]);
  Frame1 = new QGroupBox(texts_[importOptions]);
  Frame1->setLayout(column({Check2}));
  Label10 = new QLabel(texts_[processed]);
  Text1 = display();
  Text1->setText("0");
  Text1->setAlignment(Qt::AlignRight);
  Text1->setFixedWidth(80);
  Command1 = new QPushButton(platform::icon(mode_.icon), texts_.trimmed(mode_.command));

  auto* last = new QHBoxLayout;
  last->addWidget(Label10);
  last->addWidget(Text1);
  last->addStretch(1);
  last->addWidget(Command1);
  QBoxLayout* const layout = column({Label4, Frame1});
  layout->setStretch(0, 1);
  layout->addLayout(last);
  return layout;
}

void ExchangeWindow::adaptToMode() {
  const bool takesFile = mode_.task == Task::ImportCsv;
  const bool driveOnly = mode_.task == Task::ExportCsv;
  const bool imports = takesFile || mode_.task == Task::ImportConfiguration;
  const auto showIf = [](bool shown, std::initializer_list<QWidget*> controls) {
    for (QWidget* control : controls)
      control->setVisible(shown);
  };
  showIf(takesFile, {Frame1, Label10, Text1});
  showIf(!takesFile, {Label7, Label8});
  showIf(takesFile || driveOnly, {picker->Label9, picker->File1});
  showIf(!driveOnly, {picker->Label6, picker->Dir1});
  picker->Dir1->setToolTip(texts_[mode_.folderHint]);
  picker->Dir1->setMinimumHeight(takesFile ? foldersAboveFiles : foldersAlone);
  platform::setTextColour(*(imports ? Label3 : Label8), platform::colours::darkBlue);
  if (takesFile)
    Label2->setText(texts_.trimmed(chosenFile) + "           :");
  setClientTwips(14700, takesFile ? 9000 : 7800);
}

void ExchangeWindow::load() {
  if (mode_.task == Task::ImportCsv)
    picker->openLists();
  else
    picker->open(QDir::homePath());
  (mode_.task == Task::ExportCsv ? static_cast<QWidget*>(picker->Drive1) : picker->Dir1)->setFocus();
}

void ExchangeWindow::exitCommand() {
  if (Timer1->isActive()) {
    Timer1->stop();
    platform::boxes::information(texts_.trimmed(cancelled) + ".\n" + texts_[nothingImported]);
  }
  leave();
}

void ExchangeWindow::setName(const QString& name) {
  name_ = name;
  Label3->setText(name);
  Label2->setVisible(!name.isEmpty());
}

void ExchangeWindow::Dir1_Change() {
  List1->clear();
  switch (mode_.task) {
    case Task::ExportConfiguration:
      Label8->setText(QDir::toNativeSeparators(picker->folder()));
      return setName(configuration_);
    case Task::ImportConfiguration:
      Label8->setText(texts_[theArchive]);
      return setName(folderName(picker->folder()));
    case Task::ExportCsv:
      Label8->setText(QDir::toNativeSeparators(picker->drive()) + texts_[onPenDrive]);
      return setName(configuration_);
    default:
      return setName({});
  }
}

void ExchangeWindow::File1_Click() {
  setName(picker->file());
  if (name_.isEmpty())
    return;
  List1->clear();
  Text1->setText("0");
}

void ExchangeWindow::Command1_Click() {
  if (name_.isEmpty() && mode_.task == Task::ImportCsv)
    return askForFile(texts_);
  if (name_.isEmpty())
    return platform::boxes::exclamation(texts_[chooseConfiguration]);
  Command1->setEnabled(false);
  if (mode_.task == Task::ExportConfiguration) {
    ExchangeJob(session_, *this, *List1).exportTo(picker->folder(), name_);
  } else if (mode_.task == Task::ImportConfiguration) {
    ExchangeJob(session_, *this, *List1).importFrom(picker->folder(), name_);
  } else if (mode_.task == Task::ImportCsv) {
    tryImport(session_, traceOnly("IMPORTADBPLUBCRINCONFIGURAZIONE", "Archivi", " in modulo "), *List1,
              [this] { ImportaDbPluBCRinConfigurazione(picker->takeList()); });
    picker->File1->clearSelection();
  }
  picker->refresh();
  Command1->setEnabled(true);
  Command1->setFocus();
}

// Writes nothing: the default database and the format go into the configuration with the PLUs, or not at all.
void ExchangeWindow::ImportaDbPluBCRinConfigurazione(const QString& path) {
  const QString& folder = session_.configurationFolder;
  const QString indent(7, u' ');
  Timer1->stop();
  order_ = {.path = path};
  List1->clear();
  List1->addLines({" ", texts_[fileToImport], indent + QDir::toNativeSeparators(path), " ",
                   ' ' + texts_[chosenConfiguration], indent + configuration_});
  Format format;
  {
    const platform::BusyScope busy(*this);
    readCustomerFile(path);  // a useless one is not worth a question about the format
    platform::finishReplacing(folder);
    if (!platform::fileExists(PluFiles::path(folder)) && !findDefaultDatabase())
      return;
    format = plusBefore(session_, order_).format();
  }
  const int TotalePluConfigurazione = format.counts.front();
  List1->addLines({" ", texts_[plusAtStart] + QString::number(TotalePluConfigurazione)});
  if (TotalePluConfigurazione == 0)
    askFormat(format);
  Timer1->start(platform::scaledTime(beforeImport));
}

bool ExchangeWindow::findDefaultDatabase() {
  const QString name = defaultConfiguration(session_);
  if (name.isEmpty()) {
    List1->addLines({" ", " ", texts_[notForThisModel], " ", " "});
    return false;
  }
  const QString folder = configurationFolder(name);
  if (!platform::fileExists(PluFiles::path(folder))) {
    List1->addLines({" ", " ", texts_[noDefaultDatabase], texts_[cannotBegin], " ", texts_[cancelled]});
    return false;
  }
  order_.defaultFolder = folder;
  order_.history += texts_.trimmed(databaseCreated) + " (" + texts_.trimmed(fromDefault) + ").";
  return true;
}

void ExchangeWindow::askFormat(const Format& format) {
  ParametriFormatoPluBcr parameters{.format = format, .ConGiacenza = importsStock(session_)};
  PluFormatWindow(session_, this, parameters).showModal();
  order_.history += texts_.trimmed(parameters.Salvati ? formatSaved : formatKept) + ". ";
  if (!parameters.Salvati)
    return;
  order_.format = parameters.format;
  order_.history << ' ' + parameters.RiepilogoDescrittiva << ' ' + parameters.RiepilogoGiornaliero
                 << ' ' + parameters.RiepilogoPeriodico;
}

void ExchangeWindow::showCount(int valid) {
  Text1->setText(QString::number(valid));
  Text1->repaint();
}

void ExchangeWindow::Timer1_Timer() {
  List1->addLines({" ", texts_[begun] + currentMoment()});
  ImportOrder order = std::exchange(order_, {});
  order.replaces = Check2->isChecked();
  QElapsedTimer shown;
  order.counted = [&](int valid) {
    if (shown.isValid() && !shown.hasExpired(betweenCounts))
      return;
    showCount(valid);
    shown.start();
  };
  order.full = [this] {
    platform::boxes::critical(texts_.lines({limitReached, restLeftOut}) + "\n\n" + texts_[makeRoom]);
  };
  ImportResult result;
  const bool done = tryImport(session_, traceOnly("TRANSFDAIMPORT_PLUBCR", "R_PLUBCR", " in routine "), *List1, [&] {
    const platform::BusyScope busy(*this);
    repaintNow();
    result = TRANSFDAIMPORT_PLUBCR(session_, order);
  });
  picker->File1->clearSelection();
  showCount(result.valid);
  if (done)
    List1->addLines(result.refusals + summaryOf(texts_, result));
}

}  // namespace configurator
