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
constexpr auto processedCaption = Text{232};
constexpr auto destination = Text{234};
constexpr auto chooseConfiguration = Text{578};
constexpr auto penDriveSuffix = Text{593};
constexpr auto noDefaultDatabase = Text{604};
constexpr auto cannotBegin = Text{605};
constexpr auto pluAtStart = Text{606};
constexpr auto importBegun = Text{607};
constexpr auto chosenFile = Text{1060};
constexpr auto databaseCreated = Text{1061};
constexpr auto fromDefault = Text{1062};
constexpr auto formatSaved = Text{1063};
constexpr auto formatKept = Text{1064};
constexpr auto restLeftOut = Text{1038};
constexpr auto makeRoom = Text{1039};

constexpr int folderTreeHeight = platform::twipsToPixels(4140);
constexpr int folderTreeHeightWithFiles = platform::twipsToPixels(2565);
constexpr int importDelay = 500;
// Milliseconds between two updates of the number of imported lines. An update after every line would take longer than
// the import itself.
constexpr int countInterval = 40;

}  // namespace

struct ExchangeWindow::Mode {
  Task task;
  const char* icon;
  Caption title;
  Text pickerTitle;
  Text folderHint;
  Text buttonCaption;
  const char* helpPage = nullptr;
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

ExchangeWindow::ExchangeWindow(Session& session, Task task, QWidget* parent)
    : ImportWindow(session, parent, captionText(session.texts, modeOf(task).title), modeOf(task).icon),
      mode_(modeOf(task)),
      configurationName_(folderName(session.configurationFolder)) {
  addHelp(mode_.helpPage);
  exitAction = addExit();
  picker = new PathPicker(session, "Archivi");
  auto* pickerGroup = new QGroupBox(texts_[mode_.pickerTitle]);
  pickerGroup->setLayout(verticalLayout({picker}));
  pickerGroup->setFixedWidth(330);

  auto* layout = new QGridLayout;
  layout->addWidget(buildHeading(), 0, 0, 1, 2);
  layout->addWidget(pickerGroup, 1, 0);
  layout->addLayout(buildReportColumn(), 1, 1);
  layout->setRowStretch(1, 1);
  setContent(layout);
  adaptToMode();
  requestCloseOnEscape();

  importTimer = new QTimer(this);
  importTimer->setSingleShot(true);
  connect(importTimer, &QTimer::timeout, this, &ExchangeWindow::runImport);
  connect(picker, &PathPicker::chosenFolderChanged, this, &ExchangeWindow::prepareForChosenFolder);
  connect(picker, &PathPicker::chosenFileChanged, this, &ExchangeWindow::prepareForChosenFile);
  connect(runButton, &QPushButton::clicked, this, &ExchangeWindow::runExchange);
}

QWidget* ExchangeWindow::buildHeading() {
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon(mode_.icon).pixmap(40, 40));
  sourceCaption = new QLabel(texts_[words::chosenConfiguration]);
  sourceLabel = new companion::ElidedLabel;
  targetCaption = new QLabel(texts_[destination]);
  targetLabel = new companion::ElidedLabel;
  platform::retainSizeWhenHidden(*sourceCaption);
  platform::setBoldFont(*sourceLabel);
  platform::setBoldFont(*targetLabel);

  auto* heading = new QWidget;
  auto* layout = new QGridLayout(heading);
  layout->setContentsMargins({});
  layout->setHorizontalSpacing(14);
  const bool isSingleLine = mode_.task == Task::ImportCsv;
  layout->addWidget(picture, 0, 0, 2, 1);
  layout->addWidget(sourceCaption, 0, 1, isSingleLine ? 2 : 1, 1);
  layout->addWidget(sourceLabel, 0, 2, isSingleLine ? 2 : 1, 1);
  layout->addWidget(targetCaption, 1, 1);
  layout->addWidget(targetLabel, 1, 2);
  layout->setColumnStretch(2, 1);
  return heading;
}

