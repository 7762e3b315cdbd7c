#include "configurator/keyboard/classic/keylevelswindow.h"

#include <QLabel>
#include <QPainter>
#include <algorithm>

#include "configurator/core/commandwords.h"
#include "configurator/keyboard/classic/drawings.h"
#include "configurator/keyboard/classic/keybutton.h"
#include "configurator/shell/discarding.h"
#include "platform/controls.h"
#include "platform/doubleclickfilter.h"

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

constexpr QSize gridButtonSize(36, 36);
constexpr QSizeF pcKeySize(32, 44);
constexpr QSize pcButtonSize(24, 22);
constexpr QRgb notPermittedColour = 0xffc0c0c0;

class PcKeyboardWidget : public QWidget {
 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    drawPcKeyboard(painter, pcKeySize);
  }
};

QChar nextLevel(QChar level) {
  return level == Supervisor ? Cashier : level == Cashier ? Operator : level == Operator ? Supervisor : level;
}

}  // namespace

KeyLevelsWindow::KeyLevelsWindow(const Session& session, KeyTable& table, QWidget* parent)
    : Window(Border::Dialog, parent), session_(session), table_(table), levels_(table.levels) {
  setWindowTitle(session.texts.trimmed(title));
  setWindowIcon(platform::icon("lock"));
  requestCloseOnEscape();
  auto* hint = new QLabel(session.texts.trimmed(clickToChange));
  platform::setTextColour(*hint, platform::colours::darkBlue);
  layerFrame = new QGroupBox;
  auto* column = new QVBoxLayout(layerFrame);
  column->setContentsMargins(8, 8, 8, 8);
  column->addWidget(buildKeys(), 1, Qt::AlignCenter);
  column->addWidget(hint, 0, Qt::AlignHCenter);

  setCentralWidget(new QWidget);
  auto* layout = new QHBoxLayout(centralWidget());
  layout->addWidget(layerFrame, 1);
  layout->addLayout(buildPanel());
  setContentSizeTwips(11190, 3735);
  layerButtons[Normal]->setChecked(true);
  layerButtons[Normal]->setFocus();
}

QWidget* KeyLevelsWindow::buildKeys() {
  const bool isPcKeyboard = table_.group->view == KeyGroup::View::PcKeyboard;
  QWidget* const container = isPcKeyboard ? new PcKeyboardWidget : new QWidget;
  for (int index = 0; index < table_.group->keyCount; ++index) {
    levelButtons.push_back(new QPushButton(container));
    platform::setTextColour(*levelButtons.back(),
                            palette().color(QPalette::ButtonText));  // also legible on a grey button
    platform::acceptEveryClick(*levelButtons.back());                // each click moves the key on to the next level
    connect(levelButtons.back(), &QPushButton::clicked, this, [this, index] { switchKeyToNextLevel(index); });
  }
  isPcKeyboard ? placeButtonsOnPcKeyboard(*container) : placeButtonsOnGrid(*container);
  return container;
}

void KeyLevelsWindow::placeButtonsOnGrid(QWidget& container) {
  const KeyGroup::Grid& grid = table_.group->grid;
  auto* layout = new QGridLayout(&container);
  layout->setContentsMargins({});
  layout->setSpacing(6);
  for (int index = 0; QPushButton * button : levelButtons) {
    button->setFixedSize(gridButtonSize);
    placeKey(*layout, grid, index++, *button);
  }
  for (const int gap : grid.gaps)
    levelButtons[gap]->hide();
}

void KeyLevelsWindow::placeButtonsOnPcKeyboard(QWidget& container) {
  container.setFixedSize(pcKeyboardSize(pcKeySize));
  for (int index = 0; QPushButton * button : levelButtons) {
    const QRect keyRect = pcKeyRect(index++, pcKeySize).toRect();
    button->setFixedSize(pcButtonSize);
    button->move(keyRect.x() + (keyRect.width() - pcButtonSize.width()) / 2,
                 keyRect.bottom() - 3 - pcButtonSize.height());
  }
  for (const Legend& legend : pcLegends(session_.texts, *findKeyboard(session_.modelName)))
    levelButtons[legend.key]->setToolTip(legend.caption);
}

