#include "keyboard_setup/windows/keymapwindow.h"

#include <QGridLayout>
#include <QLabel>

#include "platform/controls.h"

namespace keyboard_setup {
namespace {

using platform::pixels;

constexpr auto restoreQuestion = Message{250};
constexpr auto keyCaption = Message{523};
constexpr auto unusedCaption = Message{524};
constexpr std::array shapeCaptions{Message{525}, Message{526}, Message{527}, Message{528}};
constexpr auto restoreCaption = Message{529};
constexpr auto exitCaption = Message{597};

constexpr std::pair<Kind, Message> titles[] = {
    {Kind::MainKeyboard, Message{521}}, {Kind::Extension, Message{520}}, {Kind::ChipCardUnit, Message{522}}};

constexpr QColor selectedColour(0xb9, 0xd1, 0xf7);
constexpr int keySide = pixels(450);
constexpr int keyStep = pixels(480);
constexpr int labelRoom = pixels(360);
constexpr int clientWidth = pixels(6540);

QPoint cornerOf(int row, int column) {
  return {labelRoom + column * keyStep, labelRoom + row * keyStep};
}

void addLabel(QWidget* board, const QString& text, const QRect& place) {
  auto* label = new QLabel(text, board);
  label->setAlignment(Qt::AlignCenter);
  label->setGeometry(place);
  platform::setTextColour(*label, platform::colours::quiet);
}

}  // namespace

KeyMapWindow::KeyMapWindow(const Messages& messages, const DeviceRecord& record, int firstKey, QWidget* parent)
    : Window(Border::Dialog, parent),
      keyOptions(new QGroupBox),
      unused(new QCheckBox(messages[unusedCaption])),
      restore(new QPushButton(messages[restoreCaption])),
      exit(new QPushButton(messages[exitCaption])),
      messages_(messages),
      info_(record.info()),
      firstKey_(firstKey),
      grid_(record.keyMap, info_.grid()) {
  setWindowTitle(messages[std::ranges::find(titles, info_.kind, &std::pair<Kind, Message>::first)->second]);
  requestCloseOnEscape();
  addKeyOptionButtons();
  exit->setMinimumWidth(pixels(1335));
  connect(restore, &QPushButton::clicked, this, &KeyMapWindow::askToRestoreDefaults);
  connect(exit, &QPushButton::clicked, this, &Window::closeWithoutAsking);

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(makeBoard(), 0, 0, 1, 2, Qt::AlignHCenter);
  layout->addWidget(keyOptions, 1, 0, 1, 2);
  layout->addWidget(messages.makeAppliesAtOnceHint(), 2, 0, 1, 2);
  layout->addWidget(restore, 3, 0, Qt::AlignLeft);
  layout->addWidget(exit, 3, 1, Qt::AlignRight);
  centralWidget()->setMinimumWidth(std::max(clientWidth, layout->minimumSize().width()));
  clearSelection();
  keys.front()->setFocus();
}

QWidget* KeyMapWindow::makeBoard() {
  auto* board = new QWidget;
  const QPoint end = cornerOf(info_.rows, info_.columns);
  board->setFixedSize(end.x() + labelRoom / 2, end.y());
  for (int column = 0; column < info_.columns; ++column)
    addLabel(board, QString::number(column + 1), {cornerOf(0, column).x(), 0, keySide, labelRoom});
  for (int row = 0; row < info_.rows; ++row) {
    addLabel(board, QChar(u'A' + row), {0, cornerOf(row, 0).y(), labelRoom, keySide});
    for (int column = 0; column < info_.columns; ++column) {
      auto* button = new QPushButton(board);
      button->move(cornerOf(row, column));
      connect(button, &QPushButton::clicked, this, [this, place = int(keys.size())] { select(place); });
      keys.push_back(button);
    }
  }
  return board;
}

void KeyMapWindow::addKeyOptionButtons() {
  auto* layout = new QGridLayout(keyOptions);
  layout->setHorizontalSpacing(20);
  layout->addWidget(unused, 0, 0, int(shapes.size()), 1);
  connect(unused, &QCheckBox::clicked, this,
          [this](bool isUnused) { setShapeOfSelectedKey(isUnused ? key::unused : key::single); });
  for (std::size_t index = 0; index < shapes.size(); ++index) {
    QRadioButton* option = shapes[index] = new QRadioButton(messages_[shapeCaptions[index]]);
    layout->addWidget(option, int(index), 1);
    connect(option, &QRadioButton::clicked, this, [this, index] { setShapeOfSelectedKey(key::shapes[index]); });
  }
}

void KeyMapWindow::clearSelection() {
  select(noKey);
  keyOptions->setTitle(" ");  // without any title the window would change its height at the first click
}

void KeyMapWindow::select(int place) {
  selected_ = place;
  refreshKeys();
  refreshKeyOptions();
}

void KeyMapWindow::setShapeOfSelectedKey(char shapeOrUnused) {
  grid_.setShape(selected_, shapeOrUnused);
  select(selected_);
}

void KeyMapWindow::askToRestoreDefaults() {
  select(noKey);
  if (messages_.askToConfirm(restoreQuestion, Messages::Icon::Exclamation, Messages::Buttons::OkCancel))
    grid_ = KeyGrid(info_.defaultMap, info_.grid());
  clearSelection();
}

void KeyMapWindow::refreshKeys() {
  for (int place = 0; QPushButton * button : keys) {
    const char keyType = grid_.typeAt(place);
    button->setVisible(grid_.isTopLeftOfKey(place));
    button->setText(keyType == key::unused ? QString() : QString::number(firstKey_ + place));
    button->setFixedSize(key::extentOf(keyType) * keyStep - QSize(1, 1) * (keyStep - keySide));
    platform::setBackground(*button, place == selected_ ? selectedColour : QColor());
    ++place;
  }
}

void KeyMapWindow::refreshKeyOptions() {
  const bool selected = selected_ != noKey;
  const char keyType = selected ? grid_.typeAt(selected_) : key::none;
  const QByteArray allowed = selected ? grid_.allowedShapes(selected_) : QByteArray();
  keyOptions->setTitle(messages_.untrimmedMessage(keyCaption) + (selected ? QString::number(selected_ + 1) : "?"));
  unused->setEnabled(selected);
  unused->setChecked(keyType == key::unused);
  for (std::size_t index = 0; index < shapes.size(); ++index) {
    QRadioButton* option = shapes[index];
    option->setEnabled(allowed.contains(key::shapes[index]));
    // While no key is selected, no radio button is checked. An exclusive group would keep one of them checked.
    option->setAutoExclusive(selected);
    option->setChecked(key::shapes[index] == (keyType == key::unused ? key::single : keyType));
  }
}

}  // namespace keyboard_setup
