#include "configurator/import/exchangewindow.h"

#include <QDir>
#include <QElapsedTimer>
#include <QGridLayout>

#include "configurator/configurations/archive.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/import/exchangejob.h"
#include "configurator/import/pluformatwindow.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto importOptions = Text{230};
constexpr auto replaceExisting = Text{231};
constexpr auto processed = Text{232};
constexpr auto destination = Text{234};
constexpr auto chooseConfiguration = Text{578};
constexpr auto onPenDrive = Text{593};
constexpr auto noDefaultDatabase = Text{604};
constexpr auto cannotBegin = Text{605};
constexpr auto plusAtStart = Text{606};
constexpr auto begun = Text{607};
constexpr auto chosenFile = Text{1060};
constexpr auto databaseCreated = Text{1061};
constexpr auto fromDefault = Text{1062};
constexpr auto formatSaved = Text{1063};
constexpr auto formatKept = Text{1064};
constexpr auto restLeftOut = Text{1038};
constexpr auto makeRoom = Text{1039};

constexpr int foldersAlone = platform::pixels(4140);
constexpr int foldersAboveFiles = platform::pixels(2565);
constexpr int beforeImport = 500;
// Milliseconds. Showing the count for every line would take longer than importing the lines.
constexpr int betweenCounts = 40;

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
    : ImportWindow(session, owner, captionText(session.texts, modeOf(task).title), modeOf(task).icon),
      mode_(modeOf(task)),
      configuration_(folderName(session.configurationFolder)) {
  addHelp(mode_.help);
  exit = addExit();
  picker = new PlacePicker(session, "Archivi");
  auto* place = new QGroupBox(texts_[mode_.picking]);
  place->setLayout(column({picker}));
  place->setFixedWidth(330);

  auto* layout = new QGridLayout;
  layout->addWidget(buildHeading(), 0, 0, 1, 2);
  layout->addWidget(place, 1, 0);
  layout->addLayout(buildReportAndOptions(), 1, 1);
  layout->setRowStretch(1, 1);
  setContent(layout);
  adaptToMode();
  requestCloseOnEscape();

  importTimer = new QTimer(this);
  importTimer->setSingleShot(true);
  connect(importTimer, &QTimer::timeout, this, &ExchangeWindow::importPreparedPlus);
  connect(picker, &PlacePicker::chosenFolderChanged, this, &ExchangeWindow::prepareForChosenFolder);
  connect(picker, &PlacePicker::chosenFileChanged, this, &ExchangeWindow::prepareForChosenFile);
  connect(run, &QPushButton::clicked, this, &ExchangeWindow::runExchange);
}

QWidget* ExchangeWindow::buildHeading() {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon(mode_.icon).pixmap(40, 40));
  sourceCaption = new QLabel(texts_[words::chosenConfiguration]);
  source = new companion::ElidedLabel;
  targetCaption = new QLabel(texts_[destination]);
  target = new companion::ElidedLabel;
  platform::keepRoomWhenHidden(*sourceCaption);
  platform::makeHeading(*source);
  platform::makeHeading(*target);

  auto* heading = new QWidget;
  auto* layout = new QGridLayout(heading);
  layout->setContentsMargins({});
  layout->setHorizontalSpacing(14);
  const bool oneLine = mode_.task == Task::ImportCsv;
  layout->addWidget(picture, 0, 0, 2, 1);
  layout->addWidget(sourceCaption, 0, 1, oneLine ? 2 : 1, 1);
  layout->addWidget(source, 0, 2, oneLine ? 2 : 1, 1);
  layout->addWidget(targetCaption, 1, 1);
  layout->addWidget(target, 1, 2);
  layout->setColumnStretch(2, 1);
  return heading;
}

QLayout* ExchangeWindow::buildReportAndOptions() {
  report = new ReportList;
  auto* reportGroup = new QGroupBox(texts_[words::report]);
  reportGroup->setLayout(column({report}));
  replaces = new QCheckBox(texts_[replaceExisting]);
  options = new QGroupBox(texts_[importOptions]);
  options->setLayout(column({replaces}));
  countCaption = new QLabel(texts_[processed]);
  count = readOnlyBox();
  count->setText("0");
  count->setAlignment(Qt::AlignRight);
  count->setFixedWidth(80);
  run = new QPushButton(platform::icon(mode_.icon), texts_.trimmed(mode_.command));

  auto* last = new QHBoxLayout;
  last->addWidget(countCaption);
  last->addWidget(count);
  last->addStretch(1);
  last->addWidget(run);
  QBoxLayout* const layout = column({reportGroup, options});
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
  showIf(takesFile, {options, countCaption, count});
  showIf(!takesFile, {targetCaption, target});
  showIf(takesFile || driveOnly, {picker->filesCaption, picker->files});
  showIf(!driveOnly, {picker->foldersCaption, picker->folders});
  picker->folders->setToolTip(texts_[mode_.folderHint]);
  picker->folders->setMinimumHeight(takesFile ? foldersAboveFiles : foldersAlone);
  platform::setTextColour(*(imports ? source : target), platform::colours::darkBlue);
  if (takesFile)
    sourceCaption->setText(texts_.trimmed(chosenFile) + "           :");
  setContentSizeTwips(14700, takesFile ? 9000 : 7800);
}

void ExchangeWindow::prepareToShow() {
  if (mode_.task == Task::ImportCsv)
    picker->openLastArticlesFolder();
  else
    picker->open(QDir::homePath());
  (mode_.task == Task::ExportCsv ? static_cast<QWidget*>(picker->drives) : picker->folders)->setFocus();
}

void ExchangeWindow::handleCloseRequest() {
  if (importTimer->isActive()) {
    importTimer->stop();
    platform::boxes::information(texts_.trimmed(words::operationCancelled) + ".\n" + texts_[words::nothingImported]);
  }
  closeWithoutAsking();
}

