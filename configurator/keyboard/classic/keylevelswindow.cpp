#include "configurator/keyboard/classic/keylevelswindow.h"

#include <QLabel>
#include <QPainter>
#include <algorithm>

#include "configurator/core/commandwords.h"
#include "configurator/keyboard/classic/drawings.h"
#include "configurator/keyboard/classic/keybutton.h"
#include "configurator/shell/unsaved.h"
#include "platform/controls.h"
#include "platform/quickpresses.h"

namespace configurator::classic {
namespace {

constexpr auto title = Text{369};
constexpr auto legendTitle = Text{376};
constexpr auto clickToChange = Text{380};
constexpr auto allToSupervisorCaption = Text{370}, allToSupervisorTip = Text{375};
constexpr auto allToCashierCaption = Text{372}, allToCashierTip = Text{374};
constexpr auto allToOperatorCaption = Text{371}, allToOperatorTip = Text{373};

constexpr struct {
  QChar level;
  Text name;
} levelNames[] = {{Supervisor, Text{377}}, {Cashier, Text{378}}, {Operator, Text{220}}, {NotPermitted, Text{379}}};

constexpr QSize gridButton(36, 36);
constexpr QSizeF pcKey(32, 44);
constexpr QSize pcButton(24, 22);
constexpr QRgb notPermittedColour = 0xffc0c0c0;

class PcKeyboardBoard : public QWidget {
 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    drawPcKeyboard(painter, pcKey);
  }
};

QChar nextLevel(QChar level) {
  return level == Supervisor ? Cashier : level == Cashier ? Operator : level == Operator ? Supervisor : level;
}

}  // namespace

KeyLevelsWindow::KeyLevelsWindow(const Session& session, KeyTable& table, QWidget* owner)
    : Window(Border::Dialog, owner), session_(session), table_(table), levels_(table.levels) {
  setWindowTitle(session.texts.trimmed(title));
  setWindowIcon(platform::icon("lock"));
  requestCloseOnEscape();
  auto* hint = new QLabel(session.texts.trimmed(clickToChange));
  platform::setTextColour(*hint, platform::colours::darkBlue);
  keys = new QGroupBox;
  auto* column = new QVBoxLayout(keys);
  column->setContentsMargins(8, 8, 8, 8);
  column->addWidget(buildKeys(), 1, Qt::AlignCenter);
  column->addWidget(hint, 0, Qt::AlignHCenter);

  setCentralWidget(new QWidget);
  auto* layout = new QHBoxLayout(centralWidget());
  layout->addWidget(keys, 1);
  layout->addLayout(buildPanel());
  setContentSizeTwips(11190, 3735);
  layerChoices[Normal]->setChecked(true);
  layerChoices[Normal]->setFocus();
}

QWidget* KeyLevelsWindow::buildKeys() {
  const bool isPcKeyboard = table_.group->view == KeyGroup::View::PcKeyboard;
  QWidget* const board = isPcKeyboard ? new PcKeyboardBoard : new QWidget;
  for (int index = 0; index < table_.group->keyCount; ++index) {
    keyLevels.push_back(new QPushButton(board));
    platform::setTextColour(*keyLevels.back(), palette().color(QPalette::ButtonText));  // also legible on a grey button
    platform::acceptEveryClick(*keyLevels.back());  // each click moves the key on to the next level
    connect(keyLevels.back(), &QPushButton::clicked, this, [this, index] { switchKeyToNextLevel(index); });
  }
  isPcKeyboard ? placeButtonsOnPcKeyboard(*board) : placeButtonsOnGrid(*board);
  return board;
}

void KeyLevelsWindow::placeButtonsOnGrid(QWidget& board) {
  const KeyGroup::Grid& grid = table_.group->grid;
  auto* layout = new QGridLayout(&board);
  layout->setContentsMargins({});
  layout->setSpacing(6);
  for (int index = 0; QPushButton * button : keyLevels) {
    button->setFixedSize(gridButton);
    placeKey(*layout, grid, index++, *button);
  }
  for (const int gap : grid.gaps)
    keyLevels[gap]->hide();
}

void KeyLevelsWindow::placeButtonsOnPcKeyboard(QWidget& board) {
  board.setFixedSize(pcKeyboardSize(pcKey));
  for (int index = 0; QPushButton * button : keyLevels) {
    const QRect key = pcKeyRect(index++, pcKey).toRect();
    button->setFixedSize(pcButton);
    button->move(key.x() + (key.width() - pcButton.width()) / 2, key.bottom() - 3 - pcButton.height());
  }
  for (const Legend& legend : pcLegends(session_.texts, *findKeyboard(session_.modelName)))
    keyLevels[legend.key]->setToolTip(legend.caption);
}

