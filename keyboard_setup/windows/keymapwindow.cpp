#include "keyboard_setup/windows/keymapwindow.h"

#include <QGridLayout>
#include <QLabel>

#include "platform/controls.h"

namespace keyboard_setup {
namespace {

using platform::pixels;

constexpr auto resetQuestion = Message{250};
constexpr auto KeyCaptionText = Message{523};
constexpr auto unusedCaption = Message{524};
constexpr std::array shapeCaptions{Message{525}, Message{526}, Message{527}, Message{528}};
constexpr auto defaultsCaption = Message{529};
constexpr auto quitCaption = Message{597};

constexpr std::pair<Kind, Message> titles[] = {
    {Kind::QK096, Message{521}}, {Kind::QK064, Message{520}}, {Kind::ICCR, Message{522}}};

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

KeyMapWindow::KeyMapWindow(const Messages& messages, const ModuleRecord& record, int firstKey, QWidget* parent)
    : Window(Border::Dialog, parent),
      KeyControls(new QGroupBox),
      UnusedCheck(new QCheckBox(messages[unusedCaption])),
      DefaultMapping(new QPushButton(messages[defaultsCaption])),
      Back(new QPushButton(messages[quitCaption])),
      messages_(messages),
      info_(record.info()),
      FirstKey(firstKey),
      grid_(record.KeyMap, info_.grid()) {
  setWindowTitle(messages[std::ranges::find(titles, info_.kind, &std::pair<Kind, Message>::first)->second]);
  exitOnEscape();
  fillKeyControls();
  Back->setMinimumWidth(pixels(1335));
  connect(DefaultMapping, &QPushButton::clicked, this, &KeyMapWindow::ResetKeyMap);
  connect(Back, &QPushButton::clicked, this, &Window::leave);

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->addWidget(makeBoard(), 0, 0, 1, 2, Qt::AlignHCenter);
  layout->addWidget(KeyControls, 1, 0, 1, 2);
  layout->addWidget(messages.newHint(), 2, 0, 1, 2);
  layout->addWidget(DefaultMapping, 3, 0, Qt::AlignLeft);
  layout->addWidget(Back, 3, 1, Qt::AlignRight);
  centralWidget()->setMinimumWidth(std::max(clientWidth, layout->minimumSize().width()));
  beginWork();
  Keys.front()->setFocus();
}

QWidget* KeyMapWindow::makeBoard() {
  auto* board = new QWidget;
  const QPoint end = cornerOf(info_.Rows, info_.Columns);
  board->setFixedSize(end.x() + labelRoom / 2, end.y());
  for (int column = 0; column < info_.Columns; ++column)
    addLabel(board, QString::number(column + 1), {cornerOf(0, column).x(), 0, keySide, labelRoom});
  for (int row = 0; row < info_.Rows; ++row) {
    addLabel(board, QChar(u'A' + row), {0, cornerOf(row, 0).y(), labelRoom, keySide});
    for (int column = 0; column < info_.Columns; ++column) {
      auto* button = new QPushButton(board);
      button->move(cornerOf(row, column));
      connect(button, &QPushButton::clicked, this, [this, place = int(Keys.size())] { select(place); });
      Keys.push_back(button);
    }
  }
  return board;
}

void KeyMapWindow::fillKeyControls() {
  auto* layout = new QGridLayout(KeyControls);
  layout->setHorizontalSpacing(20);
  layout->addWidget(UnusedCheck, 0, 0, int(KeyTypeOption.size()), 1);
  connect(UnusedCheck, &QCheckBox::clicked, this, [this](bool unused) { setType(unused ? key::unused : key::single); });
  for (std::size_t index = 0; index < KeyTypeOption.size(); ++index) {
    QRadioButton* option = KeyTypeOption[index] = new QRadioButton(messages_[shapeCaptions[index]]);
    layout->addWidget(option, int(index), 1);
    connect(option, &QRadioButton::clicked, this, [this, index] { setType(key::shapes[index]); });
  }
}

void KeyMapWindow::beginWork() {
  select(noKey);
  KeyControls->setTitle(" ");  // without any title the window would change its height at the first click
}

void KeyMapWindow::select(int place) {
  CurrentKey = place;
  ShowKeyMap();
  ShowKeyControls();
}

void KeyMapWindow::setType(char type) {
  grid_.SetKeyType(CurrentKey, type);
  select(CurrentKey);
}

void KeyMapWindow::ResetKeyMap() {
  select(noKey);
  if (messages_.givesUp(resetQuestion, Messages::Icon::Exclamation, Messages::Buttons::OkCancel))
    grid_ = KeyGrid(info_.defaultMap, info_.grid());
  beginWork();
}

void KeyMapWindow::ShowKeyMap() {
  for (int place = 0; QPushButton * button : Keys) {
    const char type = grid_.typeAt(place);
    button->setVisible(grid_.hasButton(place));
    button->setText(type == key::unused ? QString() : QString::number(FirstKey + place));
    button->setFixedSize(key::extentOf(type) * keyStep - QSize(1, 1) * (keyStep - keySide));
    platform::setBackground(*button, place == CurrentKey ? selectedColour : QColor());
    ++place;
  }
}

void KeyMapWindow::ShowKeyControls() {
  const bool selected = CurrentKey != noKey;
  const char type = selected ? grid_.typeAt(CurrentKey) : key::none;
  const QByteArray allowed = selected ? grid_.GetAllowedKeyTypes(CurrentKey) : QByteArray();
  KeyControls->setTitle(messages_.message(KeyCaptionText) + (selected ? QString::number(CurrentKey + 1) : "?"));
  UnusedCheck->setEnabled(selected);
  UnusedCheck->setChecked(type == key::unused);
  for (std::size_t index = 0; index < KeyTypeOption.size(); ++index) {
    QRadioButton* option = KeyTypeOption[index];
    option->setEnabled(allowed.contains(key::shapes[index]));
    option->setAutoExclusive(selected);  // else the last mark could not be taken away
    option->setChecked(key::shapes[index] == (type == key::unused ? key::single : type));
  }
}

}  // namespace keyboard_setup
