#include "keyboard_setup/windows/keymapwindow.h"

#include <QGridLayout>
#include <QLabel>

#include "platform/controls.h"

namespace keyboard_setup {
namespace {

using platform::twipsToPixels;

constexpr auto restoreQuestion = Message{250};
constexpr auto keyCaption = Message{523};
constexpr auto unusedCaption = Message{524};
constexpr std::array shapeCaptions{Message{525}, Message{526}, Message{527}, Message{528}};
constexpr auto restoreCaption = Message{529};
constexpr auto exitCaption = Message{597};

constexpr std::pair<Kind, Message> titles[] = {
    {Kind::MainKeyboard, Message{521}}, {Kind::Extension, Message{520}}, {Kind::ChipCardUnit, Message{522}}};

constexpr QColor selectedColour(0xb9, 0xd1, 0xf7);
constexpr int keySize = twipsToPixels(450);
constexpr int keyStep = twipsToPixels(480);
constexpr int labelSize = twipsToPixels(360);
constexpr int minContentWidth = twipsToPixels(6540);

QPoint topLeftOf(int row, int column) {
  return {labelSize + column * keyStep, labelSize + row * keyStep};
}

void addLabel(QWidget* board, const QString& text, const QRect& bounds) {
  auto* label = new QLabel(text, board);
  label->setAlignment(Qt::AlignCenter);
  label->setGeometry(bounds);
  platform::setTextColour(*label, platform::colours::secondaryText);
}

}  // namespace

KeyMapWindow::KeyMapWindow(const Messages& messages, const DeviceRecord& record, int firstKeyNumber, QWidget* parent)
    : Window(Border::Dialog, parent),
      optionsGroup(new QGroupBox),
      unusedKeyBox(new QCheckBox(messages[unusedCaption])),
      restoreButton(new QPushButton(messages[restoreCaption])),
      exitButton(new QPushButton(messages[exitCaption])),
      messages_(messages),
      kindInfo_(record.kindInfo()),
      firstKeyNumber_(firstKeyNumber),
      grid_(record.keyMap, kindInfo_.gridSize()) {
  setWindowTitle(messages[std::ranges::find(titles, kindInfo_.kind, &std::pair<Kind, Message>::first)->second]);
  requestCloseOnEscape();
  addKeyOptionButtons();
  exitButton->setMinimumWidth(twipsToPixels(1335));
  connect(restoreButton, &QPushButton::clicked, this, &KeyMapWindow::restoreDefaults);
  connect(exitButton, &QPushButton::clicked, this, &Window::closeWithoutAsking);

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(makeBoard(), 0, 0, 1, 2, Qt::AlignHCenter);
  layout->addWidget(optionsGroup, 1, 0, 1, 2);
  layout->addWidget(messages.makeAutoApplyHint(), 2, 0, 1, 2);
  layout->addWidget(restoreButton, 3, 0, Qt::AlignLeft);
  layout->addWidget(exitButton, 3, 1, Qt::AlignRight);
  centralWidget()->setMinimumWidth(std::max(minContentWidth, layout->minimumSize().width()));
  clearSelection();
  keyButtons.front()->setFocus();
}

QWidget* KeyMapWindow::makeBoard() {
  auto* board = new QWidget;
  const QPoint bottomRight = topLeftOf(kindInfo_.rowCount, kindInfo_.columnCount);
  board->setFixedSize(bottomRight.x() + labelSize / 2, bottomRight.y());
  for (int column = 0; column < kindInfo_.columnCount; ++column)
    addLabel(board, QString::number(column + 1), {topLeftOf(0, column).x(), 0, keySize, labelSize});
  for (int row = 0; row < kindInfo_.rowCount; ++row) {
    addLabel(board, QChar(u'A' + row), {0, topLeftOf(row, 0).y(), labelSize, keySize});
    for (int column = 0; column < kindInfo_.columnCount; ++column) {
      auto* button = new QPushButton(board);
      button->move(topLeftOf(row, column));
      connect(button, &QPushButton::clicked, this, [this, position = int(keyButtons.size())] { select(position); });
      keyButtons.push_back(button);
    }
  }
  return board;
}

void KeyMapWindow::addKeyOptionButtons() {
  auto* layout = new QGridLayout(optionsGroup);
  layout->setHorizontalSpacing(20);
  layout->addWidget(unusedKeyBox, 0, 0, int(shapeButtons.size()), 1);
  connect(unusedKeyBox, &QCheckBox::clicked, this,
          [this](bool isUnused) { setShapeOfSelectedKey(isUnused ? key::unused : key::single); });
  for (std::size_t index = 0; index < shapeButtons.size(); ++index) {
    QRadioButton* button = shapeButtons[index] = new QRadioButton(messages_[shapeCaptions[index]]);
    layout->addWidget(button, int(index), 1);
    connect(button, &QRadioButton::clicked, this, [this, index] { setShapeOfSelectedKey(key::shapes[index]); });
  }
}

void KeyMapWindow::clearSelection() {
  select(noPosition);
  optionsGroup->setTitle(" ");  // without any title the window would change its height at the first click
}

void KeyMapWindow::select(int position) {
  selectedPosition_ = position;
  refreshKeys();
  refreshKeyOptions();
}

void KeyMapWindow::setShapeOfSelectedKey(char shape) {
  grid_.setShape(selectedPosition_, shape);
  select(selectedPosition_);
}

void KeyMapWindow::restoreDefaults() {
  select(noPosition);
  if (messages_.askToConfirm(restoreQuestion, Messages::Icon::Warning, Messages::Buttons::OkCancel))
    grid_ = KeyGrid(kindInfo_.defaultKeyMap, kindInfo_.gridSize());
  clearSelection();
}

void KeyMapWindow::refreshKeys() {
  for (int position = 0; QPushButton * button : keyButtons) {
    const char keyType = grid_.typeAt(position);
    button->setVisible(grid_.isTopLeftOfKey(position));
    button->setText(keyType == key::unused ? QString() : QString::number(firstKeyNumber_ + position));
    button->setFixedSize(key::extentOf(keyType) * keyStep - QSize(1, 1) * (keyStep - keySize));
    platform::setBackground(*button, position == selectedPosition_ ? selectedColour : QColor());
    ++position;
  }
}

void KeyMapWindow::refreshKeyOptions() {
  const bool hasSelection = selectedPosition_ != noPosition;
  const char keyType = hasSelection ? grid_.typeAt(selectedPosition_) : key::none;
  const QByteArray allowedShapes = hasSelection ? grid_.allowedShapes(selectedPosition_) : QByteArray();
  optionsGroup->setTitle(messages_.untrimmedMessage(keyCaption) +
                         (hasSelection ? QString::number(selectedPosition_ + 1) : "?"));
  unusedKeyBox->setEnabled(hasSelection);
  unusedKeyBox->setChecked(keyType == key::unused);
  for (std::size_t index = 0; index < shapeButtons.size(); ++index) {
    QRadioButton* button = shapeButtons[index];
    button->setEnabled(allowedShapes.contains(key::shapes[index]));
    // While no key is selected, no radio button is checked. An exclusive group would keep one of them checked.
    button->setAutoExclusive(hasSelection);
    button->setChecked(key::shapes[index] == (keyType == key::unused ? key::single : keyType));
  }
}

}  // namespace keyboard_setup
