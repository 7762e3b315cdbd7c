#include "configurator/import/copywindow.h"

#include <QGridLayout>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/invalidfile.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto copyTheRest = Text{1481};
constexpr auto otherVatRate = Text{2261};
constexpr auto replacesAll = Text{1737};

constexpr ErrorContext loadContext{"Form LOAD", "TransfDB", ErrorContext::Box::RoutineFirst,
                                   " Form LOAD (TransfDB) : "};
constexpr ErrorContext copyContext{"Command1_Click", "TransfDB", ErrorContext::Box::RoutineFirst,
                                   " Command1_Click (TransfDB) : "};

}  // namespace

CopyWindow::CopyWindow(Session& session, QWidget* parent)
    : ImportWindow(session, parent, " Trasferimento di un  DB PLU BCR", "duplicate"),
      sourceList(new platform::PickList),
      sourceEdit(readOnlyEdit()),
      detailsList(new ReportList),
      otherDatabasesGroup(new QGroupBox("Dati di altri DB")),
      departmentsBox(new QCheckBox("Reparti")),
      vatRatesBox(new QCheckBox("IVA")),
      runButton(new QPushButton(platform::icon("duplicate"), "Esegui")),
      reportList(new ReportList) {
  addHelp("HelpCopiaDB.txt");
  addExit("Uscita");
  arrangeControls();
  setContentSizeTwips(15000, 6600);
  requestCloseOnEscape();
  connect(sourceList, &platform::PickList::picked, this, &CopyWindow::showSource);
  // The user chooses a source with a click or Enter. Arrow keys and typed letters only change the selection, and the
  // former source then no longer counts as chosen. Otherwise a source that is not selected could be copied.
  connect(sourceList, &QListWidget::itemSelectionChanged, this, [this] {
    sourceEdit->clear();
    detailsList->clear();
  });
  connect(runButton, &QPushButton::clicked, this, &CopyWindow::runCopy);
}

void CopyWindow::arrangeControls() {
  auto* headingLabel = new companion::ElidedLabel;
  headingLabel->setText("Configurazione attiva : " + folderName(session_.configurationFolder));
  platform::setBoldFont(*headingLabel, 12);
  // The window is in Italian, but the warning that data will be replaced is in the user's language.
  auto* adviceLabel =
      new QLabel("Si consiglia di leggere attentamente l'help prima di procedere.\n" + texts_[replacesAll]);
  adviceLabel->setWordWrap(true);
  platform::setTextColour(*adviceLabel, platform::colours::secondaryText);
  auto* optionsLayout = new QHBoxLayout(otherDatabasesGroup);
  optionsLayout->addWidget(departmentsBox);
  optionsLayout->addWidget(vatRatesBox);

  auto* layout = new QGridLayout;
  layout->addWidget(headingLabel, 0, 0, 1, 3);
  layout->addWidget(new QLabel("Seleziona Configurazione\n(con il DB PLU BCR da copiare)"), 1, 0);
  layout->addWidget(new QLabel("Info su DB PLU BCR"), 1, 1, Qt::AlignBottom);
  layout->addWidget(new QLabel("Rapporto"), 1, 2, Qt::AlignBottom);
  layout->addLayout(verticalLayout({sourceList, new QLabel("Configurazione selezionata"), sourceEdit}), 2, 0);
  layout->addLayout(verticalLayout({detailsList, otherDatabasesGroup}), 2, 1);
  layout->addWidget(reportList, 2, 2);
  layout->addWidget(adviceLabel, 3, 0, 1, 2);
  layout->addWidget(runButton, 3, 2, Qt::AlignRight);
  for (int index = 0; const int stretch : {5, 8, 7})
    layout->setColumnStretch(index++, stretch);
  layout->setRowStretch(2, 1);
  setContent(layout);
}

std::array<std::pair<QCheckBox*, const DatabaseOption*>, 2> CopyWindow::databaseOptions() const {
  return {{{departmentsBox, &departmentsOption}, {vatRatesBox, &vatRatesOption}}};
}