void ExchangeWindow::setSourceName(const QString& name) {
  name_ = name;
  source->setText(name);
  sourceCaption->setVisible(!name.isEmpty());
}

void ExchangeWindow::prepareForChosenFolder() {
  report->clear();
  switch (mode_.task) {
    case Task::ExportConfiguration:
      target->setText(QDir::toNativeSeparators(picker->folder()));
      return setSourceName(configuration_);
    case Task::ImportConfiguration:
      target->setText(texts_[words::archiveOnPc]);
      return setSourceName(folderName(picker->folder()));
    case Task::ExportCsv:
      target->setText(QDir::toNativeSeparators(picker->driveRoot()) + texts_[onPenDrive]);
      return setSourceName(configuration_);
    default:
      return setSourceName({});
  }
}

void ExchangeWindow::prepareForChosenFile() {
  setSourceName(picker->fileName());
  if (name_.isEmpty())
    return;
  report->clear();
  count->setText("0");
}

void ExchangeWindow::runExchange() {
  if (name_.isEmpty() && mode_.task == Task::ImportCsv)
    return showNoFileChosen(texts_);
  if (name_.isEmpty())
    return platform::boxes::exclamation(texts_[chooseConfiguration]);
  run->setEnabled(false);
  if (mode_.task == Task::ExportConfiguration) {
    ExchangeJob(session_, *this, *report).exportTo(picker->folder(), name_);
  } else if (mode_.task == Task::ImportConfiguration) {
    ExchangeJob(session_, *this, *report).importFrom(picker->folder(), name_);
  } else if (mode_.task == Task::ImportCsv) {
    attemptImport(session_, traceOnly("IMPORTADBPLUBCRINCONFIGURAZIONE", "Archivi", " in modulo "), *report,
                  [this] { prepareImport(picker->chosenFilePath()); });
    picker->files->clearSelection();
  }
  picker->refresh();
  run->setEnabled(true);
  run->setFocus();
}

// Prepares the import of a list of articles, but imports nothing yet. If the configuration has no PLU database, the
// import will create one from the default database. If the PLU database is empty, the user can choose its fields.
// importPreparedPlus() later saves the new database and the chosen fields together with the PLUs.
void ExchangeWindow::prepareImport(const QString& path) {
  const QString& folder = session_.configurationFolder;
  const QString indent(7, u' ');
  importTimer->stop();
  order_ = {.path = path};
  report->clear();
  report->addLines({" ", texts_[words::fileToImport], indent + QDir::toNativeSeparators(path), " ",
                    ' ' + texts_[words::chosenConfiguration], indent + configuration_});
  Format format;
  {
    const platform::BusyScope busy(*this);
    readArticleLines(path);  // throws if the file is unusable, before the user is asked about the format
    platform::recoverInterruptedCommit(folder);
    if (!platform::fileExists(PluFiles::path(folder)) && !useDefaultPluDatabase())
      return;
    format = openImportTarget(session_, order_).format();
  }
  const int storedPlus = format.counts.front();
  report->addLines({" ", texts_[plusAtStart] + QString::number(storedPlus)});
  if (storedPlus == 0)
    letUserChoosePluFormat(format);
  importTimer->start(platform::scaledTime(beforeImport));
}

bool ExchangeWindow::useDefaultPluDatabase() {
  const QString name = defaultConfigurationName(session_);
  if (name.isEmpty()) {
    report->addLines({" ", " ", texts_[words::notForThisModel], " ", " "});
    return false;
  }
  const QString folder = configurationFolder(name);
  if (!platform::fileExists(PluFiles::path(folder))) {
    report->addLines(
        {" ", " ", texts_[noDefaultDatabase], texts_[cannotBegin], " ", texts_[words::operationCancelled]});
    return false;
  }
  order_.defaultFolder = folder;
  order_.history += texts_.trimmed(databaseCreated) + " (" + texts_.trimmed(fromDefault) + ").";
  return true;
}

void ExchangeWindow::letUserChoosePluFormat(const Format& format) {
  ChosenFormat chosen{.format = format, .withStock = importsStock(session_)};
  PluFormatWindow(session_, this, chosen).showModal();
  order_.history += texts_.trimmed(chosen.isSaved ? formatSaved : formatKept) + ". ";
  if (!chosen.isSaved)
    return;
  order_.format = chosen.format;
  order_.history << ' ' + chosen.descriptive << ' ' + chosen.daily << ' ' + chosen.periodic;
}

void ExchangeWindow::showCount(int valid) {
  count->setText(QString::number(valid));
  count->repaint();
}

void ExchangeWindow::importPreparedPlus() {
  report->addLines({" ", texts_[begun] + currentMoment()});
  ImportOrder order = std::exchange(order_, {});
  order.replaces = replaces->isChecked();
  QElapsedTimer shown;
  order.onValidLine = [&](int valid) {
    if (shown.isValid() && !shown.hasExpired(betweenCounts))
      return;
    showCount(valid);
    shown.start();
  };
  order.onFull = [this] {
    platform::boxes::critical(texts_.lines({words::limitReached, restLeftOut}) + "\n\n" + texts_[makeRoom]);
  };
  ImportResult result;
  const bool done =
      attemptImport(session_, traceOnly("TRANSFDAIMPORT_PLUBCR", "R_PLUBCR", " in routine "), *report, [&] {
        const platform::BusyScope busy(*this);
        repaintNow();
        result = importPlus(session_, order);
      });
  picker->files->clearSelection();
  showCount(result.valid);
  if (done)
    report->addLines(result.refusals + summaryOf(texts_, result));
}

}  // namespace configurator
