#include "configurator/keyboard/classic/grouppage.h"

#include <QShortcut>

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
constexpr auto functionsCaption = Text{366};
constexpr auto chooseKeyFirst = Text{1674};

constexpr int keySpacing = 3;
constexpr int leastListHeight = 110;
constexpr ByLayer<QRgb> markColours{platform::colours::lightGreen, 0xff0000ff};

// What a key of this kind looks like.
QWidget* sampleKey(KeyState state) {
  auto* key = new KeyButton(Normale);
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
      setLayout(buildOneLayer());
      Option1[Normale]->setChecked(true);
      break;
    case View::SideBySide:
      setLayout(buildSideBySide());
      break;
    case View::Stacked:
      setLayout(buildStacked());
      break;
    case View::FunctionKeys:
      setLayout(buildFunctionKeys());
      break;
    case View::PcKeyboard:
      setLayout(buildPcKeyboard(keyboard));
      break;
  }
  layout()->setContentsMargins({});
  showTable();
}

QLayout* GroupPage::buildOneLayer() {
  auto* Frame1 = new QGroupBox(session_.texts.trimmed(functionListTitle));
  (new QVBoxLayout(Frame1))->addWidget(buildList(Normale));
  auto* top = new QHBoxLayout;
  top->addWidget(buildLayerChoice(), 1);
  top->addWidget(Frame1, 1);
  layers[Shift].list = layers[Normale].list;
  layers[Shift].text = layers[Normale].text;

  auto* page = new QVBoxLayout;
  page->addLayout(top, 1);
  for (const Layer layer : bothLayers) {
    page->addWidget(frames_[layer] = buildFrame(layer));
    (new QVBoxLayout(frames_[layer]))->addWidget(buildKeys(layer, {56, 44}), 0, Qt::AlignCenter);
  }
  return page;
}

QWidget* GroupPage::buildLayerChoice() {
  auto* card = new QGroupBox(session_.texts.trimmed(keyInEdit));
  auto* choice = new QHBoxLayout;
  choice->setSpacing(20);
  for (const Layer layer : bothLayers) {
    choice->addWidget(Option1[layer] = new QRadioButton(layerName(session_.texts, layer)));
    connect(Option1[layer], &QRadioButton::toggled, this, [this, layer](bool chosen) {
      if (chosen)
        Option1_Click(layer);
    });
  }
  choice->addStretch(1);

  auto* grid = new QGridLayout(card);
  grid->addLayout(choice, 0, 0, 1, 2);
  grid->addWidget(buildText(Normale), 1, 0, 1, 2);
  grid->setRowStretch(2, 1);
  grid->addWidget(Shape21 = new platform::Lamp, 3, 0, Qt::AlignCenter);
  grid->addWidget(label(keyInEdit), 3, 1);
  grid->addWidget(sampleKey(KeyState::Enabled), 4, 0);
  grid->addWidget(label(changeableKey), 4, 1);
  grid->addWidget(sampleKey(KeyState::Disabled), 5, 0);
  grid->addWidget(label(fixedKey), 5, 1);
  grid->setColumnStretch(1, 1);
  return card;
}

QLayout* GroupPage::buildSideBySide() {
  constexpr int keysWidth = 456;
  const int width = std::min(keysWidth / table_.group->grid.columns - keySpacing, 84);
  auto* page = new QHBoxLayout;
  for (const Layer layer : bothLayers) {
    page->addWidget(frames_[layer] = buildFrame(layer), 1);
    auto* column = new QVBoxLayout(frames_[layer]);
    column->addWidget(label(functionsCaption));
    column->addWidget(buildList(layer), 1);
    column->addWidget(buildText(layer));
    column->addWidget(buildKeys(layer, {width, 40}), 0, Qt::AlignCenter);
  }
  return page;
}

QLayout* GroupPage::buildStacked() {
  auto* page = new QVBoxLayout;
  for (const Layer layer : bothLayers) {
    page->addWidget(frames_[layer] = buildFrame(layer), 1);
    auto* grid = new QGridLayout(frames_[layer]);
    grid->setContentsMargins(12, 8, 12, 8);
    grid->addWidget(buildKeys(layer, {60, 33}), 0, 0, 3, 1, Qt::AlignCenter);
    grid->addWidget(label(functionsCaption), 0, 1);
    grid->addWidget(buildList(layer), 1, 1);
    grid->addWidget(buildText(layer), 2, 1);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(1, 1);
  }
  return page;
}

QLayout* GroupPage::buildFunctionKeys() {
  constexpr QSize keySize(130, 48);
  auto* Frame6 = new QGroupBox(session_.texts.trimmed(programmableKeys));
  auto* Label6 = new QHBoxLayout;
  for (int key = 1; key <= table_.group->keys; ++key)
    Label6->addWidget(new QLabel('F' + QString::number(key)), 1, Qt::AlignCenter);
  auto* column = new QVBoxLayout(Frame6);
  column->addWidget(buildList(Shift), 1);
  column->addLayout(Label6);
  column->addWidget(buildKeys(Shift, keySize));
  for (KeyButton* key : layers[Shift].keys) {
    key->setFont(font());
    platform::makeHeading(*key);
  }

  auto* card = new QGroupBox(layerName(session_.texts, Shift));
  (new QVBoxLayout(card))->addWidget(Picture1 = new QLabel, 0, Qt::AlignCenter);
  auto* page = new QHBoxLayout;
  page->addWidget(card, 1);
  page->addWidget(Frame6);
  return page;
}