QLayout* KeyLevelsWindow::buildPanel() {
  const Texts& texts = session_.texts;
  auto* panel = new QVBoxLayout;
  panel->addWidget(buildLegend());
  auto* layers = new QHBoxLayout;
  for (const Layer layer : bothLayers) {
    layers->addWidget(layerChoices[layer] = new QRadioButton(layerName(texts, layer)));
    platform::setTextColour(*layerChoices[layer], layerColour(layer));
    connect(layerChoices[layer], &QRadioButton::toggled, this, [this, layer](bool chosen) {
      if (chosen)
        showLayer(layer);
    });
  }
  panel->addLayout(layers);
  panel->addWidget(allToSupervisor = buildSetAllButton(allToSupervisorCaption, allToSupervisorTip, Supervisor));
  panel->addWidget(allToCashier = buildSetAllButton(allToCashierCaption, allToCashierTip, Cashier));
  panel->addWidget(allToOperator = buildSetAllButton(allToOperatorCaption, allToOperatorTip, Operator));
  panel->addStretch(1);

  auto* commands = new QHBoxLayout;
  commands->addWidget(exit = new QPushButton(texts.trimmed(words::exit)));
  commands->addWidget(confirm = new QPushButton(texts.trimmed(words::confirm)));
  confirm->setDefault(true);
  connect(exit, &QPushButton::clicked, this, &KeyLevelsWindow::handleCloseRequest);
  connect(confirm, &QPushButton::clicked, this, &KeyLevelsWindow::applyAndClose);
  panel->addLayout(commands);
  return panel;
}

QWidget* KeyLevelsWindow::buildLegend() const {
  auto* legend = new QGroupBox(session_.texts.trimmed(legendTitle));
  auto* lines = new QGridLayout(legend);
  lines->setVerticalSpacing(4);
  lines->setColumnStretch(0, 1);
  for (int row = 0; const auto& [level, name] : levelNames) {
    for (int column = 0; const QString& text : {session_.texts.trimmed(name), "= " + QString(level)}) {
      auto* label = new QLabel(text);
      if (level == NotPermitted)
        platform::setTextColour(*label, platform::colours::lightRed);
      lines->addWidget(label, row, column++);
    }
    ++row;
  }
  return legend;
}

QPushButton* KeyLevelsWindow::buildSetAllButton(Text caption, Text tip, QChar level) {
  auto* button = new QPushButton(session_.texts.trimmed(caption));
  button->setToolTip(session_.texts[tip]);
  connect(button, &QPushButton::clicked, this, [this, level] {
    QString& levels = levels_[layer_];
    levels = levels.leftJustified(table_.group->keyCount);
    for (QChar& each : levels)
      if (each != NotPermitted)
        each = level;
    showPermissionLevels();
  });
  return button;
}

void KeyLevelsWindow::showLayer(Layer layer) {
  layer_ = layer;
  keys->setTitle(layerName(session_.texts, layer));
  platform::setTextColour(*keys, layerColour(layer));
  showPermissionLevels();
}

void KeyLevelsWindow::switchKeyToNextLevel(int keyIndex) {
  QString& levels = levels_[layer_];
  if (keyIndex < levels.size())
    levels[keyIndex] = nextLevel(levels[keyIndex]);
  showPermissionLevels();
}

void KeyLevelsWindow::applyAndClose() {
  table_.levels = levels_;
  closeWithoutAsking();
}

void KeyLevelsWindow::handleCloseRequest() {
  if (levels_ == table_.levels || confirmDiscardingChanges(session_))
    closeWithoutAsking();
}

void KeyLevelsWindow::showPermissionLevels() {
  for (int index = 0; QPushButton * button : keyLevels) {
    if (table_.hasKeys())
      button->setToolTip(table_.keys[layer_][index].text.trimmed());
    const QString level = levels_[layer_].mid(index++, 1).trimmed();
    const bool permitted = level != NotPermitted;
    button->setText(level);
    button->setEnabled(permitted);
    platform::setBackground(*button, permitted ? platform::colours::lightYellow : notPermittedColour);
  }
}

}  // namespace configurator::classic