QLayout* ExchangeWindow::buildReportColumn() {
  reportList = new ReportList;
  auto* reportGroup = new QGroupBox(texts_[words::report]);
  reportGroup->setLayout(verticalLayout({reportList}));
  replaceBox = new QCheckBox(texts_[replaceExisting]);
  optionsGroup = new QGroupBox(texts_[importOptions]);
  optionsGroup->setLayout(verticalLayout({replaceBox}));
  countCaption = new QLabel(texts_[processedCaption]);
  countEdit = readOnlyEdit();
  countEdit->setText("0");
  countEdit->setAlignment(Qt::AlignRight);
  countEdit->setFixedWidth(80);
  runButton = new QPushButton(platform::icon(mode_.icon), texts_.trimmed(mode_.buttonCaption));

  auto* footer = new QHBoxLayout;
  footer->addWidget(countCaption);
  footer->addWidget(countEdit);
  footer->addStretch(1);
  footer->addWidget(runButton);
  QBoxLayout* const layout = verticalLayout({reportGroup, optionsGroup});
  layout->setStretch(0, 1);
  layout->addLayout(footer);
  return layout;
}

void ExchangeWindow::adaptToMode() {
  const bool isCsvImport = mode_.task == Task::ImportCsv;
  const bool isCsvExport = mode_.task == Task::ExportCsv;
  const bool isImport = isCsvImport || mode_.task == Task::ImportConfiguration;
  const auto setControlsVisible = [](bool visible, std::initializer_list<QWidget*> controls) {
    for (QWidget* control : controls)
      control->setVisible(visible);
  };
  setControlsVisible(isCsvImport, {optionsGroup, countCaption, countEdit});
  setControlsVisible(!isCsvImport, {targetCaption, targetLabel});
  setControlsVisible(isCsvImport || isCsvExport, {picker->filesCaption, picker->fileList});
  setControlsVisible(!isCsvExport, {picker->foldersCaption, picker->folderTree});
  picker->folderTree->setToolTip(texts_[mode_.folderHint]);
  picker->folderTree->setMinimumHeight(isCsvImport ? folderTreeHeightWithFiles : folderTreeHeight);
  platform::setTextColour(*(isImport ? sourceLabel : targetLabel), platform::colours::darkBlue);
  if (isCsvImport)
    sourceCaption->setText(texts_.trimmed(chosenFile) + "           :");
  setContentSizeTwips(14700, isCsvImport ? 9000 : 7800);
}

void ExchangeWindow::prepareToShow() {
  if (mode_.task == Task::ImportCsv)
    picker->openLastArticlesFolder();
  else
    picker->open(QDir::homePath());
  (mode_.task == Task::ExportCsv ? static_cast<QWidget*>(picker->driveBox) : picker->folderTree)->setFocus();
}

void ExchangeWindow::handleCloseRequest() {
  if (importTimer->isActive()) {
    importTimer->stop();
    platform::boxes::information(texts_.trimmed(words::operationCancelled) + ".\n" + texts_[words::nothingImported]);
  }
  closeWithoutAsking();
}

void ExchangeWindow::setSourceName(const QString& name) {
  sourceName_ = name;
  sourceLabel->setText(name);
  sourceCaption->setVisible(!name.isEmpty());
}

void ExchangeWindow::prepareForChosenFolder() {
  reportList->clear();
  switch (mode_.task) {
    case Task::ExportConfiguration:
      targetLabel->setText(QDir::toNativeSeparators(picker->chosenFolder()));
      return setSourceName(configurationName_);
    case Task::ImportConfiguration:
      targetLabel->setText(texts_[words::archiveOnPc]);
      return setSourceName(folderName(picker->chosenFolder()));
    case Task::ExportCsv:
      targetLabel->setText(QDir::toNativeSeparators(picker->driveRoot()) + texts_[penDriveSuffix]);
      return setSourceName(configurationName_);
    default:
      return setSourceName({});
  }
}

void ExchangeWindow::prepareForChosenFile() {
  setSourceName(picker->chosenFileName());
  if (sourceName_.isEmpty())
    return;
  reportList->clear();
  countEdit->setText("0");
}

void ExchangeWindow::runExchange() {
  if (sourceName_.isEmpty() && mode_.task == Task::ImportCsv)
    return showNoFileChosen(texts_);
  if (sourceName_.isEmpty())
    return platform::boxes::warning(texts_[chooseConfiguration]);
  if (picker->chosenFolder().isEmpty())
    return platform::boxes::warning(texts_.trimmed(mode_.folderHint));
  runButton->setEnabled(false);
  if (mode_.task == Task::ExportConfiguration) {
    ExchangeJob(session_, *this, *reportList).exportTo(picker->chosenFolder(), sourceName_);
  } else if (mode_.task == Task::ImportConfiguration) {
    ExchangeJob(session_, *this, *reportList).importFrom(picker->chosenFolder(), sourceName_);
  } else if (mode_.task == Task::ImportCsv) {
    attemptImport(session_, traceOnly("IMPORTADBPLUBCRINCONFIGURAZIONE", "Archivi", " in modulo "), *reportList,
                  [this] { prepareImport(picker->chosenFilePath()); });
    picker->fileList->clearSelection();
  }
  picker->refresh();
  runButton->setEnabled(true);
}

