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

QListWidgetItem* selectedItem(const QListWidget& list) {
  return list.selectedItems().value(0);
}

}  // namespace

ColumnsWindow::ColumnsWindow(Session& session, QWidget* parent, Mode mode, ColumnLayout::Source source)
    : ImportWindow(session, parent, "Import dati PLU BCR da formato Cliente", "import"),
      mode_(mode),
      source_(source),
      unusedCaption_(platform::toUpperAnsi(session.texts.trimmed(unusedColumn))) {
  menuBar()->addMenu("Comandi")->addAction("Gestione rapporti X/Z")->setEnabled(false);
  menuBar()->addAction("?")->setEnabled(false);
  addExit("Uscita");
  buildEditorGroup();
  buildImportGroup();
  setContent(verticalLayout({buildFormatGroup(), editorGroup, importGroup}));
  editorGroup->setEnabled(mode == Mode::Define);
  importGroup->setVisible(mode == Mode::Import);
}

QWidget* ColumnsWindow::buildFormatGroup() {
  constexpr std::pair<const char*, const char*> sampleEntries[] = {
      {"Numero Decimali", "2"}, {"Lunghezza Descrittore", "24"}, {"Numero Listini", "1"}, {"Lunghezza Prezzo", "6"},
      {"Link Reparto", "1"},    {"Link Logo", "N.A."},           {"Link Promo", "N.A."},  {"Flags", "N.A."}};
  constexpr int rowCount = 4;
  constexpr int middleColumn = 2;
  auto* group = new QGroupBox("Struttura di formattazione DataBase dei PLU BCR");
  auto* layout = new QGridLayout(group);
  layout->setHorizontalSpacing(20);
  for (int index = 0; const auto& [name, value] : sampleEntries) {
    const int captionColumn = index < rowCount ? 0 : middleColumn + 1;
    layout->addWidget(new QLabel(name), index % rowCount, captionColumn);
    layout->addWidget(new QLabel(value), index++ % rowCount, captionColumn + 1);
  }
  auto* notUsedLabel = new QLabel("NOT USED.");
  platform::setBoldFont(*notUsedLabel, 20);
  platform::setTextColour(*notUsedLabel, platform::colours::lightRed);
  layout->addWidget(notUsedLabel, 0, middleColumn, rowCount, 1, Qt::AlignCenter);
  layout->setColumnStretch(middleColumn, 1);
  group->setEnabled(false);
  return group;
}

void ColumnsWindow::buildEditorGroup() {
  dataTypeList = new QListWidget;
  columnList = new QListWidget;
  insertButton = new QPushButton("-->");
  insertButton->setToolTip("  Inserisci il tipo di dato selezionato  ");
  removeButton = new QPushButton("<--");
  removeButton->setToolTip("  Rimuovi il tipo di dato selezionato  ");
  headerBox = new QCheckBox("Presenza Header");
  auto* separatorBox = new QComboBox;
  separatorBox->addItem(";");
  separatorBox->setEnabled(false);
  departmentEdit = new QLineEdit;
  saveButton = new QPushButton(platform::icon("save"), "Salva struttura introdotta");
  connect(insertButton, &QPushButton::clicked, this, &ColumnsWindow::appendChosenColumn);
  connect(removeButton, &QPushButton::clicked, this, &ColumnsWindow::removeColumn);
  connect(saveButton, &QPushButton::clicked, this, &ColumnsWindow::saveColumns);

  QBoxLayout* const buttonColumn = verticalLayout({insertButton, removeButton});
  buttonColumn->insertStretch(0);
  buttonColumn->addStretch();
  QBoxLayout* const optionsLayout = verticalLayout({headerBox, new QLabel("Separatore"), separatorBox,
                                                    new QLabel("Reparto di default"), departmentEdit, saveButton});
  optionsLayout->insertStretch(optionsLayout->indexOf(saveButton));
  editorGroup = new QGroupBox("Definizione struttura dati del file Cliente da importare");
  auto* layout = new QGridLayout(editorGroup);
  layout->addWidget(new QLabel("Tipo dati"), 0, 0);
  layout->addWidget(new QLabel("Posizione nel file"), 0, 2);
  layout->addWidget(dataTypeList, 1, 0);
  layout->addLayout(buttonColumn, 1, 1);
  layout->addWidget(columnList, 1, 2);
  layout->addLayout(optionsLayout, 1, 3);
  layout->setRowMinimumHeight(1, 290);
}

