#include "configurator/keyboard/touch/additionalkeyspanel.h"

#include <QLabel>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/keyboard/touch/screensize.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr int keysPerRow = 6;
constexpr auto noFunction = "-----";

ColourButton* buildAdditionalKey() {
  auto* key = new ColourButton({120, 52});
  key->setCheckable(true);
  return key;
}

QLabel* heading(const QString& text) {
  auto* label = new QLabel(text);
  platform::setBoldFont(*label);
  return label;
}

}  // namespace

AdditionalKeysPanel::AdditionalKeysPanel(const Session& session)
    : QGroupBox(session.texts[words::additionalKeys]),
      functionList(new ChoiceList([this](const auto& function) { assignFunction(function); })),
      exitButton(new QPushButton(platform::icon("back"), session.texts.trimmed(words::exit))) {
  const int count = screenOf(session).additionalKeyCount;
  QGridLayout* const grid =
      hasSmallScreen(session) ? buildKeysForSmallScreen(session.texts, count) : buildKeysForLargeScreen(count);
  grid->setSpacing(2);
  keyFunctions_.resize(count);
  for (int keyIndex = 0; keyIndex < count; ++keyIndex)
    connect(keyButtons.at(keyIndex), &QAbstractButton::toggled, this, [this, keyIndex](bool isSelected) {
      if (isSelected)
        selectKey(keyIndex);
    });
  functionList->add({{noFunction, {}}});
  functionList->setWrapping(true);
  functionList->setResizeMode(QListView::Adjust);
  // Columns so narrow that five fit side by side. With fewer columns, the panel would not have room for all functions
  // of a register with a small screen.
  functionList->setGridSize({186, 22});
  functionList->setUniformItemSizes(false);
  auto* layout = new QVBoxLayout(this);
  layout->addLayout(grid);
  layout->addWidget(heading(session.texts.trimmed(words::functionList)));
  layout->addWidget(functionList, 1);
  layout->addWidget(exitButton, 0, Qt::AlignRight);
}

// The first additional key cannot be programmed, so it is shown disabled.
QGridLayout* AdditionalKeysPanel::buildKeysForLargeScreen(int programmableKeyCount) {
  auto* grid = new QGridLayout;
  ColourButton* const fixedKey = buildAdditionalKey();
  fixedKey->setLook({.background = Qt::white});
  fixedKey->setEnabled(false);
  grid->addWidget(fixedKey, 0, 0);
  for (int index = 1; index <= programmableKeyCount; ++index)
    grid->addWidget(keyButtons.emplace_back(buildAdditionalKey()), index / keysPerRow, index % keysPerRow);
  return grid;
}

// On a small screen, each page of additional keys has a row of keys and one more key above the last key of the row.
QGridLayout* AdditionalKeysPanel::buildKeysForSmallScreen(const Texts& texts, int count) {
  constexpr int keysPerPage = keysPerRow + 1;
  auto* grid = new QGridLayout;
  for (int page = 0; page < count / keysPerPage; ++page) {
    QLabel* const pageHeading = heading(texts[words::page] + QString::number(page + 1));
    grid->addWidget(pageHeading, 2 * page, 0, Qt::AlignBottom);
    for (int column = 0; column < keysPerRow; ++column)
      grid->addWidget(keyButtons.emplace_back(buildAdditionalKey()), 2 * page + 1, column);
    grid->addWidget(keyButtons.emplace_back(buildAdditionalKey()), 2 * page, keysPerRow - 1);
  }
  for (ColourButton* key : keyButtons)
    key->setMinimumHeight(42);
  return grid;
}

void AdditionalKeysPanel::addChoices(const Choices& choices) {
  functionList->add(choices.functions);
}

void AdditionalKeysPanel::setFunction(int keyIndex, const Choices::Entry& function) {
  keyFunctions_[keyIndex] = function.code;
  showCaption(keyIndex, function);
}

void AdditionalKeysPanel::selectFirstKey() {
  keyButtons.front()->setChecked(true);
  selectKey(0);
}

// Selects an additional key and gives the focus to the list, from which the user chooses the key's function. If he has
// selected the key with the arrow keys, Qt then moves the focus to the key's button, and he can go on from there.
void AdditionalKeysPanel::selectKey(int keyIndex) {
  selectedKey_ = keyIndex;
  functionList->mark(keyFunctions_[keyIndex]);
  functionList->setFocus();
}

void AdditionalKeysPanel::showCaption(int keyIndex, const Choices::Entry& function) const {
  keyButtons.at(keyIndex)->setLook(
      {.background = platform::colours::lightGrey, .caption = function.code.isEmpty() ? QString() : function.text});
}

void AdditionalKeysPanel::assignFunction(const Choices::Entry& function) {
  showCaption(selectedKey_, function);
  if (std::exchange(keyFunctions_[selectedKey_], function.code) != function.code)
    Q_EMIT functionChanged(selectedKey_, function.code);
}

}  // namespace configurator::touch
