#include "configurator/import/copywindow.h"

#include <QGridLayout>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/core/messages.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/refused.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto copyAllTheSame = Text{1481};
constexpr auto replacesAll = Text{1737};

constexpr ErrorContext loading{"Form LOAD", "TransfDB", ErrorContext::Box::Routine, " Form LOAD (TransfDB) : "};
constexpr ErrorContext running{"Command1_Click", "TransfDB", ErrorContext::Box::Routine,
                               " Command1_Click (TransfDB) : "};

}  // namespace

CopyWindow::CopyWindow(Session& session, QWidget* owner)
    : ImportWindow(session, owner, " Trasferimento di un  DB PLU BCR", "duplicate"),
      sources(new QListWidget),
      source(readOnlyBox()),
      details(new ReportList),
      otherDatabases(new QGroupBox("Dati di altri DB")),
      departments(new QCheckBox("Reparti")),
      vatRates(new QCheckBox("IVA")),
      run(new QPushButton(platform::icon("duplicate"), "Esegui")),
      report(new ReportList) {
  addHelp("HelpCopiaDB.txt");
  addExit("Uscita");
  arrangeControls();
  setContentSizeTwips(15000, 6600);
  requestCloseOnEscape();
  connect(sources, &QListWidget::itemSelectionChanged, this, &CopyWindow::showSource);
  connect(run, &QPushButton::clicked, this, &CopyWindow::runCopy);
}

void CopyWindow::arrangeControls() {
  auto* active = new companion::ElidedLabel;
  active->setText("Configurazione attiva : " + folderName(session_.configurationFolder));
  platform::makeHeading(*active, 12);
  // The window is in Italian, but the warning that data will be replaced is in the user's language.
  auto* advice = new QLabel("Si consiglia di leggere attentamente l'help prima di procedere.\n" + texts_[replacesAll]);
  advice->setWordWrap(true);
  platform::setTextColour(*advice, platform::colours::quiet);
  auto* choices = new QHBoxLayout(otherDatabases);
  choices->addWidget(departments);
  choices->addWidget(vatRates);

  auto* layout = new QGridLayout;
  layout->addWidget(active, 0, 0, 1, 3);
  layout->addWidget(new QLabel("Seleziona Configurazione\n(con il DB PLU BCR da copiare)"), 1, 0);
  layout->addWidget(new QLabel("Info su DB PLU BCR"), 1, 1, Qt::AlignBottom);
  layout->addWidget(new QLabel("Rapporto"), 1, 2, Qt::AlignBottom);
  layout->addLayout(column({sources, new QLabel("Configurazione selezionata"), source}), 2, 0);
  layout->addLayout(column({details, otherDatabases}), 2, 1);
  layout->addWidget(report, 2, 2);
  layout->addWidget(advice, 3, 0, 1, 2);
  layout->addWidget(run, 3, 2, Qt::AlignRight);
  for (int index = 0; const int share : {5, 8, 7})
    layout->setColumnStretch(index++, share);
  layout->setRowStretch(2, 1);
  setContent(layout);
}

std::array<std::pair<QCheckBox*, const RecordCopy*>, 2> CopyWindow::options() const {
  return {{{departments, &departmentCopy}, {vatRates, &vatCopy}}};
}

void CopyWindow::enableOptionsFoundInAll(const QStringList& folders) {
  for (const auto& [box, copy] : options()) {
    const auto hasFile = [&file = copy->database.names.file](const QString& folder) {
      return platform::fileExists(file.pathIn(folder));
    };
    const bool possible = std::ranges::all_of(folders, hasFile);
    box->setEnabled(possible);
    box->setChecked(possible && box->isChecked());
  }
}

void CopyWindow::prepareToShow() {
  attempt(session_, loading, [this] {
    emptyStaging();
    enableOptionsFoundInAll({session_.configurationFolder});
    otherDatabases->setVisible(departments->isEnabled() || vatRates->isEnabled());
    sources->clear();
    sources->addItems(otherConfigurations(session_));
  });
  sources->setFocus();
}

void CopyWindow::showSource() {
  pluCount_ = 0;
  source->clear();
  details->clear();
  report->clear();
  if (sources->selectedItems().isEmpty())
    return;
  const QString name = sources->selectedItems().front()->text();
  const QString sourceFolder = configurationFolder(name);
  if (!platform::fileExists(datafiles::barCodePlus.pathIn(sourceFolder))) {
    departments->setChecked(false);
    vatRates->setChecked(false);
    return boxes::critical("     " + texts_[words::fileMissing]);
  }
  source->setText(name);
  attempt(session_, traceOnly("List2_Click", "TransfDB"), [&] {
    const SourceFacts facts = pluFactsOf(name);
    details->addItems(facts.lines);
    pluCount_ = facts.pluCount;
    enableOptionsFoundInAll({session_.configurationFolder, sourceFolder});
  });
}

QStringList CopyWindow::prepare(DatabaseCopy& copy) {
  const platform::BusyScope busy(*this, true);
  std::vector<const RecordCopy*> furtherDatabases;
  for (const auto& [box, records] : options())
    if (box->isChecked())
      furtherDatabases.push_back(records);
  return copy.prepare(furtherDatabases);
}

void CopyWindow::runCopy() {
  if (source->text().isEmpty())
    return boxes::information(texts_[words::noneChosen]);
  if (pluCount_ == 0)
    return boxes::information(texts_[words::databaseIsEmpty]);
  report->clear();
  DatabaseCopy copy(session_, source->text(), [this](const QStringList& lines) {
    report->addLines(lines);
    repaintNow();
  });
  try {
    const QStringList misfits = prepare(copy);
    if (!misfits.isEmpty()) {
      report->addLines(QStringList{" ", texts_[words::doesNotFit]} + misfits);
      const QString question = texts_[words::doesNotFit] + '\n' + misfits.join(u'\n') + "\n\n" + texts_[copyAllTheSame];
      if (!boxes::askToConfirm(question, boxes::Icon::Question))
        return report->addLines({" ", ' ' + texts_[words::operationCancelled]});
    }
    const platform::BusyScope busy(*this, true);
    copy.run();
    return report->add(" ");
  } catch (const Refused& refused) {
    boxes::critical(texts_[refused.reason]);
  } catch (const platform::RunTimeError& error) {
    configurator::report(session_, running, error);
  }
  report->addLines({" ", "Operazione fallita ! (" + QString::number(copy.step()) + ')'});
}

}  // namespace configurator