QLayout* GroupPage::buildPcKeyboard(const Keyboard& keyboard) {
  auto* card = new QGroupBox;
  auto* inside = new QVBoxLayout(card);
  inside->setContentsMargins(10, 6, 4, 6);
  inside->addWidget(Image1 = new LegendPicture(pcLegends(session_.texts, keyboard)), 0, Qt::AlignCenter);
  auto* page = new QVBoxLayout;
  page->addWidget(card);
  return page;
}

QGroupBox* GroupPage::buildFrame(Layer layer) const {
  auto* frame = new QGroupBox(layerName(session_.texts, layer));
  platform::setTextColour(*frame, layerColour(layer));
  return frame;
}

QWidget* GroupPage::buildKeys(Layer layer, QSize size) {
  auto* board = new QWidget;
  auto* grid = new QGridLayout(board);
  grid->setContentsMargins({});
  grid->setSpacing(keySpacing);
  for (int index = 0; index < table_.group->keys; ++index) {
    auto* key = new KeyButton(layer);
    key->setFixedSize(size);
    DISPONITASTI(*grid, table_.group->grid, index, *key);
    // The arrow keys check a key without a click; a second click changes no check.
    const auto selectIfChecked = [this, layer, index](bool checked) {
      if (checked)
        select(layer, index);
    };
    connect(key, &KeyButton::toggled, this, selectIfChecked);
    connect(key, &KeyButton::clicked, this, selectIfChecked);
    layers[layer].keys.push_back(key);
  }
  return board;
}

QWidget* GroupPage::buildList(Layer layer) {
  QListWidget* const list = layers[layer].list = new QListWidget;
  list->setToolTip(session_.texts[doubleClickAssigns]);
  list->setUniformItemSizes(true);
  list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  list->setMinimumSize(280, leastListHeight);
  const auto chosen = [this, layer] { List_DblClick(StratoAttivo.value_or(layer)); };
  connect(list, &QListWidget::itemDoubleClicked, this, chosen);
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
    (new QShortcut(key, list, this, chosen, Qt::WidgetShortcut))->setAutoRepeat(false);
  return list;
}

QWidget* GroupPage::buildText(Layer layer) {
  QLineEdit* const text = layers[layer].text = new QLineEdit;
  text->setReadOnly(true);
  text->setFocusPolicy(Qt::NoFocus);
  platform::setBackground(*text, platform::colours::lightYellow);
  return text;
}

QLabel* GroupPage::label(Text text) const {
  return new QLabel(session_.texts.trimmed(text));
}

// A line's row is its code, so separators are only hidden.
void GroupPage::setFunctions(const QStringList& lines) {
  for (QListWidget* list : findChildren<QListWidget*>()) {
    list->addItems(lines);
    for (int row = 1; row < lines.size(); ++row)
      if (isSeparator(lines[row]) && isSeparator(lines[row - 1]))
        list->setRowHidden(row, true);
  }
}

void GroupPage::setPicture(const QPixmap& picture) {
  if (Picture1 != nullptr)
    Picture1->setPixmap(picture);
  if (Image1 != nullptr)
    Image1->setPicture(picture);
}

void GroupPage::showTable() {
  for (const Layer layer : table_.group->layers()) {
    LayerControls& controls = layers[layer];
    for (int index = 0; KeyButton * key : controls.keys) {
      key->setText(table_.hasKeys() ? table_.Tasti[layer][index].Caption : QString());
      key->setState(stateOf(table_, layer, index++));
    }
    controls.list->setEnabled(table_.hasKeys());
    if (controls.IndiceTasto >= 0 && table_.hasKeys())
      select(layer, controls.IndiceTasto);
  }
}

void GroupPage::focusKeys() {
  for (const Layer layer : table_.group->layers())
    if (layers[layer].list->isEnabled())
      return layers[layer].list->setFocus();
}

void GroupPage::Option1_Click(Layer layer) {
  StratoAttivo = layer;
  frames_[layer == Normale ? Shift : Normale]->hide();
  frames_[layer]->show();
  layers[layer].text->setText(layers[layer].TestoTasto);
  Shape21->setColour(markColours[layer]);
}

void GroupPage::select(Layer layer, int index) {
  layers[layer].IndiceTasto = index;
  const QListWidgetItem* const line = layers[layer].list->item(table_.Tasti[layer][index].Codice);
  showText(layer, line != nullptr ? wordingOf(line->text()) : QString());
}

void GroupPage::List_DblClick(Layer layer) {
  Q_EMIT functionChosen();
  const LayerControls& controls = layers[layer];
  const int index = controls.IndiceTasto;
  const QListWidgetItem* const line = controls.list->currentItem();
  const std::optional<int> function = line != nullptr ? functionOf(line->text()) : std::nullopt;
  if (!function)
    return;
  if (index < 0)
    return platform::boxes::information(session_.texts[chooseKeyFirst]);
  if (stateOf(table_, layer, index) != KeyState::Enabled)
    return;
  assign(session_, table_, layer, index, *function, [](const QString& prompt, const platform::boxes::FaultOf& faultOf) {
    return platform::boxes::rightInput(prompt, {}, {}, faultOf);
  });
  controls.keys[index]->setText(table_.Tasti[layer][index].Caption);
  select(layer, index);
}

void GroupPage::showText(Layer layer, const QString& text) {
  layers[layer].TestoTasto = text;
  if (layers[layer].text != nullptr && StratoAttivo.value_or(layer) == layer)
    layers[layer].text->setText(text);
}

}  // namespace configurator::classic