void CopyWindow::updateOptions(const QStringList& folders) {
  for (const auto& [box, option] : databaseOptions()) {
    const auto hasFile = [&file = option->database.dataFile](const QString& folder) {
      return platform::fileExists(file.pathIn(folder));
    };
    const bool isAvailable = std::ranges::all_of(folders, hasFile);
    box->setEnabled(isAvailable);
    box->setChecked(isAvailable && box->isChecked());
  }
}

void CopyWindow::prepareToShow() {
  attempt(session_, loadContext, [this] {
    prepareStagingFolders();
    updateOptions({session_.configurationFolder});
    otherDatabasesGroup->setVisible(departmentsBox->isEnabled() || vatRatesBox->isEnabled());
    sourceList->clear();
    sourceList->addItems(otherConfigurations(session_));
  });
  sourceList->setFocus();
}

void CopyWindow::showSource() {
  const QList<QListWidgetItem*> selectedItems = sourceList->selectedItems();
  const QString name = selectedItems.isEmpty() ? QString() : selectedItems.front()->text();
  if (!name.isEmpty() && name == sourceEdit->text())
    return;  // Enter after a copy must not clear its report
  pluCount_ = 0;
  sourceEdit->clear();
  detailsList->clear();
  reportList->clear();
  if (name.isEmpty())
    return;
  const QString sourceFolder = configurationFolder(name);
  if (!platform::fileExists(datafiles::barCodePlu.pathIn(sourceFolder))) {
    departmentsBox->setChecked(false);
    vatRatesBox->setChecked(false);
    return boxes::critical("     " + texts_[words::fileMissing]);
  }
  sourceEdit->setText(name);
  attempt(session_, traceOnly("List2_Click", "TransfDB"), [&] {
    const PluSummary summary = readPluSummary(name);
    detailsList->addItems(summary.lines);
    pluCount_ = summary.pluCount;
    updateOptions({session_.configurationFolder, sourceFolder});
  });
}

QStringList CopyWindow::prepare(DatabaseCopy& copy) {
  const platform::BusyScope busy(*this, true);
  std::vector<const DatabaseOption*> chosenOptions;
  for (const auto& [box, option] : databaseOptions())
    if (box->isChecked())
      chosenOptions.push_back(option);
  return copy.prepare(chosenOptions);
}

void CopyWindow::runCopy() {
  if (sourceEdit->text().isEmpty())
    return boxes::information(texts_[words::noneChosen]);
  if (pluCount_ == 0)
    return boxes::information(texts_[words::databaseIsEmpty]);
  reportList->clear();
  DatabaseCopy copy(session_, sourceEdit->text(), [this](const QStringList& lines) {
    reportList->addLines(lines);
    repaintNow();
  });
  try {
    QStringList warnings = prepare(copy);
    const Text confirmation = warnings.isEmpty() ? words::goOn : copyTheRest;
    if (!warnings.isEmpty())
      warnings.prepend(texts_[words::doesNotFit]);
    if (const DistinctCodes affected = copy.departmentsWithOtherRate(); !affected.isEmpty())
      warnings << texts_[otherVatRate] << "  " + texts_.trimmed(words::departments) + " :" + affected.summary();
    if (!warnings.isEmpty()) {
      reportList->addLines(QStringList(" ") + warnings);
      if (!boxes::askToConfirm(warnings.join(u'\n') + "\n\n" + texts_[confirmation], boxes::Icon::Question))
        return reportList->addLines({" ", ' ' + texts_[words::operationCancelled]});
    }
    const platform::BusyScope busy(*this, true);
    copy.run();
    return reportList->finish({" "});
  } catch (const InvalidFile& error) {
    boxes::critical(texts_[error.reason]);
  } catch (const platform::RunTimeError& error) {
    configurator::report(session_, copyContext, error);
  }
  reportList->addLines({" ", "Operazione fallita ! (" + QString::number(copy.step()) + ')'});
}

}  // namespace configurator
