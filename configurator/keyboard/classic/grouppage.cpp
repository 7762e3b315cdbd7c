#include "configurator/keyboard/classic/grouppage.h"

#include <QShortcut>

#include "configurator/core/datawords.h"
#include "configurator/keyboard/classic/assignment.h"
#include "configurator/keyboard/classic/functions.h"

namespace configurator::classic {
namespace {

using View = KeyGroup::View;

constexpr auto functionListTitle = Text{337};
constexpr auto doubleClickAssigns = Text{339};
constexpr auto keyInEdit = Text{340};
constexpr auto fixedKey = Text{341};
constexpr auto changeableKey = Text{342};
constexpr auto programmableKeys = Text{348};
constexpr auto chooseKeyFirst = Text{1674};

constexpr int keySpacing = 3;
constexpr int leastListHeight = 110;
constexpr ByLayer<QRgb> lampColours{platform::colours::lightGreen, 0xff0000ff};

// Returns a key that cannot be clicked. The legend shows it as an example of a key in this state.
QWidget* sampleKey(KeyState state) {
  auto* key = new KeyButton(Normal);
  key->setState(state);
  key->setFixedSize(30, 22);
  key->setFocusPolicy(Qt::NoFocus);
  key->setAttribute(Qt::WA_TransparentForMouseEvents);
  return key;
}

}  // namespace

GroupPage::GroupPage(const Session& session, const Keyboard& keyboard, KeyTable& table)
    : session_(session), table_(table) {
  switch (table.group->view) {
    case View::OneLayer:
      setLayout(buildSwitchableLayers());
      layerChoices[Normal]->setChecked(true);
      break;
    case View::SideBySide:
      setLayout(buildLayersSideBySide());
      break;
    case View::Stacked:
      setLayout(buildStackedLayers());
      break;
    case View::FKeys:
      setLayout(buildFKeys());
      break;
    case View::PcKeyboard:
      setLayout(buildPcKeyboardPicture(keyboard));
      break;
  }
  layout()->setContentsMargins({});
  showKeys();
}

QLayout* GroupPage::buildSwitchableLayers() {
  auto* functions = new QGroupBox(session_.texts.trimmed(functionListTitle));
  (new QVBoxLayout(functions))->addWidget(buildFunctionList(Normal));
  auto* top = new QHBoxLayout;
  top->addWidget(buildLayerChoice(), 1);
  top->addWidget(functions, 1);
  layers[Shift].functions = layers[Normal].functions;
  layers[Shift].function = layers[Normal].function;

  auto* page = new QVBoxLayout;
  page->addLayout(top, 1);
  for (const Layer layer : bothLayers) {
    page->addWidget(layerFrames_[layer] = buildEmptyLayerFrame(layer));
    (new QVBoxLayout(layerFrames_[layer]))->addWidget(buildKeys(layer, {56, 44}), 0, Qt::AlignCenter);
  }
  return page;
}

QWidget* GroupPage::buildLayerChoice() {
  auto* choice = new QGroupBox(session_.texts.trimmed(keyInEdit));
  auto* row = new QHBoxLayout;
  row->setSpacing(20);
  for (const Layer layer : bothLayers) {
    row->addWidget(layerChoices[layer] = new QRadioButton(layerName(session_.texts, layer)));
    connect(layerChoices[layer], &QRadioButton::toggled, this, [this, layer](bool chosen) {
      if (chosen)
        showLayer(layer);
    });
  }
  row->addStretch(1);

  auto* grid = new QGridLayout(choice);
  grid->addLayout(row, 0, 0, 1, 2);
  grid->addWidget(buildFunctionText(Normal), 1, 0, 1, 2);
  grid->setRowStretch(2, 1);
  grid->addWidget(layerLamp = new platform::Lamp, 3, 0, Qt::AlignCenter);
  grid->addWidget(labelWith(keyInEdit), 3, 1);
  grid->addWidget(sampleKey(KeyState::Enabled), 4, 0);
  grid->addWidget(labelWith(changeableKey), 4, 1);
  grid->addWidget(sampleKey(KeyState::Disabled), 5, 0);
  grid->addWidget(labelWith(fixedKey), 5, 1);
  grid->setColumnStretch(1, 1);
  return choice;
}

QLayout* GroupPage::buildLayersSideBySide() {
  constexpr int keysWidth = 456;
  const int width = std::min(keysWidth / table_.group->grid.columns - keySpacing, 84);
  auto* page = new QHBoxLayout;
  for (const Layer layer : bothLayers) {
    page->addWidget(layerFrames_[layer] = buildEmptyLayerFrame(layer), 1);
    auto* column = new QVBoxLayout(layerFrames_[layer]);
    column->addWidget(labelWith(words::functionList));
    column->addWidget(buildFunctionList(layer), 1);
    column->addWidget(buildFunctionText(layer));
    column->addWidget(buildKeys(layer, {width, 40}), 0, Qt::AlignCenter);
  }
  return page;
}

QLayout* GroupPage::buildStackedLayers() {
  auto* page = new QVBoxLayout;
  for (const Layer layer : bothLayers) {
    page->addWidget(layerFrames_[layer] = buildEmptyLayerFrame(layer), 1);
    auto* grid = new QGridLayout(layerFrames_[layer]);
    grid->setContentsMargins(12, 8, 12, 8);
    grid->addWidget(buildKeys(layer, {60, 33}), 0, 0, 3, 1, Qt::AlignCenter);
    grid->addWidget(labelWith(words::functionList), 0, 1);
    grid->addWidget(buildFunctionList(layer), 1, 1);
    grid->addWidget(buildFunctionText(layer), 2, 1);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
  }
  return page;
}

QLayout* GroupPage::buildFKeys() {
  constexpr QSize keySize(130, 48);
  auto* fKeys = new QGroupBox(session_.texts.trimmed(programmableKeys));
  auto* keyNames = new QHBoxLayout;
  for (int key = 1; key <= table_.group->keyCount; ++key)
    keyNames->addWidget(new QLabel('F' + QString::number(key)), 1, Qt::AlignCenter);
  auto* column = new QVBoxLayout(fKeys);
  column->addWidget(buildFunctionList(Shift), 1);
  column->addLayout(keyNames);
  column->addWidget(buildKeys(Shift, keySize));
  for (KeyButton* key : layers[Shift].keys) {
    key->setFont(font());
    platform::makeHeading(*key);
  }

  auto* keyboard = new QGroupBox(layerName(session_.texts, Shift));
  (new QVBoxLayout(keyboard))->addWidget(smallKeyboard = new QLabel, 0, Qt::AlignCenter);
  auto* page = new QHBoxLayout;
  page->addWidget(keyboard, 1);
  page->addWidget(fKeys);
  return page;
}

QLayout* GroupPage::buildPcKeyboardPicture(const Keyboard& keyboard) {
  auto* picture = new QGroupBox;
  auto* column = new QVBoxLayout(picture);
  column->setContentsMargins(10, 6, 4, 6);
  column->addWidget(pcKeyboard = new LegendPicture(pcLegends(session_.texts, keyboard)), 0, Qt::AlignCenter);
  auto* page = new QVBoxLayout;
  page->addWidget(picture);
  return page;
}

QGroupBox* GroupPage::buildEmptyLayerFrame(Layer layer) const {
  auto* keys = new QGroupBox(layerName(session_.texts, layer));
  platform::setTextColour(*keys, layerColour(layer));
  return keys;
}

QWidget* GroupPage::buildKeys(Layer layer, QSize keySize) {
  auto* board = new QWidget;
  auto* grid = new QGridLayout(board);
  grid->setContentsMargins({});
  grid->setSpacing(keySpacing);
  for (int index = 0; index < table_.group->keyCount; ++index) {
    auto* key = new KeyButton(layer);
    key->setFixedSize(keySize);
    placeKey(*grid, table_.group->grid, index, *key);
    // A click on a key that is already checked emits only clicked(), not toggled(), so both signals are connected.
    const auto selectIfChecked = [this, layer, index](bool checked) {
      if (checked)
        selectKey(layer, index);
    };
    connect(key, &KeyButton::toggled, this, selectIfChecked);
    connect(key, &KeyButton::clicked, this, selectIfChecked);
    layers[layer].keys.push_back(key);
  }
  return board;
}

QWidget* GroupPage::buildFunctionList(Layer layer) {
  QListWidget* const functions = layers[layer].functions = new QListWidget;
  functions->setToolTip(session_.texts[doubleClickAssigns]);
  functions->setUniformItemSizes(true);
  functions->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  functions->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  functions->setMinimumSize(280, leastListHeight);
  const auto assign = [this, layer] { assignFunction(shownLayer_.value_or(layer)); };
  connect(functions, &QListWidget::itemDoubleClicked, this, assign);
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
    (new QShortcut(key, functions, this, assign, Qt::WidgetShortcut))->setAutoRepeat(false);
  return functions;
}

QWidget* GroupPage::buildFunctionText(Layer layer) {
  QLineEdit* const function = layers[layer].function = new QLineEdit;
  function->setReadOnly(true);
  function->setFocusPolicy(Qt::NoFocus);
  platform::setBackground(*function, platform::colours::lightYellow);
  return function;
}

QLabel* GroupPage::labelWith(Text text) const {
  return new QLabel(session_.texts.trimmed(text));
}

// Several separators in a row are shown as one.
void GroupPage::fillFunctionLists(const QStringList& lines) {
  functions_ = lines;
  QStringList shown = lines;
  const auto repeats = [](const QString& before, const QString& line) {
    return isSeparator(before) && isSeparator(line);
  };
  shown.erase(std::ranges::unique(shown, repeats).begin(), shown.end());
  for (QListWidget* functions : findChildren<QListWidget*>())
    functions->addItems(shown);
}

void GroupPage::setPicture(const QPixmap& picture) {
  if (smallKeyboard != nullptr)
    smallKeyboard->setPixmap(picture);
  if (pcKeyboard != nullptr)
    pcKeyboard->setPicture(picture);
}

void GroupPage::showKeys() {
  for (const Layer layer : table_.group->editableLayers()) {
    LayerControls& controls = layers[layer];
    for (int index = 0; KeyButton * key : controls.keys) {
      key->setText(table_.hasKeys() ? table_.keys[layer][index].text : QString());
      key->setState(stateOf(table_, layer, index++));
    }
    controls.functions->setEnabled(table_.hasKeys());
    if (controls.selectedKey >= 0 && table_.hasKeys())
      selectKey(layer, controls.selectedKey);
  }
}

void GroupPage::focusFunctionList() {
  for (const Layer layer : table_.group->editableLayers())
    if (layers[layer].functions->isEnabled())
      return layers[layer].functions->setFocus();
}

void GroupPage::showLayer(Layer layer) {
  shownLayer_ = layer;
  layerFrames_[layer == Normal ? Shift : Normal]->hide();
  layerFrames_[layer]->show();
  layers[layer].function->setText(layers[layer].functionText);
  layerLamp->setColour(lampColours[layer]);
}

void GroupPage::selectKey(Layer layer, int keyIndex) {
  layers[layer].selectedKey = keyIndex;
  showFunction(layer, wordingOf(functions_.value(table_.keys[layer][keyIndex].function)));
}

void GroupPage::assignFunction(Layer layer) {
  Q_EMIT assignmentRequested();
  const LayerControls& controls = layers[layer];
  const int index = controls.selectedKey;
  const QListWidgetItem* const line = controls.functions->currentItem();
  const std::optional<int> function = line != nullptr ? storableFunctionCode(line->text()) : std::nullopt;
  if (!function)
    return;
  if (index < 0)
    return platform::boxes::information(session_.texts[chooseKeyFirst]);
  if (stateOf(table_, layer, index) != KeyState::Enabled)
    return;
  assign(session_, table_, layer, index, *function, [](const QString& prompt, const platform::boxes::FaultOf& faultOf) {
    return platform::boxes::askUntilValid(prompt, {}, {}, faultOf);
  });
  controls.keys[index]->setText(table_.keys[layer][index].text);
  selectKey(layer, index);
}

void GroupPage::showFunction(Layer layer, const QString& text) {
  layers[layer].functionText = text;
  if (layers[layer].function != nullptr && shownLayer_.value_or(layer) == layer)
    layers[layer].function->setText(text);
}

}  // namespace configurator::classic
