#include "configurator/import/columnmappingeditor.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>
#include <limits>

#include "configurator/core/rules.h"
#include "configurator/import/reportlist.h"
#include "platform/boxes.h"
#include "platform/enteredvalues.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

enum class Requirement {
  Optional,
  DefaultAllowed,  // marked as required, although a default value can replace it
  Required,
};

struct ColumnMappingRow {
  std::size_t index;  // index of the row's box in `columnEdits`
  const char* caption;
  qint16 ColumnMapping::*column = nullptr;  // null: the row is only shown
  const char* faultCaption = caption;
  Requirement requirement = Requirement::Optional;
};

constexpr ColumnMappingRow rows[] = {
    {0, "Tipo barcode", &ColumnMapping::type, "Tipo Barcode", Requirement::DefaultAllowed},
    {1, "Codice BCR", &ColumnMapping::code, "Codice BCR", Requirement::Required},
    {15, "Descrizione", &ColumnMapping::description},
    {2, "Prezzo listino 1", &ColumnMapping::price1, "Prezzo Listino 1", Requirement::Required},
    {3, "Prezzo listino 2", &ColumnMapping::price2, "Prezzo Listino 2"},
    {4, "Prezzo listino 3", &ColumnMapping::price3, "Prezzo Listino 3"},
    {5, "Prezzo listino 4", &ColumnMapping::price4, "Prezzo Listino 4"},
    {6, "Link REPARTO", &ColumnMapping::department, "Link REPARTO", Requirement::DefaultAllowed},
    {7, "Non usato"},
    {8, "Link promozione"},
    {9, "Flags"},
    {10, "Halo", &ColumnMapping::halo},
    {11, "Lalo", &ColumnMapping::lalo},
    {12, "Tipo promozione"},
    {13, "RAEE", &ColumnMapping::recyclingFee},
    {14, "Quantita' stock control", &ColumnMapping::stock, "Qty stock control"},
};

constexpr const char* typeNames[] = {"EAN 13", "EAN 8", "UPC A", "UPC E", "Farmacia", "C39", "Bilancia"};
constexpr auto typeCaption = "Tipo barcode (default)";
constexpr auto departmentCaption = "Link al REPARTO (numero)";
constexpr QRgb warningRed = 0xffc00000;

QLabel* colouredLabel(const QString& text, QRgb colour) {
  auto* label = new QLabel(text);
  platform::setTextColour(*label, colour);
  return label;
}

qint16 numberIn(const QString& text) {
  return platform::roundToInt16(platform::leadingNumber(text));
}

bool isTooLarge(const QString& text) {
  return platform::leadingNumber(text) > std::numeric_limits<qint16>::max();
}

}  // namespace

ColumnMappingEditor::ColumnMappingEditor(Session& session, QWidget* parent, const QString& fileName,
                                         const std::optional<ColumnMapping>& mapping)
    : ImportWindow(session, parent, "  Gestione FILTRI per file Plu BCR", "edit"), fileName_(fileName) {
  menuBar()->addAction("?")->setEnabled(false);
  saveAction = menuBar()->addAction("Salva i dati", this, &ColumnMappingEditor::saveColumnMapping);
  exitAction = addExit("Uscita");

  auto* layout = new QGridLayout;
  layout->addWidget(
      colouredLabel("ATTENZIONE : l'inserimento dei valori sulla posizione dei campi , ha un serio impatto \n"
                    "sul modo di importare e ordinare i dati contenuti nel file PluBcr.\n"
                    "Deve essere effettuata da persone che conoscano il formato del file da importare !",
                    warningRed),
      0, 0, 1, 2);
  layout->addWidget(buildColumnsGroup(), 1, 0);
  layout->addWidget(buildDefaultsGroup(), 1, 1);
  setContent(layout);
  if (mapping)
    fill(*mapping);
  markEntriesUnmodified();
}

QWidget* ColumnMappingEditor::buildColumnsGroup() {
  auto* group = new QGroupBox("Campo - Posizione nel file da importare");
  auto* layout = new QGridLayout(group);
  layout->setVerticalSpacing(3);
  layout->setColumnStretch(0, 1);
  for (int gridRow = 0; const ColumnMappingRow& row : rows) {
    auto* label = new QLabel(row.caption);
    QLineEdit* const edit = columnEdits.at(row.index) = new QLineEdit;
    edit->setFixedWidth(70);
    label->setEnabled(row.column != nullptr);
    edit->setEnabled(row.column != nullptr);
    layout->addWidget(label, gridRow, 0);
    if (row.requirement != Requirement::Optional)
      layout->addWidget(colouredLabel("*", warningRed), gridRow, 1);
    layout->addWidget(edit, gridRow++, 2);
  }
  return group;
}

