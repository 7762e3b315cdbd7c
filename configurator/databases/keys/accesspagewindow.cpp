#include "configurator/databases/keys/accesspagewindow.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/keys/placing.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto title = Text{381};
constexpr auto showCaption = Text{382};
constexpr auto moveCaption = Text{1153};
constexpr auto endCaption = Text{1154};

constexpr int listedPages = 16;

platform::ChoiceBox* choiceFromOneTo(int last) {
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

// Breaks a text that is too wide into two lines, because a button does not wrap its text. Also doubles each "&", which
// would otherwise mark a shortcut.
QString fittedButtonText(const QPushButton& key, QString text) {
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
      department(choiceFromOneTo(session.limits.sizes.departments)),
      page(choiceFromOneTo(listedPages)),
      showPage(new QPushButton(session.texts.trimmed(showCaption))),
      moveKeys(new QPushButton(platform::icon("move"), session.texts[moveCaption])),
      endMoving(new QPushButton(platform::icon("check"), session.texts[endCaption])),
      session_(session),
      store_(store) {
  setWindowTitle(session.texts.trimmed(title));
  menuBar()->addAction(session.texts.trimmed(words::exit), this, &AccessPageWindow::handleCloseRequest);
  requestCloseOnEscape();
  arrangeControls();
  for (const platform::ChoiceBox* choice : {page, department})
    connect(choice, &platform::ChoiceBox::picked, this, &AccessPageWindow::showChosenPage);
  connect(showPage, &QPushButton::clicked, this, &AccessPageWindow::showChosenPage);
  connect(moveKeys, &QPushButton::clicked, this, [this] { setMoving(true); });
  connect(endMoving, &QPushButton::clicked, this, [this] { setMoving(false); });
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
    QPushButton* const key = keys.emplace_back(new QPushButton);
    key->setFixedSize(platform::pixels(rowTwips / model.accessColumns - gapTwips), twoLines);
    QFont small = model.accessKeys == common::Screen().accessKeys ? platform::fixedPitchFont() : font();
    small.setPointSizeF(8.25);
    key->setFont(small);
    platform::setBackground(*key, platform::colours::lightYellow);
    connect(key, &QPushButton::clicked, this, [this, index] { handleKeyClick(index + 1); });
    grid->addWidget(key, index / model.accessColumns, index % model.accessColumns);
  }
  return frame;
}

QLayout* AccessPageWindow::buildPageChoice() {
  auto* row = new QHBoxLayout;
  row->addWidget(new QLabel(session_.texts.trimmed(words::department)));
  row->addWidget(department);
  row->addSpacing(10);
  row->addWidget(new QLabel(session_.texts.trimmed(words::page)));
  row->addWidget(page);
  row->addStretch(1);
  row->addWidget(showPage);
  return row;
}

void AccessPageWindow::arrangeControls() {
  auto* moves = new QVBoxLayout;
  for (QPushButton* button : {moveKeys, endMoving}) {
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
  layout->addLayout(buildPageChoice(), 1, 0);
  setCentralWidget(content);
}

void AccessPageWindow::showChosenPage() {
  if (numberIn(*department) < 1 || numberIn(*page) < 1)
    return platform::boxes::exclamation(session_.texts[words::noSuchNumber]);
  shownDepartment_ = numberIn(*department);
  shownPage_ = numberIn(*page);
  drawPage();
}

void AccessPageWindow::handleKeyClick(int positionNumber) {
  if (!moving_)
    return;
  if (pickedUp_ != 0) {
    moveKey(store_, shownKeys_, std::exchange(pickedUp_, 0), positionNumber);
    Q_EMIT keyMovedOnPage();
  } else if (shownKeys_[std::size_t(positionNumber - 1)] != 0) {
    pickedUp_ = positionNumber;
  } else {
    platform::boxes::information(session_.texts[words::noKeyThere]);
  }
  drawPage();
}

void AccessPageWindow::setMoving(bool moving) {
  moving_ = moving;
  pickedUp_ = 0;
  for (QWidget* control : std::initializer_list<QWidget*>{page, department, showPage, moveKeys})
    control->setEnabled(!moving);
  endMoving->setEnabled(moving);
  drawPage();
}

void AccessPageWindow::drawPage() {
  shownKeys_ = keysOnPage(store_, shownDepartment_, shownPage_, int(keys.size()));
  for (std::size_t index = 0; index < shownKeys_.size(); ++index) {
    QPushButton& key = *keys[index];
    key.setText(shownKeys_[index] == 0 ? " "
                                       : fittedButtonText(key, store_.text(shownKeys_[index], keyField::description)));
    key.setEnabled(int(index) + 1 != pickedUp_);
  }
  centralWidget()->setCursor(pickedUp_ != 0 ? Qt::ClosedHandCursor : Qt::ArrowCursor);
}

}  // namespace configurator