void ColumnsWindow::buildImportGroup() {
  chooseFileButton = new QPushButton(platform::icon("open"), "Selezione file da importare");
  fileEdit = new QLineEdit;
  fileEdit->setEnabled(false);
  importFileButton = new QPushButton(platform::icon("import"), "Import");
  importFileButton->setEnabled(false);
  connect(chooseFileButton, &QPushButton::clicked, this, &ColumnsWindow::chooseArticleFile);
  importGroup = new QGroupBox("Import file dati");
  auto* layout = new QHBoxLayout(importGroup);
  layout->addWidget(chooseFileButton);
  layout->addWidget(fileEdit, 1);
  layout->addWidget(importFileButton);
}

bool ColumnsWindow::attempt(const char* routine, const std::function<void()>& body) {
  try {
    body();
    return true;
  } catch (const platform::RunTimeError& error) {
    boxes::critical("Errore nel modulo " + QString(routine) + " : " + platform::withLeadingBlank(error.number()) +
                    " -- " + error.description());
    report(session_, traceOnly(routine, "FlagRapporti", " in routine "), error);
    return false;
  }
}

void ColumnsWindow::prepareToShow() {
  dataTypeList->clear();
  columnList->clear();
  if (mode_ == Mode::Define)
    dataTypeList->addItem(unusedCaption_);
  else
    chooseFileButton->setFocus();
  ColumnLayout layout;
  attempt("LEGGISTRUTTURA", [&] { readColumnLayout(source_, layout); });
  headerBox->setChecked(layout.hasHeader);
  departmentEdit->setText(layout.defaultDepartment);
  for (const QString& name : layout.columns)
    columnList->addItem(name.isEmpty() ? unusedCaption_ : name);
  markEntriesUnmodified();
}

ColumnLayout ColumnsWindow::enteredLayout() const {
  ColumnLayout layout{.hasHeader = headerBox->isChecked(), .defaultDepartment = departmentEdit->text()};
  for (int row = 0; row < columnList->count(); ++row)
    layout.columns += columnList->item(row)->text();
  return layout;
}

QStringList ColumnsWindow::enteredValues() const {
  const ColumnLayout layout = enteredLayout();
  return layout.columns + QStringList{layout.defaultDepartment, QString::number(layout.hasHeader)};
}

void ColumnsWindow::appendChosenColumn() {
  const QListWidgetItem* const item = selectedItem(*dataTypeList);
  if (item == nullptr)
    return;
  columnList->addItem(item->text());
  columnList->scrollToBottom();
  if (item->text() != unusedCaption_)
    delete item;
}

void ColumnsWindow::removeColumn() {
  const QListWidgetItem* const item = selectedItem(*columnList);
  if (item != nullptr && item->text() != unusedCaption_)
    dataTypeList->addItem(item->text());
  delete item;
}

void ColumnsWindow::saveColumns() {
  if (dataTypeList->count() > 1)
    return boxes::information(texts_[placeAllData] + "\n           " + texts_[words::operationCancelled] + '.');
  if (!attempt("SCRIVISTRUTTURA", [this] { writeCustomerColumnLayout(enteredLayout()); }))
    return;
  markEntriesUnmodified();
  boxes::information(texts_[layoutSaved]);
}

void ColumnsWindow::chooseArticleFile() {
  fileEdit->setText(QDir::toNativeSeparators(boxes::chooseFile({.title = "Selezione file da IMPORTARE"}).path));
}

}  // namespace configurator
