#include "configurator/import/columnswindow.h"

#include <QDir>
#include <QGridLayout>
#include <QMenuBar>

#include "configurator/import/reportlist.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto cancelled = Text{563};
constexpr auto placeAllData = Text{1034};
constexpr auto layoutSaved = Text{1035};
constexpr auto unusedColumn = Text{1036};

QListWidgetItem* chosenIn(const QListWidget& list) {
  return list.selectedItems().value(0);
}

}  // namespace

ColumnsWindow::ColumnsWindow(Session& session, QWidget* owner, ModoStrutturaCliente mode, ColumnLayout::Of whose)
    : ToolWindow(session, owner, "Import dati PLU BCR da formato Cliente", "import"),
      mode_(mode),
      whose_(whose),
      unused_(platform::capitals(session.texts.trimmed(unusedColumn))) {
  menuBar()->addMenu("Comandi")->addAction("Gestione rapporti X/Z")->setEnabled(false);
  menuBar()->addAction("?")->setEnabled(false);
  C3 = addExit("Uscita");
  buildEditor();
  buildImport();
  setContent(column({buildFormat(), Frame2, Frame3}));
  Frame2->setEnabled(mode == ModoStrutturaCliente::Define);
  Frame3->setVisible(mode == ModoStrutturaCliente::Import);
}

QWidget* ColumnsWindow::buildFormat() {
  constexpr std::pair<const char*, const char*> numbers[] = {
      {"Numero Decimali", "2"}, {"Lunghezza Descrittore", "24"}, {"Numero Listini", "1"}, {"Lunghezza Prezzo", "6"},
      {"Link Reparto", "1"},    {"Link Logo", "N.A."},           {"Link Promo", "N.A."},  {"Flags", "N.A."}};
  constexpr int inColumn = 4;
  constexpr int middle = 2;
  auto* Frame1 = new QGroupBox("Struttura di formattazione DataBase dei PLU BCR");
  auto* layout = new QGridLayout(Frame1);
  layout->setHorizontalSpacing(20);
  for (int index = 0; const auto& [name, value] : numbers) {
    const int left = index < inColumn ? 0 : middle + 1;
    layout->addWidget(new QLabel(name), index % inColumn, left);
    layout->addWidget(new QLabel(value), index++ % inColumn, left + 1);
  }
  auto* Label6 = new QLabel("NOT USED.");
  platform::makeHeading(*Label6, 20);
  platform::setTextColour(*Label6, platform::colours::lightRed);
  layout->addWidget(Label6, 0, middle, inColumn, 1, Qt::AlignCenter);
  layout->setColumnStretch(middle, 1);
  Frame1->setEnabled(false);
  return Frame1;
}

void ColumnsWindow::buildEditor() {
  List1 = new QListWidget;
  List2 = new QListWidget;
  Command1 = new QPushButton("-->");
  Command1->setToolTip("  Inserisci il tipo di dato selezionato  ");
  Command2 = new QPushButton("<--");
  Command2->setToolTip("  Rimuovi il tipo di dato selezionato  ");
  Check1 = new QCheckBox("Presenza Header");
  auto* Combo1 = new QComboBox;
  Combo1->addItem(";");
  Combo1->setEnabled(false);
  Text1 = new QLineEdit;
  Command3 = new QPushButton(platform::icon("save"), "Salva struttura introdotta");
  connect(Command1, &QPushButton::clicked, this, &ColumnsWindow::Command1_Click);
  connect(Command2, &QPushButton::clicked, this, &ColumnsWindow::Command2_Click);
  connect(Command3, &QPushButton::clicked, this, &ColumnsWindow::Command3_Click);

  QBoxLayout* const moves = column({Command1, Command2});
  moves->insertStretch(0);
  moves->addStretch();
  QBoxLayout* const options =
      column({Check1, new QLabel("Separatore"), Combo1, new QLabel("Reparto di default"), Text1, Command3});
  options->insertStretch(options->indexOf(Command3));
  Frame2 = new QGroupBox("Definizione struttura dati del file Cliente da importare");
  auto* layout = new QGridLayout(Frame2);
  layout->addWidget(new QLabel("Tipo dati"), 0, 0);
  layout->addWidget(new QLabel("Posizione nel file"), 0, 2);
  layout->addWidget(List1, 1, 0);
  layout->addLayout(moves, 1, 1);
  layout->addWidget(List2, 1, 2);
  layout->addLayout(options, 1, 3);
  layout->setRowMinimumHeight(1, 290);
}

void ColumnsWindow::buildImport() {
  Command4 = new QPushButton(platform::icon("open"), "Selezione file da importare");
  Text2 = new QLineEdit;
  Text2->setEnabled(false);
  Command5 = new QPushButton(platform::icon("import"), "Import");
  Command5->setEnabled(false);
  connect(Command4, &QPushButton::clicked, this, &ColumnsWindow::Command4_Click);
  Frame3 = new QGroupBox("Import file dati");
  auto* layout = new QHBoxLayout(Frame3);
  layout->addWidget(Command4);
  layout->addWidget(Text2, 1);
  layout->addWidget(Command5);
}

bool ColumnsWindow::attempt(const char* routine, const std::function<void()>& step) {
  try {
    step();
    return true;
  } catch (const platform::RunTimeError& error) {
    boxes::critical("Errore nel modulo " + QString(routine) + " : " + platform::spaced(error.number()) + " -- " +
                    error.description());
    report(session_, traceOnly(routine, "FlagRapporti", " in routine "), error);
    return false;
  }
}

void ColumnsWindow::load() {
  List1->clear();
  List2->clear();
  if (mode_ == ModoStrutturaCliente::Define)
    List1->addItem(unused_);
  else
    Command4->setFocus();
  ColumnLayout layout;
  attempt("LEGGISTRUTTURA", [&] { LEGGISTRUTTURA(whose_, layout); });
  Check1->setChecked(layout.hasHeader);
  Text1->setText(layout.department);
  for (const QString& name : layout.columns)
    List2->addItem(name.isEmpty() ? unused_ : name);
  keepEntries();
}

ColumnLayout ColumnsWindow::chosen() const {
  ColumnLayout layout{.hasHeader = Check1->isChecked(), .department = Text1->text()};
  for (int row = 0; row < List2->count(); ++row)
    layout.columns += List2->item(row)->text();
  return layout;
}

QStringList ColumnsWindow::entries() const {
  const ColumnLayout layout = chosen();
  return layout.columns + QStringList{layout.department, QString::number(layout.hasHeader)};
}

void ColumnsWindow::Command1_Click() {
  const QListWidgetItem* const item = chosenIn(*List1);
  if (item == nullptr)
    return;
  List2->addItem(item->text());
  List2->scrollToBottom();
  if (item->text() != unused_)
    delete item;
}

void ColumnsWindow::Command2_Click() {
  const QListWidgetItem* const item = chosenIn(*List2);
  if (item != nullptr && item->text() != unused_)
    List1->addItem(item->text());
  delete item;
}

void ColumnsWindow::Command3_Click() {
  if (List1->count() > 1)
    return boxes::information(texts_[placeAllData] + "\n           " + texts_[cancelled] + '.');
  if (!attempt("SCRIVISTRUTTURA", [this] { SCRIVISTRUTTURA(chosen()); }))
    return;
  keepEntries();
  boxes::information(texts_[layoutSaved]);
}

void ColumnsWindow::Command4_Click() {
  Text2->setText(QDir::toNativeSeparators(boxes::chooseFile({.title = "Selezione file da IMPORTARE"}).path));
}

}  // namespace configurator
