#include "configurator/keyboard/classic/grouppage.h"

#include "configurator/core/datawords.h"
#include "configurator/keyboard/classic/assignment.h"
#include "configurator/keyboard/classic/functions.h"
#include "platform/nameview.h"

namespace configurator::classic {
namespace {

using View = KeyGroup::View;

constexpr auto functionListTitle = Text{337};
constexpr auto doubleClickAssigns = Text{339};
constexpr auto editedKey = Text{340};
constexpr auto fixedKey = Text{341};
constexpr auto changeableKey = Text{342};
constexpr auto programmableKeys = Text{348};
constexpr auto chooseKeyFirst = Text{1674};

constexpr int keySpacing = 3;
constexpr int minListHeight = 110;
constexpr ByLayer<QRgb> lampColours{platform::colours::lightGreen, 0xff0000ff};

// Returns a key for the legend, as an example of how keys in this state look. It cannot be clicked.
QWidget* makeSampleKey(KeyState state) {
  auto* key = new KeyButton(Normal);
  key->setAutoExclusive(false);  // otherwise the arrow keys would lead here from the radio buttons beside it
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
      layerButtons[Normal]->setChecked(true);
      break;
    case View::SideBySide:
      setLayout(buildLayersSideBySide());
      break;
    case View::Vertical:
      setLayout(buildLayersVertically());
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
  auto* functionFrame = new QGroupBox(session_.texts.trimmed(functionListTitle));
  (new QVBoxLayout(functionFrame))->addWidget(buildFunctionList(Normal));
  auto* topRow = new QHBoxLayout;
  topRow->addWidget(buildLayerChoice(), 1);
  topRow->addWidget(functionFrame, 1);
  layerControls[Shift].functionList = layerControls[Normal].functionList;
  layerControls[Shift].functionEdit = layerControls[Normal].functionEdit;

  auto* layout = new QVBoxLayout;
  layout->addLayout(topRow, 1);
  for (const Layer layer : bothLayers) {
    layout->addWidget(layerFrames_[layer] = buildEmptyLayerFrame(layer));
    (new QVBoxLayout(layerFrames_[layer]))->addWidget(buildKeys(layer, {56, 44}), 0, Qt::AlignCenter);
  }
  return layout;
}

QWidget* GroupPage::buildLayerChoice() {
  auto* frame = new QGroupBox(session_.texts.trimmed(editedKey));
  auto* row = new QHBoxLayout;
  row->setSpacing(20);
  for (const Layer layer : bothLayers) {
    row->addWidget(layerButtons[layer] = new QRadioButton(layerName(session_.texts, layer)));
    connect(layerButtons[layer], &QRadioButton::toggled, this, [this, layer](bool checked) {
      if (checked)
        showLayer(layer);
    });
  }
  row->addStretch(1);

  auto* grid = new QGridLayout(frame);
  grid->addLayout(row, 0, 0, 1, 2);
  grid->addWidget(buildFunctionEdit(Normal), 1, 0, 1, 2);
  grid->setRowStretch(2, 1);
  grid->addWidget(layerLamp = new platform::Lamp, 3, 0, Qt::AlignCenter);
  grid->addWidget(makeLabel(editedKey), 3, 1);
  grid->addWidget(makeSampleKey(KeyState::Enabled), 4, 0);
  grid->addWidget(makeLabel(changeableKey), 4, 1);
  grid->addWidget(makeSampleKey(KeyState::Disabled), 5, 0);
  grid->addWidget(makeLabel(fixedKey), 5, 1);
  grid->setColumnStretch(1, 1);
  return frame;
}

QLayout* GroupPage::buildLayersSideBySide() {
  constexpr int gridWidth = 456;
  const int keyWidth = std::min(gridWidth / table_.group->grid.columnCount - keySpacing, 84);
  auto* layout = new QHBoxLayout;
  for (const Layer layer : bothLayers) {
    layout->addWidget(layerFrames_[layer] = buildEmptyLayerFrame(layer), 1);
    auto* column = new QVBoxLayout(layerFrames_[layer]);
    column->addWidget(makeLabel(words::functionList));
    column->addWidget(buildFunctionList(layer), 1);
    column->addWidget(buildFunctionEdit(layer));
    column->addWidget(buildKeys(layer, {keyWidth, 40}), 0, Qt::AlignCenter);
  }
  return layout;
}

QLayout* GroupPage::buildLayersVertically() {
  auto* layout = new QVBoxLayout;
  for (const Layer layer : bothLayers) {
    layout->addWidget(layerFrames_[layer] = buildEmptyLayerFrame(layer), 1);
    auto* grid = new QGridLayout(layerFrames_[layer]);
    grid->setContentsMargins(12, 8, 12, 8);
    grid->addWidget(buildKeys(layer, {60, 33}), 0, 0, 3, 1, Qt::AlignCenter);
    grid->addWidget(makeLabel(words::functionList), 0, 1);
    grid->addWidget(buildFunctionList(layer), 1, 1);
    grid->addWidget(buildFunctionEdit(layer), 2, 1);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
  }
  return layout;
}

QLayout* GroupPage::buildFKeys() {
  constexpr QSize keySize(130, 48);
  auto* fKeyFrame = new QGroupBox(session_.texts.trimmed(programmableKeys));
  auto* keyNameRow = new QHBoxLayout;
  for (int key = 1; key <= table_.group->keyCount; ++key)
    keyNameRow->addWidget(new QLabel('F' + QString::number(key)), 1, Qt::AlignCenter);
  auto* column = new QVBoxLayout(fKeyFrame);
  column->addWidget(buildFunctionList(Shift), 1);
  column->addLayout(keyNameRow);
  column->addWidget(buildKeys(Shift, keySize));
  for (KeyButton* key : layerControls[Shift].keyButtons) {
    key->setFont(font());
    platform::setBoldFont(*key);
  }

  auto* keyboardFrame = new QGroupBox(layerName(session_.texts, Shift));
  (new QVBoxLayout(keyboardFrame))->addWidget(pictureLabel = new QLabel, 0, Qt::AlignCenter);
  auto* layout = new QHBoxLayout;
  layout->addWidget(keyboardFrame, 1);
  layout->addWidget(fKeyFrame);
  return layout;
}

QLayout* GroupPage::buildPcKeyboardPicture(const Keyboard& keyboard) {
  auto* frame = new QGroupBox;
  auto* column = new QVBoxLayout(frame);
  column->setContentsMargins(10, 6, 4, 6);
  column->addWidget(legendPicture = new LegendPicture(pcLegends(session_.texts, keyboard)), 0, Qt::AlignCenter);
  auto* layout = new QVBoxLayout;
  layout->addWidget(frame);
  return layout;
}

QGroupBox* GroupPage::buildEmptyLayerFrame(Layer layer) const {
  auto* frame = new QGroupBox(layerName(session_.texts, layer));
  platform::setTextColour(*frame, layerColour(layer));
  return frame;
}

QWidget* GroupPage::buildKeys(Layer layer, QSize keySize) {
  auto* container = new QWidget;
  auto* grid = new QGridLayout(container);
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
    // After a click on a key, the user types in the list of functions. If he moves from key to key with the arrow keys,
    // the focus stays on the keys.
    connect(key, &KeyButton::clicked, this, [this, layer] { layerControls[layer].functionList->setFocus(); });
    layerControls[layer].keyButtons.push_back(key);
  }
  return container;
}

QWidget* GroupPage::buildFunctionList(Layer layer) {
  QListWidget* const list = layerControls[layer].functionList = new platform::NameList;
  list->setToolTip(session_.texts[doubleClickAssigns]);
  list->setUniformItemSizes(true);
  list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  list->setMinimumSize(280, minListHeight);
  connect(list, &QListWidget::itemActivated, this, [this, layer] { assignFunction(shownLayer_.value_or(layer)); });
  return list;
}

QWidget* GroupPage::buildFunctionEdit(Layer layer) {
  QLineEdit* const edit = layerControls[layer].functionEdit = new QLineEdit;
  edit->setReadOnly(true);
  edit->setFocusPolicy(Qt::NoFocus);
  platform::setBackground(*edit, platform::colours::lightYellow);
  return edit;
}

QLabel* GroupPage::makeLabel(Text text) const {
  return new QLabel(session_.texts.trimmed(text));
}

// Several separators in a row are shown as one.
void GroupPage::fillFunctionLists(const QStringList& lines) {
  functionLines_ = lines;
  QStringList items = lines;
  const auto areSeparators = [](const QString& previous, const QString& line) {
    return isSeparator(previous) && isSeparator(line);
  };
  items.erase(std::ranges::unique(items, areSeparators).begin(), items.end());
  for (QListWidget* list : findChildren<QListWidget*>())
    list->addItems(items);
}

void GroupPage::setPicture(const QPixmap& picture) {
  if (pictureLabel != nullptr)
    pictureLabel->setPixmap(picture);
  if (legendPicture != nullptr)
    legendPicture->setPicture(picture);
}

void GroupPage::showKeys() {
  for (const Layer layer : table_.group->editableLayers()) {
    LayerControls& controls = layerControls[layer];
    for (int index = 0; KeyButton * key : controls.keyButtons) {
      key->setText(table_.hasKeys() ? table_.keys[layer][index].text : QString());
      key->setState(stateOf(table_, layer, index++));
    }
    controls.functionList->setEnabled(table_.hasKeys());
    if (controls.selectedKey >= 0 && table_.hasKeys())
      selectKey(layer, controls.selectedKey);
  }
}

void GroupPage::focusFunctionList() {
  for (const Layer layer : table_.group->editableLayers())
    if (layerControls[layer].functionList->isEnabled())
      return layerControls[layer].functionList->setFocus();
}

void GroupPage::showLayer(Layer layer) {
  shownLayer_ = layer;
  layerFrames_[layer == Normal ? Shift : Normal]->hide();
  layerFrames_[layer]->show();
  showFunction(layer);
  layerLamp->setColour(lampColours[layer]);
}

void GroupPage::selectKey(Layer layer, int keyIndex) {
  layerControls[layer].selectedKey = keyIndex;
  showFunction(layer);
}

void GroupPage::assignFunction(Layer layer) {
  Q_EMIT assignmentRequested();
  const LayerControls& controls = layerControls[layer];
  const int index = controls.selectedKey;
  // The user has chosen the selected item, not the current one. When the list gets the focus, Qt makes the first item
  // current without selecting it. This item stands for "no function", so the key would lose its function.
  const QListWidgetItem* const item = controls.functionList->selectedItems().value(0);
  const std::optional<int> function = item != nullptr ? functionCodeOf(item->text()) : std::nullopt;
  if (!function)
    return;
  if (index < 0)
    return platform::boxes::information(session_.texts[chooseKeyFirst]);
  if (stateOf(table_, layer, index) != KeyState::Enabled)
    return;
  assign(session_, table_, layer, index, *function,
         [](const QString& prompt, const platform::boxes::Validator& faultOf) {
           return platform::boxes::askUntilValid(prompt, {}, {}, faultOf);
         });
  controls.keyButtons[index]->setText(table_.keys[layer][index].text);
  selectKey(layer, index);
}

// Shows the function of the selected key, and selects this function in the list. If the user then presses Enter in the
// list, the key keeps its function.
void GroupPage::showFunction(Layer layer) {
  if (shownLayer_.value_or(layer) != layer)
    return;  // both layers share the list and the box, which now show a key of the other layer
  const LayerControls& controls = layerControls[layer];
  const bool isKeySelected = controls.selectedKey >= 0 && table_.hasKeys();
  const QString line =
      isKeySelected ? functionLines_.value(table_.keys[layer][controls.selectedKey].function) : QString();
  if (controls.functionEdit != nullptr)
    controls.functionEdit->setText(functionNameOf(line));
  controls.functionList->keyboardSearch({});  // forgets what the user has typed to find the last key's function
  controls.functionList->setCurrentItem(controls.functionList->findItems(line, Qt::MatchExactly).value(0));
}

}  // namespace configurator::classic
