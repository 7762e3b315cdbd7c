#include "configurator/keyboard/touch/additionalkeyspanel.h"

#include <QLabel>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/keyboard/touch/family.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr int keysInRow = 6;
constexpr auto noFunction = "-----";

ColourButton* buildAdditionalKey() {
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

AdditionalKeysPanel::AdditionalKeysPanel(const Session& session)
    : QGroupBox(session.texts[words::additionalKeys]),
      functions(new ChoiceList([this](const auto& function) {
        chosen_ = function.code;
        showCaption(selectedKey_, function);
      })),
      exit(new QPushButton(platform::icon("back"), session.texts.trimmed(words::exit))) {
  const int count = screenOf(session).additionalKeys;
  QGridLayout* const row =
      hasSmallScreen(session) ? buildKeysForSmallScreen(session.texts, count) : buildKeysForLargeScreen(count);
  row->setSpacing(2);
  keyFunctions_.resize(count);
  for (int key = 0; key < count; ++key)
    connect(keys.at(key), &QAbstractButton::toggled, this, [this, key](bool isSelected) {
      if (isSelected)
        assignChosenThenSelect(key);
    });
  functions->add({{noFunction, {}}});
  functions->setWrapping(true);
  functions->setResizeMode(QListView::Adjust);
  // Columns so narrow that five fit side by side. With fewer columns, the panel would not have room for all functions
  // of a register with a small screen.
  functions->setGridSize({186, 22});
  functions->setUniformItemSizes(false);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(row);
  layout->addWidget(heading(session.texts.trimmed(words::functionList)));
  layout->addWidget(functions, 1);
  layout->addWidget(exit, 0, Qt::AlignRight);
}

// The first key cannot be programmed, so it is shown disabled.
QGridLayout* AdditionalKeysPanel::buildKeysForLargeScreen(int programmableKeyCount) {
  auto* grid = new QGridLayout;
  ColourButton* const fixed = buildAdditionalKey();
  fixed->setLook({.background = Qt::white});
  fixed->setEnabled(false);
  grid->addWidget(fixed, 0, 0);
  for (int place = 1; place <= programmableKeyCount; ++place)
    grid->addWidget(keys.emplace_back(buildAdditionalKey()), place / keysInRow, place % keysInRow);
  return grid;
}

// On a small screen, each page of additional keys has a row of keys and one more key above the last key of the row.
QGridLayout* AdditionalKeysPanel::buildKeysForSmallScreen(const Texts& texts, int count) {
  constexpr int keysOnPage = keysInRow + 1;
  auto* grid = new QGridLayout;
  for (int page = 0; page < count / keysOnPage; ++page) {
    QLabel* const pageHeading = heading(texts[words::page] + QString::number(page + 1));
    grid->addWidget(pageHeading, 2 * page, 0, Qt::AlignBottom);
    for (int column = 0; column < keysInRow; ++column)
      grid->addWidget(keys.emplace_back(buildAdditionalKey()), 2 * page + 1, column);
    grid->addWidget(keys.emplace_back(buildAdditionalKey()), 2 * page, keysInRow - 1);
  }
  for (ColourButton* key : keys)
    key->setMinimumHeight(42);
  return grid;
}

void AdditionalKeysPanel::addChoices(const Choices& choices) {
  functions->add(choices.functions);
}

void AdditionalKeysPanel::setFunction(int keyIndex, const Choices::Entry& function) {
  keyFunctions_[keyIndex] = function.code;
  showCaption(keyIndex, function);
}

void AdditionalKeysPanel::selectFirst() {
  keys.front()->setChecked(true);
  keys.front()->setFocus();
  assignChosenThenSelect(0);
}

void AdditionalKeysPanel::assignChosenThenSelect(int nextKey) {
  applyPendingChoice();
  selectedKey_ = nextKey;
  functions->select(keyFunctions_[nextKey]);
}

void AdditionalKeysPanel::showCaption(int keyIndex, const Choices::Entry& function) const {
  keys.at(keyIndex)->setLook(
      {.background = platform::colours::lightGrey, .caption = function.code.isEmpty() ? QString() : function.text});
}

void AdditionalKeysPanel::applyPendingChoice() {
  const QString function = std::exchange(chosen_, {}).value_or(keyFunctions_[selectedKey_]);
  if (std::exchange(keyFunctions_[selectedKey_], function) != function)
    Q_EMIT functionChanged(selectedKey_, function);
}

}  // namespace configurator::touch
