#include "plu_manager/formatpanel.h"

#include <QDate>
#include <QGridLayout>

#include <algorithm>

#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/controls.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace plu_manager {
namespace {

struct Choice {
  Words caption;
  int lowest, highest;
  const char* usual;
  int period = 0;         // the set of counters that it belongs to
  bool endsOnly = false;  // nothing between the lowest and the highest
};

// clang-format off
constexpr Choice choices[FormatPanel::Boxes] = {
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

QStringList offeredBy(const Choice& choice) {
  const QStringList all = numbersFrom(choice.lowest, choice.highest);
  return choice.endsOnly ? QStringList{all.first(), all.last()} : all;
}

QString ruleOf(const Choice& choice, const Texts& texts) {
  const QString range = choice.endsOnly ? "%1, %2" : "%1 - %2";
  return texts[choice.caption] + " : " + range.arg(choice.lowest).arg(choice.highest);
}

// One that the register gives back as it was typed, and that can be told from none.
bool isIdentifier(const QString& text) {
  constexpr int longest = 20;
  const bool hasControls = std::ranges::any_of(text, [](QChar character) { return character < u' '; });
  return !platform::trimBlanks(text).isEmpty() && text.size() <= longest && platform::fitsAnsi(text) && !hasControls;
}

}  // namespace

FormatPanel::FormatPanel(const Texts& texts)
    : Text4(new QLineEdit),
      List1(new QListWidget),
      Command7(new QPushButton(platform::icon("undo"), texts[{"Valori di DEFAULT", "DEFAULT values"}])),
      Command9(new QPushButton(platform::icon("remove"), texts[{"Azzera valori", "Clean values"}])),
      Command8(new QPushButton(platform::icon("check"), "Format")),
      Command10(new QPushButton(platform::icon("close"), texts[{"Annulla operazione", "Abort Format"}])),
      texts_(texts) {
  auto* layout = new QVBoxLayout(this);
  layout->setSpacing(12);
  layout->addWidget(captioned(
      texts[{"Identificativo da assegnare al DataBase (max. 20 chr)", "DataBase Id.  (max. 20 chr)"}], Text4));
  auto* middle = new QHBoxLayout;
  layout->addLayout(middle, 1);
  middle->setSpacing(24);
  middle->addLayout(buildBoxes());
  middle->addWidget(buildCounters(), 1);
  layout->addLayout(buildCommands());
}

QLayout* FormatPanel::buildBoxes() {
  auto* grid = new QGridLayout;
  grid->setSpacing(6);
  for (int box = 0; box < Boxes; ++box) {
    grid->addWidget(captions_[box] = new QLabel(texts_[choices[box].caption]), box, 0);
    grid->addWidget(Combo[box] = choiceOf(offeredBy(choices[box])), box, 1);
    for (QWidget* piece : std::initializer_list<QWidget*>{captions_[box], Combo[box]}) {
      platform::keepRoomWhenHidden(*piece);
    }
  }
  grid->setRowStretch(Boxes, 1);
  connect(Combo[Periods], &QComboBox::editTextChanged, this, &FormatPanel::CONTROLLAPERIODICI);
  return grid;
}

QWidget* FormatPanel::buildCounters() {
  for (const Words& counter : counters)
    List1->addItem(texts_[counter]);
  List1->setSelectionMode(QAbstractItemView::MultiSelection);
  List1->setToolTip("Elenco dei possibili campi da usare per ogni PLU");
  connect(List1, &QListWidget::itemSelectionChanged, this, [this] { List1->item(0)->setSelected(true); });
  return captioned("Selezione campi dati\nper Periodici", List1);
}

QLayout* FormatPanel::buildCommands() {
  for (const bool withDefaults : {true, false}) {
    connect(withDefaults ? Command7 : Command9, &QPushButton::clicked, this, [this, withDefaults] {
      if (mayGo())
        fill(withDefaults);
    });
  }
  auto* row = new QHBoxLayout;
  row->addWidget(Command7);
  row->addWidget(Command9);
  row->addStretch();
  row->addWidget(Command8);
  row->addWidget(Command10);
  return row;
}

void FormatPanel::prepare() {
  const QString decimals = Combo[Decimals]->text();
  fill(false);
  Combo[Decimals]->setText(decimals);
  entered_.settle();
}

bool FormatPanel::mayGo() const {
  return entered_.mayGo(texts_[Messaggi::dropEntered]);
}

void FormatPanel::fill(bool withDefaults) {
  Text4->setText(withDefaults ? QDate::currentDate().toString(u"dd/MM/yy") + "  v. 1.0" : QString());
  unmark(*Text4);
  for (int box = 0; box < Boxes; ++box) {
    Combo[box]->setText(withDefaults ? choices[box].usual : "");
    unmark(*Combo[box]);
  }
  for (int row = 0; row < List1->count(); ++row)
    List1->item(row)->setSelected(row == 0);
  CONTROLLAPERIODICI();
  entered_.settle();
}

void FormatPanel::CONTROLLAPERIODICI() {
  const int periods = valueOf(Periods).value_or(0);
  for (int box = 0; box < Boxes; ++box) {
    captions_[box]->setVisible(choices[box].period <= periods);
    Combo[box]->setVisible(choices[box].period <= periods);
  }
}

std::optional<qint16> FormatPanel::valueOf(int box) const {
  const Choice& choice = choices[box];
  try {
    const double value = platform::strictNumber(Combo[box]->text());
    const bool fits = choice.endsOnly ? value == choice.lowest || value == choice.highest
                                      : value >= choice.lowest && value <= choice.highest;
    if (fits && platform::toInt16(value) == value)
      return platform::toInt16(value);
  } catch (const platform::RunTimeError&) {
    // No number at all.
  }
  return {};
}

QString FormatPanel::refusal() {
  QStringList rules;
  if (!isIdentifier(Text4->text())) {
    markWrong(*Text4);
    rules += texts_[{"Identificativo : da 1 a 20 caratteri che l' ECR conosce",
                     "DataBase Id. : 1 to 20 characters that the ECR knows"}];
  }
  const int periods = valueOf(Periods).value_or(1);
  for (int box = 0; box < Boxes; ++box) {
    if (choices[box].period <= periods && !valueOf(box)) {
      markWrong(*Combo[box]);
      if (!Combo[box]->isHidden())  // by the number of periods, which is wrong itself
        rules += ruleOf(choices[box], texts_);
    }
  }
  if (rules.isEmpty())
    return {};
  return texts_[Messaggi::redBoxes] + rules.join("\r\n") + "\r\n\r\n" + texts_[Messaggi::noFormatting];
}

void FormatPanel::RIEMPISTRUTTUREPERFILE(StrutturaDba& structure) const {
  structure.Identificativo = Text4->text();
  structure.LunghezzaDescrizione = valueOf(Description).value();
  structure.ListiniTrattati = 1;
  structure.LunghezzaPrezzo = valueOf(Price).value();
  structure.Decimali = valueOf(Decimals).value();
  structure.LinkReparti = valueOf(Departments).value();
  structure.Periodico1 = lengths(Value1, Quantity1);
  structure.Periodico2 = valueOf(Periods) == 2 ? lengths(Value2, Quantity2) : LunghezzePeriodico{};
}

LunghezzePeriodico FormatPanel::lengths(Box value, Box quantity) const {
  LunghezzePeriodico pairs{};
  for (int counter = 0; counter < List1->count(); ++counter) {
    if (counter == 0 || List1->item(counter)->isSelected()) {
      pairs[2 * counter] = valueOf(value).value();
      pairs[2 * counter + 1] = valueOf(quantity).value();
    }
  }
  return pairs;
}

}  // namespace plu_manager
