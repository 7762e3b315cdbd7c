#include "configurator/import/copywindow.h"

#include <QGridLayout>

#include "companion/elidedlabel.h"
#include "configurator/configurations/archive.h"
#include "configurator/import/foldercopy.h"
#include "configurator/import/refused.h"
#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto fileMissing = Text{530};
constexpr auto cancelled = Text{563};
constexpr auto nonePicked = Text{625};
constexpr auto databaseEmpty = Text{709};
constexpr auto notHeldAsItIs = Text{1480};
constexpr auto copyAllTheSame = Text{1481};
constexpr auto replacesAll = Text{1737};

constexpr Trap loading{"Form LOAD", "TransfDB", Trap::Box::Routine, " Form LOAD (TransfDB) : "};
constexpr Trap running{"Command1_Click", "TransfDB", Trap::Box::Routine, " Command1_Click (TransfDB) : "};

}  // namespace

CopyWindow::CopyWindow(Session& session, QWidget* owner)
    : ToolWindow(session, owner, " Trasferimento di un  DB PLU BCR", "duplicate"),
      List2(new QListWidget),
      Text2(display()),
      List1(new ReportList),
      Frame1(new QGroupBox("Dati di altri DB")),
      Check1(new QCheckBox("Reparti")),
      Check2(new QCheckBox("IVA")),
      Command1(new QPushButton(platform::icon("duplicate"), "Esegui")),
      List3(new ReportList),
      C2(addHelp("HelpCopiaDB.txt")),
      C3(addExit("Uscita")) {
  layOut();
  setClientTwips(15000, 6600);
  exitOnEscape();
  connect(List2, &QListWidget::itemSelectionChanged, this, &CopyWindow::List2_Click);
  connect(Command1, &QPushButton::clicked, this, &CopyWindow::Command1_Click);
}

void CopyWindow::layOut() {
  auto* active = new companion::ElidedLabel;
  active->setText("Configurazione attiva : " + folderName(session_.configurationFolder));
  platform::makeHeading(*active, 12);
  // The rest of the window speaks Italian, and what it replaces is lost.
  auto* advice = new QLabel("Si consiglia di leggere attentamente l'help prima di procedere.\n" + texts_[replacesAll]);
  advice->setWordWrap(true);
  platform::setTextColour(*advice, platform::colours::quiet);
  auto* choices = new QHBoxLayout(Frame1);
  choices->addWidget(Check1);
  choices->addWidget(Check2);

  auto* layout = new QGridLayout;
  layout->addWidget(active, 0, 0, 1, 3);
  layout->addWidget(new QLabel("Seleziona Configurazione\n(con il DB PLU BCR da copiare)"), 1, 0);
  layout->addWidget(new QLabel("Info su DB PLU BCR"), 1, 1, Qt::AlignBottom);
  layout->addWidget(new QLabel("Rapporto"), 1, 2, Qt::AlignBottom);
  layout->addLayout(column({List2, new QLabel("Configurazione selezionata"), Text2}), 2, 0);
  layout->addLayout(column({List1, Frame1}), 2, 1);
  layout->addWidget(List3, 2, 2);
  layout->addWidget(advice, 3, 0, 1, 2);
  layout->addWidget(Command1, 3, 2, Qt::AlignRight);
  for (int index = 0; const int share : {5, 8, 7})
    layout->setColumnStretch(index++, share);
  layout->setRowStretch(2, 1);
  setContent(layout);
}

std::array<std::pair<QCheckBox*, const RecordCopy*>, 2> CopyWindow::options() const {
  return {{{Check1, &departmentCopy}, {Check2, &vatCopy}}};
}

void CopyWindow::offerOptions(const QStringList& folders) {
  for (const auto& [box, copy] : options()) {
    const auto hasFile = [&file = copy->database.names.file](const QString& folder) {
      return platform::fileExists(file.pathIn(folder));
    };
    const bool possible = std::ranges::all_of(folders, hasFile);
    box->setEnabled(possible);
    box->setChecked(possible && box->isChecked());
  }
}

void CopyWindow::load() {
  trapped(session_, loading, [this] {
    emptyStaging();
    offerOptions({session_.configurationFolder});
    Frame1->setVisible(Check1->isEnabled() || Check2->isEnabled());
    List2->clear();
    List2->addItems(copySources(session_));
  });
  List2->setFocus();
}

void CopyWindow::List2_Click() {
  TotalePluOrigine = 0;
  Text2->clear();
  List1->clear();
  List3->clear();
  if (List2->selectedItems().isEmpty())
    return;
  const QString name = List2->selectedItems().front()->text();
  const QString PercorsoOrigine = configurationFolder(name);
  if (!platform::fileExists(datafiles::barCodePlus.pathIn(PercorsoOrigine))) {
    Check1->setChecked(false);
    Check2->setChecked(false);
    return boxes::critical("     " + texts_[fileMissing]);
  }
  Text2->setText(name);
  trapped(session_, traceOnly("List2_Click", "TransfDB"), [&] {
    const SourceFacts facts = factsOf(name);
    List1->addItems(facts.lines);
    TotalePluOrigine = facts.TotalePluOrigine;
    offerOptions({session_.configurationFolder, PercorsoOrigine});
  });
}

QStringList CopyWindow::prepare(DatabaseCopy& copy) {
  const platform::BusyScope busy(*this, true);
  std::vector<const RecordCopy*> further;
  for (const auto& [box, records] : options())
    if (box->isChecked())
      further.push_back(records);
  return copy.prepare(further);
}

void CopyWindow::Command1_Click() {
  if (Text2->text().isEmpty())
    return boxes::information(texts_[nonePicked]);
  if (TotalePluOrigine == 0)
    return boxes::information(texts_[databaseEmpty]);
  List3->clear();
  DatabaseCopy copy(session_, Text2->text(), [this](const QStringList& lines) {
    List3->addLines(lines);
    repaintNow();
  });
  try {
    const QStringList misfits = prepare(copy);
    if (!misfits.isEmpty()) {
      List3->addLines(QStringList{" ", texts_[notHeldAsItIs]} + misfits);
      const QString question = texts_[notHeldAsItIs] + '\n' + misfits.join(u'\n') + "\n\n" + texts_[copyAllTheSame];
      if (!boxes::givesUp(question, boxes::Icon::Question))
        return List3->addLines({" ", ' ' + texts_[cancelled]});
    }
    const platform::BusyScope busy(*this, true);
    copy.run();
    return List3->add(" ");
  } catch (const Refused& refused) {
    boxes::critical(texts_[refused.reason]);
  } catch (const platform::RunTimeError& error) {
    report(session_, running, error);
  }
  List3->addLines({" ", "Operazione fallita ! (" + QString::number(copy.NumeroPasso()) + ')'});
}

}  // namespace configurator