QLayout* KeyLevelsWindow::buildPanel() {
  const Texts& texts = session_.texts;
  auto* panel = new QVBoxLayout;
  panel->addWidget(buildLegend());
  auto* layerRow = new QHBoxLayout;
  for (const Layer layer : bothLayers) {
    layerRow->addWidget(layerButtons[layer] = new QRadioButton(layerName(texts, layer)));
    platform::setTextColour(*layerButtons[layer], layerColour(layer));
    connect(layerButtons[layer], &QRadioButton::toggled, this, [this, layer](bool checked) {
      if (checked)
        showLayer(layer);
    });
  }
  panel->addLayout(layerRow);
  panel->addWidget(allToSupervisorButton = buildSetAllButton(allToSupervisorCaption, allToSupervisorTip, Supervisor));
  panel->addWidget(allToCashierButton = buildSetAllButton(allToCashierCaption, allToCashierTip, Cashier));
  panel->addWidget(allToOperatorButton = buildSetAllButton(allToOperatorCaption, allToOperatorTip, Operator));
  panel->addStretch(1);

  auto* buttonRow = new QHBoxLayout;
  buttonRow->addWidget(exitButton = new QPushButton(texts.trimmed(words::exit)));
  buttonRow->addWidget(confirmButton = new QPushButton(texts.trimmed(words::confirm)));
  confirmButton->setDefault(true);
  connect(exitButton, &QPushButton::clicked, this, &KeyLevelsWindow::requestClose);
  connect(confirmButton, &QPushButton::clicked, this, &KeyLevelsWindow::applyAndClose);
  panel->addLayout(buttonRow);
  return panel;
}

QWidget* KeyLevelsWindow::buildLegend() const {
  auto* legend = new QGroupBox(session_.texts.trimmed(legendTitle));
  auto* grid = new QGridLayout(legend);
  grid->setVerticalSpacing(4);
  grid->setColumnStretch(0, 1);
  for (int row = 0; const auto& [level, name] : levelNames) {
    for (int column = 0; const QString& text : {session_.texts.trimmed(name), "= " + QString(level)}) {
      auto* label = new QLabel(text);
      if (level == NotPermitted)
        platform::setTextColour(*label, platform::colours::lightRed);
      grid->addWidget(label, row, column++);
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
    for (QChar& keyLevel : levels)
      if (keyLevel != NotPermitted)
        keyLevel = level;
    showPermissionLevels();
    confirmButton->setFocus();  // for Enter
  });
  return button;
}

void KeyLevelsWindow::showLayer(Layer layer) {
  layer_ = layer;
  layerFrame->setTitle(layerName(session_.texts, layer));
  platform::setTextColour(*layerFrame, layerColour(layer));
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

// If the button of a key has the focus, for example after a click, Enter confirms the levels of all keys. The space bar
// changes the level of that key only.
bool KeyLevelsWindow::filterKeyPress(QKeyEvent* event) {
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  const bool isOnKey = std::ranges::find(levelButtons, focusWidget()) != levelButtons.end();
  if (isEnter && isOnKey)
    confirmButton->click();
  return isEnter && isOnKey;
}

void KeyLevelsWindow::showPermissionLevels() {
  for (int index = 0; QPushButton * button : levelButtons) {
    if (table_.hasKeys())
      button->setToolTip(table_.keys[layer_][index].text.trimmed());
    const QString level = levels_[layer_].mid(index++, 1).trimmed();
    const bool isPermitted = level != NotPermitted;
    button->setText(level);
    button->setEnabled(isPermitted);
    platform::setBackground(*button, isPermitted ? platform::colours::lightYellow : notPermittedColour);
  }
}

}  // namespace configurator::classic