QWidget* ColumnMappingEditor::buildDefaultsGroup() {
  defaultTypeBox = new QComboBox;
  auto* legend = new QListWidget;
  legend->setSelectionMode(QAbstractItemView::NoSelection);
  legend->setFocusPolicy(Qt::NoFocus);
  for (int type = 1; const char* name : typeNames) {
    defaultTypeBox->addItem(QString::number(type));
    legend->addItem(QString::number(type++) + ' ' + name);
  }
  defaultDepartmentEdit = new QLineEdit("1");
  QLabel* const hint = colouredLabel(
      "Se non vengono introdotte le \nposizioni nel file dei campi\nTipo barcode e Link REPARTO,\n"
      "vengono utilizzati i\nvalori di default definiti.",
      platform::colours::darkBlue);

  auto* typeLayout = new QHBoxLayout;
  typeLayout->addWidget(defaultTypeBox, 0, Qt::AlignTop);
  typeLayout->addWidget(legend, 1);
  QBoxLayout* const layout = verticalLayout({hint, new QLabel(typeCaption)});
  layout->insertSpacing(1, 12);
  layout->addLayout(typeLayout);
  layout->addSpacing(12);
  layout->addLayout(verticalLayout({new QLabel(departmentCaption), defaultDepartmentEdit}));
  layout->addStretch(1);
  layout->addWidget(colouredLabel("* = Campo obbligatorio", warningRed));
  auto* group = new QGroupBox("Default ");
  group->setLayout(layout);
  return group;
}

void ColumnMappingEditor::fill(const ColumnMapping& mapping) {
  for (const ColumnMappingRow& row : rows)
    if (row.column != nullptr)
      columnEdits.at(row.index)->setText(QString::number(mapping.*row.column));
  defaultTypeBox->setCurrentIndex(defaultTypeBox->findText(QString::number(mapping.defaultType)));
  defaultDepartmentEdit->setText(QString::number(mapping.defaultDepartment));
}

QString ColumnMappingEditor::faults() const {
  QString lines;
  const auto add = [&lines](const char* name) { lines += "   --  " + QString(name) + "     \n"; };
  for (const ColumnMappingRow& row : rows) {
    const QString text = columnEdits.at(row.index)->text();
    const bool isMissing = row.requirement == Requirement::Required && platform::leadingNumber(text) <= 0;
    if (isMissing || isInvalidNumber(text, NumberKind::Integer) || isTooLarge(text))
      add(row.faultCaption);
  }
  if (defaultTypeBox->currentIndex() < 0)  // the mapping's file has an unknown type
    add(typeCaption);
  const QString department = defaultDepartmentEdit->text();
  if (isInvalidNumber(department, NumberKind::Integer) || numberIn(department) <= 0 || isTooLarge(department))
    add(departmentCaption);
  return lines;
}

ColumnMapping ColumnMappingEditor::enteredColumnMapping() const {
  ColumnMapping mapping{.defaultType = numberIn(defaultTypeBox->currentText()),
                        .defaultDepartment = numberIn(defaultDepartmentEdit->text())};
  for (const ColumnMappingRow& row : rows)
    if (row.column != nullptr)
      mapping.*row.column = numberIn(columnEdits.at(row.index)->text());
  return mapping;
}

QStringList ColumnMappingEditor::enteredValues() const {
  return platform::enteredValues(*this);
}

void ColumnMappingEditor::saveColumnMapping() {
  if (defaultDepartmentEdit->text().isEmpty())
    defaultDepartmentEdit->setText("1");
  if (const QString faultLines = faults(); !faultLines.isEmpty())
    return platform::boxes::critical("\n  Campi errati o posizione mancante :  \n\n" + faultLines +
                                     "\n\n  Correggere i campi segnalati.      \n"
                                     "  I dati NON sono stati salvati.       \n");
  const QString path = mappingPath(fileName_);
  if (attempt(session_, traceOnly("S1_Click", "StrutturaFilePluBcr"), false,
              [&] { return writeColumnMapping(path, enteredColumnMapping()); }))
    markEntriesUnmodified();
  else
    showFileNotWritten(texts_, path);
}

}  // namespace configurator
