#include "configurator/import/columnswindow.h"

#include <QDir>
#include <QGridLayout>
#include <QMenuBar>

#include "configurator/core/messages.h"
#include "configurator/import/reportlist.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto placeAllData = Text{1034};
constexpr auto layoutSaved = Text{1035};
constexpr auto unusedColumn = Text{1036};

QListWidgetItem* chosenIn(const QListWidget& list) {
  return list.selectedItems().value(0);
}

}  // namespace

ColumnsWindow::ColumnsWindow(Session& session, QWidget* owner, Mode mode, ColumnLayout::Of whose)
    : ImportWindow(session, owner, "Import dati PLU BCR da formato Cliente", "import"),
      mode_(mode),
      whose_(whose),
      unused_(platform::capitals(session.texts.trimmed(unusedColumn))) {
  menuBar()->addMenu("Comandi")->addAction("Gestione rapporti X/Z")->setEnabled(false);
  menuBar()->addAction("?")->setEnabled(false);
  addExit("Uscita");
  buildEditor();
  buildImport();
  setContent(column({buildUnusedFormatSample(), structure, fileImport}));
  structure->setEnabled(mode == Mode::Define);
  fileImport->setVisible(mode == Mode::Import);
}

QWidget* ColumnsWindow::buildUnusedFormatSample() {
  constexpr std::pair<const char*, const char*> numbers[] = {
      {"Numero Decimali", "2"}, {"Lunghezza Descrittore", "24"}, {"Numero Listini", "1"}, {"Lunghezza Prezzo", "6"},
      {"Link Reparto", "1"},    {"Link Logo", "N.A."},           {"Link Promo", "N.A."},  {"Flags", "N.A."}};
  constexpr int inColumn = 4;
  constexpr int middle = 2;
  auto* format = new QGroupBox("Struttura di formattazione DataBase dei PLU BCR");
  auto* layout = new QGridLayout(format);
  layout->setHorizontalSpacing(20);
  for (int index = 0; const auto& [name, value] : numbers) {
    const int left = index < inColumn ? 0 : middle + 1;
    layout->addWidget(new QLabel(name), index % inColumn, left);
    layout->addWidget(new QLabel(value), index++ % inColumn, left + 1);
  }
  auto* notUsed = new QLabel("NOT USED.");
  platform::makeHeading(*notUsed, 20);
  platform::setTextColour(*notUsed, platform::colours::lightRed);
  layout->addWidget(notUsed, 0, middle, inColumn, 1, Qt::AlignCenter);
  layout->setColumnStretch(middle, 1);
  format->setEnabled(false);
  return format;
}

void ColumnsWindow::buildEditor() {
  unplaced = new QListWidget;
  columns = new QListWidget;
  insert = new QPushButton("-->");
  insert->setToolTip("  Inserisci il tipo di dato selezionato  ");
  remove = new QPushButton("<--");
  remove->setToolTip("  Rimuovi il tipo di dato selezionato  ");
  hasHeader = new QCheckBox("Presenza Header");
  auto* separator = new QComboBox;
  separator->addItem(";");
  separator->setEnabled(false);
  department = new QLineEdit;
  save = new QPushButton(platform::icon("save"), "Salva struttura introdotta");
  connect(insert, &QPushButton::clicked, this, &ColumnsWindow::appendChosenColumn);
  connect(remove, &QPushButton::clicked, this, &ColumnsWindow::removeColumn);
  connect(save, &QPushButton::clicked, this, &ColumnsWindow::saveColumns);

  QBoxLayout* const moves = column({insert, remove});
  moves->insertStretch(0);
  moves->addStretch();
  QBoxLayout* const options =
      column({hasHeader, new QLabel("Separatore"), separator, new QLabel("Reparto di default"), department, save});
  options->insertStretch(options->indexOf(save));
  structure = new QGroupBox("Definizione struttura dati del file Cliente da importare");
  auto* layout = new QGridLayout(structure);
  layout->addWidget(new QLabel("Tipo dati"), 0, 0);
  layout->addWidget(new QLabel("Posizione nel file"), 0, 2);
  layout->addWidget(unplaced, 1, 0);
  layout->addLayout(moves, 1, 1);
  layout->addWidget(columns, 1, 2);
  layout->addLayout(options, 1, 3);
  layout->setRowMinimumHeight(1, 290);
}

void ColumnsWindow::buildImport() {
  chooseFile = new QPushButton(platform::icon("open"), "Selezione file da importare");
  file = new QLineEdit;
  file->setEnabled(false);
  importFile = new QPushButton(platform::icon("import"), "Import");
  importFile->setEnabled(false);
  connect(chooseFile, &QPushButton::clicked, this, &ColumnsWindow::chooseArticleFile);
  fileImport = new QGroupBox("Import file dati");
  auto* layout = new QHBoxLayout(fileImport);
  layout->addWidget(chooseFile);
  layout->addWidget(file, 1);
  layout->addWidget(importFile);
}

bool ColumnsWindow::attempt(const char* routine, const std::function<void()>& step) {
  try {
    step();
    return true;
  } catch (const platform::RunTimeError& error) {
    boxes::critical("Errore nel modulo " + QString(routine) + " : " + platform::withBlankOrMinus(error.number()) +
                    " -- " + error.description());
    report(session_, traceOnly(routine, "FlagRapporti", " in routine "), error);
    return false;
  }
}

void ColumnsWindow::prepareToShow() {
  unplaced->clear();
  columns->clear();
  if (mode_ == Mode::Define)
    unplaced->addItem(unused_);
  else
    chooseFile->setFocus();
  ColumnLayout layout;
  attempt("LEGGISTRUTTURA", [&] { readColumnLayout(whose_, layout); });
  hasHeader->setChecked(layout.hasHeader);
  department->setText(layout.department);
  for (const QString& name : layout.columns)
    columns->addItem(name.isEmpty() ? unused_ : name);
  markEntriesUnmodified();
}

ColumnLayout ColumnsWindow::chosen() const {
  ColumnLayout layout{.hasHeader = hasHeader->isChecked(), .department = department->text()};
  for (int row = 0; row < columns->count(); ++row)
    layout.columns += columns->item(row)->text();
  return layout;
}

QStringList ColumnsWindow::enteredValues() const {
  const ColumnLayout layout = chosen();
  return layout.columns + QStringList{layout.department, QString::number(layout.hasHeader)};
}

void ColumnsWindow::appendChosenColumn() {
  const QListWidgetItem* const item = chosenIn(*unplaced);
  if (item == nullptr)
    return;
  columns->addItem(item->text());
  columns->scrollToBottom();
  if (item->text() != unused_)
    delete item;
}

void ColumnsWindow::removeColumn() {
  const QListWidgetItem* const item = chosenIn(*columns);
  if (item != nullptr && item->text() != unused_)
    unplaced->addItem(item->text());
  delete item;
}

void ColumnsWindow::saveColumns() {
  if (unplaced->count() > 1)
    return boxes::information(texts_[placeAllData] + "\n           " + texts_[words::operationCancelled] + '.');
  if (!attempt("SCRIVISTRUTTURA", [this] { writeCustomerColumnLayout(chosen()); }))
    return;
  markEntriesUnmodified();
  boxes::information(texts_[layoutSaved]);
}

void ColumnsWindow::chooseArticleFile() {
  file->setText(QDir::toNativeSeparators(boxes::chooseFile({.title = "Selezione file da IMPORTARE"}).path));
}

}  // namespace configurator
