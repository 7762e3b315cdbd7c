#include "configurator/databases/keys/accesspagewindow.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>

#include "configurator/databases/keys/placing.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto title = Text{381};
constexpr auto exitCaption = Text{15};
constexpr auto pageCaption = Text{51};
constexpr auto departmentCaption = Text{344};
constexpr auto showCaption = Text{382};
constexpr auto moveCaption = Text{1153};
constexpr auto endCaption = Text{1154};
constexpr auto noSuchNumber = Text{537};
constexpr auto noKeyThere = Text{791};

constexpr int listedPages = 16;

platform::ChoiceBox* choiceUpTo(int last) {
  auto* choice = new platform::ChoiceBox;
  for (int number = 1; number <= last; ++number)
    choice->addItem(QString::number(number));
  choice->setText("1");
  choice->setMinimumWidth(70);
  return choice;
}

int numberIn(const platform::ChoiceBox& choice) {
  return int(std::clamp<qint64>(platform::leadingInteger(choice.text()), 0, std::numeric_limits<int>::max()));
}

// A button does not break its lines itself, and takes "&" for the mark of a shortcut.
QString captionFor(const QPushButton& key, QString text) {
  constexpr int margins = 14;
  const QFontMetrics metrics = key.fontMetrics();
  const int room = key.width() - margins;
  qsizetype fitting = text.size();
  while (fitting > 1 && metrics.horizontalAdvance(text.first(fitting)) > room)
    --fitting;
  if (fitting < text.size()) {
    const qsizetype blank = text.lastIndexOf(u' ', fitting);
    const qsizetype end = blank > 0 ? blank : fitting;
    text = text.first(end) + '\n' + metrics.elidedText(text.mid(end).trimmed(), Qt::ElideRight, room);
  }
  return text.replace("&", "&&");
}

}  // namespace

AccessPageWindow::AccessPageWindow(Session& session, KeyStore& store, QWidget* owner)
    : Window(Border::Dialog, owner),
      Combo2(choiceUpTo(session.limits.sizes.departments)),
      Combo1(choiceUpTo(listedPages)),
      Command1(new QPushButton(session.texts.trimmed(showCaption))),
      Command4(new QPushButton(platform::icon("move"), session.texts[moveCaption])),
      Command5(new QPushButton(platform::icon("check"), session.texts[endCaption])),
      U(menuBar()->addAction(session.texts.trimmed(exitCaption), this, &AccessPageWindow::exitCommand)),
      session_(session),
      store_(store) {
  setWindowTitle(session.texts.trimmed(title));
  exitOnEscape();
  arrange();
  for (const platform::ChoiceBox* choice : {Combo1, Combo2})
    connect(choice, &platform::ChoiceBox::picked, this, &AccessPageWindow::Command1_Click);
  connect(Command1, &QPushButton::clicked, this, &AccessPageWindow::Command1_Click);
  connect(Command4, &QPushButton::clicked, this, [this] { setMoving(true); });
  connect(Command5, &QPushButton::clicked, this, [this] { setMoving(false); });
  setMoving(false);
}

QWidget* AccessPageWindow::buildKeys() {
  constexpr int rowTwips = 7200;
  constexpr int gapTwips = 105;
  constexpr int twoLines = 42;
  const common::Screen model = screenOf(session_);
  auto* frame = new QGroupBox;
  auto* grid = new QGridLayout(frame);
  grid->setSpacing(platform::pixels(gapTwips));
  for (int index = 0; index < model.accessKeys; ++index) {
    QPushButton* const key = Command2.emplace_back(new QPushButton);
    key->setFixedSize(platform::pixels(rowTwips / model.accessColumns - gapTwips), twoLines);
    QFont small = model.accessKeys == common::Screen().accessKeys ? platform::fixedPitchFont() : font();
    small.setPointSizeF(8.25);
    key->setFont(small);
    platform::setBackground(*key, platform::colours::lightYellow);
    connect(key, &QPushButton::clicked, this, [this, index] { Command2_Click(index + 1); });
    grid->addWidget(key, index / model.accessColumns, index % model.accessColumns);
  }
  return frame;
}

QLayout* AccessPageWindow::buildChoice() {
  auto* row = new QHBoxLayout;
  row->addWidget(new QLabel(session_.texts.trimmed(departmentCaption)));
  row->addWidget(Combo2);
  row->addSpacing(10);
  row->addWidget(new QLabel(session_.texts.trimmed(pageCaption)));
  row->addWidget(Combo1);
  row->addStretch(1);
  row->addWidget(Command1);
  return row;
}

void AccessPageWindow::arrange() {
  auto* moves = new QVBoxLayout;
  for (QPushButton* button : {Command4, Command5}) {
    button->setMinimumSize(platform::pixels(1695), platform::pixels(735));
    moves->addWidget(button);
  }
  moves->addStretch(1);
  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(14, 12, 14, 12);
  layout->setSpacing(10);
  layout->addWidget(buildKeys(), 0, 0);
  layout->addLayout(moves, 0, 1);
  layout->addLayout(buildChoice(), 1, 0);
  setCentralWidget(content);
}

void AccessPageWindow::Command1_Click() {
  if (numberIn(*Combo2) < 1 || numberIn(*Combo1) < 1)
    return platform::boxes::exclamation(session_.texts[noSuchNumber]);
  department_ = numberIn(*Combo2);
  page_ = numberIn(*Combo1);
  drawPage();
}

void AccessPageWindow::Command2_Click(int position) {
  if (!moving_)
    return;
  if (pickedUp_ != 0) {
    moveKey(store_, shown_, std::exchange(pickedUp_, 0), position);
    Q_EMIT keyMoved();
  } else if (shown_[std::size_t(position - 1)] != 0) {
    pickedUp_ = position;
  } else {
    platform::boxes::information(session_.texts[noKeyThere]);
  }
  drawPage();
}

void AccessPageWindow::setMoving(bool moving) {
  moving_ = moving;
  pickedUp_ = 0;
  for (QWidget* control : std::initializer_list<QWidget*>{Combo1, Combo2, Command1, Command4})
    control->setEnabled(!moving);
  Command5->setEnabled(moving);
  drawPage();
}

void AccessPageWindow::drawPage() {
  shown_ = keysOnPage(store_, department_, page_, int(Command2.size()));
  for (std::size_t index = 0; index < shown_.size(); ++index) {
    QPushButton& key = *Command2[index];
    key.setText(shown_[index] == 0 ? " " : captionFor(key, store_.text(shown_[index], keyField::description)));
    key.setEnabled(int(index) + 1 != pickedUp_);
  }
  centralWidget()->setCursor(pickedUp_ != 0 ? Qt::ClosedHandCursor : Qt::ArrowCursor);
}

}  // namespace configurator
