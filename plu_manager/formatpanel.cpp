#include "plu_manager/formatpanel.h"

#include <QDate>
#include <QGridLayout>

#include "companion/wrongentries.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/controls.h"
#include "platform/errors.h"
#include "platform/numbers.h"
#include "platform/textboxes.h"

namespace plu_manager {
namespace {

struct Choice {
  Words caption;
  int minValue, maxValue;
  const char* defaultValue;
  int period = 0;                   // the set of counters that the field belongs to; 0: none
  bool allowsOnlyMinOrMax = false;  // only the lowest and the highest value are allowed
};

// clang-format off
constexpr Choice choices[FormatPanel::FieldCount] = {
    {{"Numero massimo di caratteri per la descrizione", "Max. chr for description"},       1, 24, "18"},
    {{"Lunghezza Prezzo", "Price length"},                                                 1, 12, "8"},
    {{"Decimali"},                                                                         0,  2, "2"},
    {{"Link Reparti", "Department Link"},                                                  0, 32, "32", 0, true},
    {{"Gestione Periodici", "Management 'Periodici'"},                                     1,  2, "2"},
    {{"Lunghezza campo valore (Periodico 1)", "Len. fieLd value ('Periodico' 1)"},         1, 12, "10", 1},
    {{"Lunghezza campo Quantita' (Periodico 1)", "Len. fieLd Quantity ('Periodico' 1)"},   1, 12, "6",  1},
    {{"Lunghezza campo valore (Periodico 2)", "Len. field value ('Periodico' 2)"},         1, 12, "10", 2},
    {{"Lunghezza campo Quantita' (Periodico 2)", "Len. field Quantity ('Periodico' 2)"},   1, 12, "6",  2},
};
// clang-format on

QStringList valuesOf(const Choice& choice) {
  const QStringList values = numbersFrom(choice.minValue, choice.maxValue);
  return choice.allowsOnlyMinOrMax ? QStringList{values.first(), values.last()} : values;
}

QString captionWithRange(const Choice& choice, const Texts& texts) {
  const QString range = choice.allowsOnlyMinOrMax ? "%1, %2" : "%1 - %2";
  return texts[choice.caption] + " : " + range.arg(choice.minValue).arg(choice.maxValue);
}

// Whether the register can store the identifier and return it unchanged. A blank identifier is refused, because it
// marks a database that the register has formatted itself.
bool isValidIdentifier(const QString& text) {
  constexpr int maxLength = 20;
  return !platform::trimBlanks(text).isEmpty() && text.size() <= maxLength && platform::fitsAnsiLine(text);
}

// Letters that are typed move the frame to another counter, but select none.
class CounterList : public QListWidget {
 public:
  void keyboardSearch(const QString& text) override {
    const QItemSelection selection = selectionModel()->selection();
    QListWidget::keyboardSearch(text);
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
  }
};

}  // namespace

FormatPanel::FormatPanel(const Texts& texts)
    : identifierEdit(new QLineEdit),
      counterList(new CounterList),
      useDefaultsButton(new QPushButton(platform::icon("undo"), texts[{"Valori di DEFAULT", "DEFAULT values"}])),
      clearButton(new QPushButton(platform::icon("remove"), texts[{"Azzera valori", "Clean values"}])),
      formatButton(new QPushButton(platform::icon("check"), "Format")),
      cancelButton(new QPushButton(platform::icon("close"), texts[{"Annulla operazione", "Abort Format"}])),
      texts_(texts) {
  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(12);
  layout->addWidget(withCaption(
      texts[{"Identificativo da assegnare al DataBase (max. 20 chr)", "DataBase Id.  (max. 20 chr)"}], identifierEdit));
  auto* middleRow = new QHBoxLayout;
  layout->addLayout(middleRow, 1);
  middleRow->setSpacing(24);
  middleRow->addLayout(buildFields());
  middleRow->addWidget(buildCounterList(), 1);
  layout->addLayout(buildButtons());
}

QLayout* FormatPanel::buildFields() {
  auto* grid = new QGridLayout;
  grid->setSpacing(6);
  for (int field = 0; field < FieldCount; ++field) {
    grid->addWidget(captionLabels_[field] = new QLabel(texts_[choices[field].caption]), field, 0);
    grid->addWidget(fieldBoxes[field] = makeBlankChoiceBox(valuesOf(choices[field])), field, 1);
    for (QWidget* widget : std::initializer_list<QWidget*>{captionLabels_[field], fieldBoxes[field]}) {
      platform::retainSizeWhenHidden(*widget);
    }
  }
  grid->setRowStretch(FieldCount, 1);
  QList<QLineEdit*> boxes{identifierEdit};
  for (const platform::ChoiceBox* const box : fieldBoxes)
    boxes += box->lineEdit();
  platform::setEnterOrder(boxes);
  connect(fieldBoxes[Periods], &QComboBox::editTextChanged, this, &FormatPanel::updatePeriodFields);
  return grid;
}

QWidget* FormatPanel::buildCounterList() {
  for (const Words& counter : counterCaptions)
    counterList->addItem(texts_[counter]);
  counterList->setSelectionMode(QAbstractItemView::MultiSelection);
  counterList->setToolTip("Elenco dei possibili campi da usare per ogni PLU");
  connect(counterList, &QListWidget::itemSelectionChanged, this, [this] { counterList->item(0)->setSelected(true); });
  return withCaption("Selezione campi dati\nper Periodici", counterList);
}

QLayout* FormatPanel::buildButtons() {
  for (const bool withDefaults : {true, false}) {
    connect(withDefaults ? useDefaultsButton : clearButton, &QPushButton::clicked, this, [this, withDefaults] {
      if (confirmDiscardingEntries())
        resetEntries(withDefaults);
    });
  }
  auto* row = new QHBoxLayout;
  row->addWidget(useDefaultsButton);
  row->addWidget(clearButton);
  row->addStretch();
  row->addWidget(formatButton);
  row->addWidget(cancelButton);
  return row;
}

void FormatPanel::prepare() {
  const QString decimals = fieldBoxes[Decimals]->text();
  resetEntries(false);
  fieldBoxes[Decimals]->setText(decimals);
  unsavedEntries_.markSaved();
}

bool FormatPanel::confirmDiscardingEntries() const {
  return unsavedEntries_.confirmDiscarding(texts_[messages::discardEntries]);
}

void FormatPanel::resetEntries(bool withDefaults) {
  identifierEdit->setText(withDefaults ? QDate::currentDate().toString(u"dd/MM/yy") + "  v. 1.0" : QString());
  companion::unmark(*identifierEdit);
  for (int field = 0; field < FieldCount; ++field) {
    fieldBoxes[field]->setText(withDefaults ? choices[field].defaultValue : "");
    companion::unmark(*fieldBoxes[field]);
  }
  for (int row = 0; row < counterList->count(); ++row)
    counterList->item(row)->setSelected(row == 0);
  updatePeriodFields();
  unsavedEntries_.markSaved();
}

void FormatPanel::updatePeriodFields() {
  const int periodCount = valueOf(Periods).value_or(0);
  for (int field = 0; field < FieldCount; ++field) {
    captionLabels_[field]->setVisible(choices[field].period <= periodCount);
    fieldBoxes[field]->setVisible(choices[field].period <= periodCount);
  }
}

std::optional<qint16> FormatPanel::valueOf(int field) const {
  const Choice& choice = choices[field];
  try {
    const double value = platform::parseNumber(fieldBoxes[field]->text());
    const bool isAllowed = choice.allowsOnlyMinOrMax ? value == choice.minValue || value == choice.maxValue
                                                     : value >= choice.minValue && value <= choice.maxValue;
    if (isAllowed && platform::roundToInt16(value) == value)
      return platform::roundToInt16(value);
  } catch (const platform::RunTimeError&) {
    // The text is no number, so the field has no valid value.
  }
  return {};
}

QString FormatPanel::checkEntries() {
  QStringList rules;
  QList<QWidget*> wrongBoxes;
  if (!isValidIdentifier(identifierEdit->text())) {
    wrongBoxes += identifierEdit;
    rules += texts_[{"Identificativo : da 1 a 20 caratteri che l' ECR conosce",
                     "DataBase Id. : 1 to 20 characters that the ECR knows"}];
  }
  const int periodCount = valueOf(Periods).value_or(0);  // 0: the fields of the periods are hidden
  for (int field = 0; field < FieldCount; ++field) {
    if (choices[field].period <= periodCount && !valueOf(field)) {
      wrongBoxes += fieldBoxes[field];
      rules += captionWithRange(choices[field], texts_);
    }
  }
  companion::markWrong(wrongBoxes);
  if (rules.isEmpty())
    return {};
  return texts_[messages::invalidValues] + rules.join("\r\n") + "\r\n\r\n" + texts_[messages::willNotFormat];
}

void FormatPanel::applyTo(Structure& structure) const {
  structure.identifier = identifierEdit->text();
  structure.descriptionLength = valueOf(Description).value();
  structure.priceLists = 1;
  structure.priceLength = valueOf(Price).value();
  structure.decimals = valueOf(Decimals).value();
  structure.departmentLink = valueOf(Departments).value();
  structure.firstPeriod = counterLengths(FirstValue, FirstQuantity);
  structure.secondPeriod = valueOf(Periods) == 2 ? counterLengths(SecondValue, SecondQuantity) : CounterLengths{};
}

CounterLengths FormatPanel::counterLengths(Field valueField, Field quantityField) const {
  CounterLengths lengths{};
  for (int counter = 0; counter < counterList->count(); ++counter) {
    if (counter == 0 || counterList->item(counter)->isSelected()) {
      lengths[2 * counter] = valueOf(valueField).value();
      lengths[2 * counter + 1] = valueOf(quantityField).value();
    }
  }
  return lengths;
}

}  // namespace plu_manager
