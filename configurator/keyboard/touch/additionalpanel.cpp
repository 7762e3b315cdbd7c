#include "configurator/keyboard/touch/additionalpanel.h"

#include <QLabel>

#include "configurator/keyboard/touch/family.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr auto exitCaption = Text{15};
constexpr auto panelTitle = Text{38};
constexpr auto pageWord = Text{51};
constexpr auto functionList = Text{366};

constexpr int keysInRow = 6;
constexpr auto noFunction = "-----";

ColourButton* additionalKey() {
  auto* key = new ColourButton({120, 52});
  key->setCheckable(true);
  return key;
}

QLabel* heading(const QString& text) {
  auto* label = new QLabel(text);
  platform::makeHeading(*label);
  return label;
}

}  // namespace

AdditionalPanel::AdditionalPanel(const Session& session)
    : QGroupBox(session.texts[panelTitle]),
      List4(new ChoiceList([this](const auto& function) {
        chosen_ = function.code;
        showCaption(TastoAggiuntivoSelezionato, function);
      })),
      Command22(new QPushButton(platform::icon("back"), session.texts.trimmed(exitCaption))) {
  const int keys = screenOf(session).pageNames;
  QGridLayout* const row = hasSmallScreen(session) ? buildSmallScreen(session.texts, keys) : buildLargeScreen(keys);
  row->setSpacing(2);
  functions_.resize(keys);
  for (int key = 0; key < keys; ++key)
    connect(assignable_.at(key), &QAbstractButton::toggled, this, [this, key](bool isSelected) {
      if (isSelected)
        select(key);
    });
  List4->add({{noFunction, {}}});
  List4->setWrapping(true);
  List4->setResizeMode(QListView::Adjust);
  List4->setGridSize({186, 22});  // five columns, which the small screen needs to show them all
  List4->setUniformItemSizes(false);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(row);
  layout->addWidget(heading(session.texts.trimmed(functionList)));
  layout->addWidget(List4, 1);
  layout->addWidget(Command22, 0, Qt::AlignRight);
}

QGridLayout* AdditionalPanel::buildLargeScreen(int keys) {
  auto* grid = new QGridLayout;
  for (int index = 0; index <= keys; ++index)
    grid->addWidget(Command21.emplace_back(additionalKey()), index / keysInRow, index % keysInRow);
  Command21.front()->setLook({.background = Qt::white});
  Command21.front()->setEnabled(false);
  assignable_.assign(Command21.begin() + 1, Command21.end());
  return grid;
}

// Two pages, each a row of keys and one more above its end.
QGridLayout* AdditionalPanel::buildSmallScreen(const Texts& texts, int keys) {
  constexpr int keysOnPage = keysInRow + 1;
  auto* grid = new QGridLayout;
  for (int page = 0; page < keys / keysOnPage; ++page) {
    QLabel* const Label7 = heading(texts[pageWord] + QString::number(page + 1));
    grid->addWidget(Label7, 2 * page, 0, Qt::AlignBottom);
    for (int column = 0; column < keysInRow; ++column)
      grid->addWidget(Command31.emplace_back(additionalKey()), 2 * page + 1, column);
    grid->addWidget(Command31.emplace_back(additionalKey()), 2 * page, keysInRow - 1);
  }
  for (ColourButton* key : Command31)
    key->setMinimumHeight(42);
  assignable_ = Command31;
  return grid;
}

void AdditionalPanel::setChoices(const Choices& choices) {
  List4->add(choices.functions);
}

void AdditionalPanel::setFunction(int key, const Choices::Entry& function) {
  functions_[key] = function.code;
  showCaption(key, function);
}

void AdditionalPanel::selectFirst() {
  assignable_.front()->setChecked(true);
  assignable_.front()->setFocus();
  select(0);
}

void AdditionalPanel::select(int key) {
  assignChosen();
  TastoAggiuntivoSelezionato = key;
  List4->showChoice(functions_[key]);
}

void AdditionalPanel::showCaption(int key, const Choices::Entry& function) const {
  assignable_.at(key)->setLook(
      {.background = platform::colours::lightGrey, .caption = function.code.isEmpty() ? QString() : function.text});
}

void AdditionalPanel::assignChosen() {
  const QString function = std::exchange(chosen_, {}).value_or(functions_[TastoAggiuntivoSelezionato]);
  if (std::exchange(functions_[TastoAggiuntivoSelezionato], function) != function)
    Q_EMIT assigned(TastoAggiuntivoSelezionato, function);
}

}  // namespace configurator::touch