// Prepares the import of a list of articles, but imports nothing yet. If the configuration has no PLU database, the
// import will create one from the default database. If the PLU database is empty, the user can choose its fields.
// runImport() later saves the new database and the chosen fields together with the PLUs.
void ExchangeWindow::prepareImport(const QString& path) {
  const QString& folder = session_.configurationFolder;
  const QString indent(7, u' ');
  importTimer->stop();
  request_ = {.path = path};
  reportList->clear();
  reportList->addLines({" ", texts_[words::fileToImport], indent + QDir::toNativeSeparators(path), " ",
                        ' ' + texts_[words::chosenConfiguration], indent + configurationName_});
  Format format;
  {
    const platform::BusyScope busy(*this);
    readArticleLines(path);  // throws if the file is unusable, before the user is asked about the format
    platform::recoverInterruptedCommit(folder);
    if (!platform::fileExists(PluFiles::path(folder)) && !useDefaultPluDatabase())
      return;
    format = openImportTarget(session_, request_).format();
  }
  const int pluCount = format.counts.front();
  reportList->addLines({" ", texts_[pluAtStart] + QString::number(pluCount)});
  if (pluCount == 0)
    choosePluFormat(format);
  importTimer->start(platform::scaledTime(importDelay));
}

bool ExchangeWindow::useDefaultPluDatabase() {
  const QString name = defaultConfigurationName(session_);
  if (name.isEmpty()) {
    reportList->addLines({" ", " ", texts_[words::notForThisModel], " ", " "});
    return false;
  }
  const QString folder = configurationFolder(name);
  if (!platform::fileExists(PluFiles::path(folder))) {
    reportList->addLines(
        {" ", " ", texts_[noDefaultDatabase], texts_[cannotBegin], " ", texts_[words::operationCancelled]});
    return false;
  }
  request_.defaultConfigurationFolder = folder;
  request_.historyLines += texts_.trimmed(databaseCreated) + " (" + texts_.trimmed(fromDefault) + ").";
  return true;
}

void ExchangeWindow::choosePluFormat(const Format& format) {
  ChosenFormat chosenFormat{.format = format, .hasStock = importsStock(session_)};
  PluFormatWindow(session_, this, chosenFormat).showModal();
  request_.historyLines += texts_.trimmed(chosenFormat.isConfirmed ? formatSaved : formatKept) + ". ";
  if (!chosenFormat.isConfirmed)
    return;
  request_.format = chosenFormat.format;
  request_.historyLines << ' ' + chosenFormat.descriptiveHistoryLine << ' ' + chosenFormat.dailyHistoryLine
                        << ' ' + chosenFormat.periodicHistoryLine;
}

void ExchangeWindow::showCount(int validCount) {
  countEdit->setText(QString::number(validCount));
  countEdit->repaint();
}

void ExchangeWindow::runImport() {
  reportList->addLines({" ", texts_[importBegun] + currentTimeText()});
  ImportRequest request = std::exchange(request_, {});
  request.replacesExisting = replaceBox->isChecked();
  QElapsedTimer countTimer;
  request.onValidLine = [&](int validCount) {
    if (countTimer.isValid() && !countTimer.hasExpired(countInterval))
      return;
    showCount(validCount);
    countTimer.start();
  };
  request.onLimitReached = [this] {
    platform::boxes::critical(texts_.lines({words::limitReached, restLeftOut}) + "\n\n" + texts_[makeRoom]);
  };
  ImportResult result;
  const bool isDone =
      attemptImport(session_, traceOnly("TRANSFDAIMPORT_PLUBCR", "R_PLUBCR", " in routine "), *reportList, [&] {
        const platform::BusyScope busy(*this);
        repaintNow();
        result = importPlu(session_, request);
      });
  picker->fileList->clearSelection();
  showCount(result.validCount);
  if (isDone)
    reportList->finish(result.refusals + summaryOf(texts_, result));
}

}  // namespace configurator
