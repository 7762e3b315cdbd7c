#include "configurator/keyboard/classic/keylevelswindow.h"

#include <QLabel>
#include <QPainter>
#include <algorithm>

#include "configurator/keyboard/classic/drawings.h"
#include "configurator/keyboard/classic/keybutton.h"
#include "configurator/shell/unsaved.h"
#include "platform/controls.h"
#include "platform/quickpresses.h"

namespace configurator::classic {
namespace {

constexpr auto title = Text{369};
constexpr auto exitCaption = Text{15};
constexpr auto confirmCaption = Text{35};
constexpr auto legendTitle = Text{376};
constexpr auto clickToChange = Text{380};
constexpr auto allToSupervisor = Text{370}, allToSupervisorTip = Text{375};
constexpr auto allToCashier = Text{372}, allToCashierTip = Text{374};
constexpr auto allToOperator = Text{371}, allToOperatorTip = Text{373};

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

QChar following(QChar level) {
  return level == Supervisor ? Cashier : level == Cashier ? Operator : level == Operator ? Supervisor : level;
}

}  // namespace

KeyLevelsWindow::KeyLevelsWindow(const Session& session, KeyTable& table, QWidget* owner)
    : Window(Border::Dialog, owner), session_(session), table_(table), CopiaLivelli(table.Livelli) {
  setWindowTitle(session.texts.trimmed(title));
  setWindowIcon(platform::icon("lock"));
  exitOnEscape();
  auto* Label4 = new QLabel(session.texts.trimmed(clickToChange));
  platform::setTextColour(*Label4, platform::colours::darkBlue);
  Frame1 = new QGroupBox;
  auto* keys = new QVBoxLayout(Frame1);
  keys->setContentsMargins(8, 8, 8, 8);
  keys->addWidget(buildKeys(), 1, Qt::AlignCenter);
  keys->addWidget(Label4, 0, Qt::AlignHCenter);

  setCentralWidget(new QWidget);
  auto* layout = new QHBoxLayout(centralWidget());
  layout->addWidget(Frame1, 1);
  layout->addLayout(buildPanel());
  setClientTwips(11190, 3735);
  Option1[Normale]->setChecked(true);
  Option1[Normale]->setFocus();
}

QWidget* KeyLevelsWindow::buildKeys() {
  const bool isPcKeyboard = table_.group->view == KeyGroup::View::PcKeyboard;
  QWidget* const board = isPcKeyboard ? new PcKeyboardBoard : new QWidget;
  for (int index = 0; index < table_.group->keys; ++index) {
    Command1.push_back(new QPushButton(board));
    platform::setTextColour(*Command1.back(), palette().color(QPalette::ButtonText));  // legible on grey too
    platform::takeEachClick(*Command1.back());                                         // each is one level further
    connect(Command1.back(), &QPushButton::clicked, this, [this, index] { Command1_Click(index); });
  }
  isPcKeyboard ? placeOnPcKeyboard(*board) : DISPONITASTIA(*board);
  return board;
}

void KeyLevelsWindow::DISPONITASTIA(QWidget& board) {
  const KeyGroup::Grid& grid = table_.group->grid;
  auto* layout = new QGridLayout(&board);
  layout->setContentsMargins({});
  layout->setSpacing(6);
  for (int index = 0; QPushButton * button : Command1) {
    button->setFixedSize(gridButton);
    DISPONITASTI(*layout, grid, index++, *button);
  }
  for (const int gap : grid.gaps)
    Command1[gap]->hide();
}

void KeyLevelsWindow::placeOnPcKeyboard(QWidget& board) {
  board.setFixedSize(pcKeyboardSize(pcKey));
  for (int index = 0; QPushButton * button : Command1) {
    const QRect key = pcKeyRect(index++, pcKey).toRect();
    button->setFixedSize(pcButton);
    button->move(key.x() + (key.width() - pcButton.width()) / 2, key.bottom() - 3 - pcButton.height());
  }
  for (const Legend& legend : pcLegends(session_.texts, *findKeyboard(session_.modelName)))
    Command1[legend.key]->setToolTip(legend.caption);
}

QLayout* KeyLevelsWindow::buildPanel() {
  const Texts& texts = session_.texts;
  auto* panel = new QVBoxLayout;
  panel->addWidget(buildLegend());
  auto* layers = new QHBoxLayout;
  for (const Layer layer : bothLayers) {
    layers->addWidget(Option1[layer] = new QRadioButton(layerName(texts, layer)));
    platform::setTextColour(*Option1[layer], layerColour(layer));
    connect(Option1[layer], &QRadioButton::toggled, this, [this, layer](bool chosen) {
      if (chosen)
        Option1_Click(layer);
    });
  }
  panel->addLayout(layers);
  panel->addWidget(Command4 = buildSetAll(allToSupervisor, allToSupervisorTip, Supervisor));
  panel->addWidget(Command5 = buildSetAll(allToCashier, allToCashierTip, Cashier));
  panel->addWidget(Command6 = buildSetAll(allToOperator, allToOperatorTip, Operator));
  panel->addStretch(1);

  auto* commands = new QHBoxLayout;
  commands->addWidget(Command2 = new QPushButton(texts.trimmed(exitCaption)));
  commands->addWidget(Command3 = new QPushButton(texts.trimmed(confirmCaption)));
  Command3->setDefault(true);
  connect(Command2, &QPushButton::clicked, this, &KeyLevelsWindow::exitCommand);
  connect(Command3, &QPushButton::clicked, this, &KeyLevelsWindow::Command3_Click);
  panel->addLayout(commands);
  return panel;
}

QWidget* KeyLevelsWindow::buildLegend() const {
  auto* Frame3 = new QGroupBox(session_.texts.trimmed(legendTitle));
  auto* lines = new QGridLayout(Frame3);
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
  return Frame3;
}

QPushButton* KeyLevelsWindow::buildSetAll(Text caption, Text tip, QChar level) {
  auto* button = new QPushButton(session_.texts.trimmed(caption));
  button->setToolTip(session_.texts[tip]);
  connect(button, &QPushButton::clicked, this, [this, level] {
    QString& levels = CopiaLivelli[layer_];
    levels = levels.leftJustified(table_.group->keys);
    for (QChar& each : levels)
      if (each != NotPermitted)
        each = level;
    INSERISCILIVELLINEITASTI();
  });
  return button;
}

void KeyLevelsWindow::Option1_Click(Layer layer) {
  layer_ = layer;
  Frame1->setTitle(layerName(session_.texts, layer));
  platform::setTextColour(*Frame1, layerColour(layer));
  INSERISCILIVELLINEITASTI();
}

void KeyLevelsWindow::Command1_Click(int index) {
  QString& levels = CopiaLivelli[layer_];
  if (index < levels.size())
    levels[index] = following(levels[index]);
  INSERISCILIVELLINEITASTI();
}

void KeyLevelsWindow::Command3_Click() {
  table_.Livelli = CopiaLivelli;
  leave();
}

void KeyLevelsWindow::exitCommand() {
  if (CopiaLivelli == table_.Livelli || mayDropChanges(session_))
    leave();
}

void KeyLevelsWindow::INSERISCILIVELLINEITASTI() {
  for (int index = 0; QPushButton * button : Command1) {
    if (table_.hasKeys())
      button->setToolTip(table_.Tasti[layer_][index].Caption.trimmed());
    const QString level = CopiaLivelli[layer_].mid(index++, 1).trimmed();
    const bool permitted = level != NotPermitted;
    button->setText(level);
    button->setEnabled(permitted);
    platform::setBackground(*button, permitted ? platform::colours::lightYellow : notPermittedColour);
  }
}

}  // namespace configurator::classic
