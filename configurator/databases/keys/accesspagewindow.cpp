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

constexpr int pageCount = 16;

platform::ChoiceBox* makeNumberBox(int maxNumber) {
  auto* box = new platform::ChoiceBox;
  for (int number = 1; number <= maxNumber; ++number)
    box->addItem(QString::number(number));
  box->setText("1");
  box->setMinimumWidth(70);
  return box;
}

int numberIn(const platform::ChoiceBox& box) {
  return int(std::clamp<qint64>(platform::leadingInteger(box.text()), 0, std::numeric_limits<int>::max()));
}

// Breaks a text that is too wide into two lines, because a button does not wrap its text. Also doubles each "&", which
// would otherwise mark a shortcut.
QString fittedButtonText(const QPushButton& button, QString text) {
  constexpr int margins = 14;
  const QFontMetrics metrics = button.fontMetrics();
  const int maxWidth = button.width() - margins;
  qsizetype length = text.size();
  while (length > 1 && metrics.horizontalAdvance(text.first(length)) > maxWidth)
    --length;
  if (length < text.size()) {
    const qsizetype blank = text.lastIndexOf(u' ', length);
    const qsizetype end = blank > 0 ? blank : length;
    text = text.first(end) + '\n' + metrics.elidedText(text.mid(end).trimmed(), Qt::ElideRight, maxWidth);
  }
  return text.replace("&", "&&");
}

}  // namespace

AccessPageWindow::AccessPageWindow(Session& session, KeyStore& store, QWidget* parent)
    : Window(Border::Dialog, parent),
      department(makeNumberBox(session.limits.sizes.departmentCount)),
      page(makeNumberBox(pageCount)),
      showPageButton(new QPushButton(session.texts.trimmed(showCaption))),
      moveKeysButton(new QPushButton(platform::icon("move"), session.texts[moveCaption])),
      endMovingButton(new QPushButton(platform::icon("check"), session.texts[endCaption])),
      session_(session),
      store_(store) {
  setWindowTitle(session.texts.trimmed(title));
  menuBar()->addAction(session.texts.trimmed(words::exit), this, &AccessPageWindow::handleCloseRequest);
  requestCloseOnEscape();
  arrangeControls();
  for (const platform::ChoiceBox* box : {page, department})
    connect(box, &platform::ChoiceBox::picked, this, &AccessPageWindow::showChosenPage);
  connect(showPageButton, &QPushButton::clicked, this, &AccessPageWindow::showChosenPage);
  connect(moveKeysButton, &QPushButton::clicked, this, [this] { setMoving(true); });
  connect(endMovingButton, &QPushButton::clicked, this, [this] { setMoving(false); });
  setMoving(false);
}

QWidget* AccessPageWindow::buildKeys() {
  constexpr int rowTwips = 7200;
  constexpr int gapTwips = 105;
  constexpr int keyHeight = 42;
  const common::Screen registerScreen = screenOf(session_);
  auto* frame = new QGroupBox;
  auto* grid = new QGridLayout(frame);
  grid->setSpacing(platform::pixels(gapTwips));
  for (int index = 0; index < registerScreen.accessKeyCount; ++index) {
    QPushButton* const key = keyButtons.emplace_back(new QPushButton);
    key->setFixedSize(platform::pixels(rowTwips / registerScreen.accessKeyColumnCount - gapTwips), keyHeight);
    QFont keyFont =
        registerScreen.accessKeyCount == common::Screen().accessKeyCount ? platform::fixedPitchFont() : font();
    keyFont.setPointSizeF(8.25);
    key->setFont(keyFont);
    platform::setBackground(*key, platform::colours::lightYellow);
    connect(key, &QPushButton::clicked, this, [this, index] { handleKeyClick(index + 1); });
    grid->addWidget(key, index / registerScreen.accessKeyColumnCount, index % registerScreen.accessKeyColumnCount);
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
  row->addWidget(showPageButton);
  return row;
}

void AccessPageWindow::arrangeControls() {
  auto* buttonColumn = new QVBoxLayout;
  for (QPushButton* button : {moveKeysButton, endMovingButton}) {
    button->setMinimumSize(platform::pixels(1695), platform::pixels(735));
    buttonColumn->addWidget(button);
  }
  buttonColumn->addStretch(1);
  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(14, 12, 14, 12);
  layout->setSpacing(10);
  layout->addWidget(buildKeys(), 0, 0);
  layout->addLayout(buttonColumn, 0, 1);
  layout->addLayout(buildPageChoice(), 1, 0);
  setCentralWidget(content);
}

void AccessPageWindow::showChosenPage() {
  if (numberIn(*department) < 1 || numberIn(*page) < 1)
    return platform::boxes::warning(session_.texts[words::noSuchNumber]);
  shownDepartment_ = numberIn(*department);
  shownPage_ = numberIn(*page);
  drawPage();
}

void AccessPageWindow::handleKeyClick(int positionNumber) {
  if (!isMoving_)
    return;
  if (sourcePosition_ != 0) {
    moveKey(store_, pageKeys_, std::exchange(sourcePosition_, 0), positionNumber);
    Q_EMIT keyMoved();
  } else if (pageKeys_[std::size_t(positionNumber - 1)] != 0) {
    sourcePosition_ = positionNumber;
  } else {
    platform::boxes::information(session_.texts[words::noKeyThere]);
  }
  drawPage();
}

void AccessPageWindow::setMoving(bool moving) {
  isMoving_ = moving;
  sourcePosition_ = 0;
  for (QWidget* control : std::initializer_list<QWidget*>{page, department, showPageButton, moveKeysButton})
    control->setEnabled(!moving);
  endMovingButton->setEnabled(moving);
  drawPage();
}

void AccessPageWindow::drawPage() {
  pageKeys_ = keysOnPage(store_, shownDepartment_, shownPage_, int(keyButtons.size()));
  for (std::size_t index = 0; index < pageKeys_.size(); ++index) {
    QPushButton& key = *keyButtons[index];
    key.setText(pageKeys_[index] == 0 ? " "
                                      : fittedButtonText(key, store_.text(pageKeys_[index], keyField::description)));
    key.setEnabled(int(index) + 1 != sourcePosition_);
  }
  centralWidget()->setCursor(sourcePosition_ != 0 ? Qt::ClosedHandCursor : Qt::ArrowCursor);
}

}  // namespace configurator
