#include "configurator/databases/keys/accesspagewindow.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/keys/keyplaces.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto title = Text{381};
constexpr auto showCaption = Text{382};
constexpr auto moveCaption = Text{1153};
constexpr auto endMovingCaption = Text{1154};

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
    const qsizetype blankIndex = text.lastIndexOf(u' ', length);
    const qsizetype lineEnd = blankIndex > 0 ? blankIndex : length;
    text = text.first(lineEnd) + '\n' + metrics.elidedText(text.mid(lineEnd).trimmed(), Qt::ElideRight, maxWidth);
  }
  return text.replace("&", "&&");
}

}  // namespace

AccessPageWindow::AccessPageWindow(Session& session, KeyStore& store, QWidget* parent)
    : Window(Border::Dialog, parent),
      departmentBox(makeNumberBox(session.limits.sizes.departmentCount)),
      pageBox(makeNumberBox(pageCount)),
      showPageButton(new QPushButton(session.texts.trimmed(showCaption))),
      moveKeysButton(new QPushButton(platform::icon("move"), session.texts[moveCaption])),
      endMovingButton(new QPushButton(platform::icon("check"), session.texts[endMovingCaption])),
      session_(session),
      store_(store) {
  setWindowTitle(session.texts.trimmed(title));
  menuBar()->addAction(session.texts.trimmed(words::exit), this, &AccessPageWindow::requestClose);
  requestCloseOnEscape();
  arrangeControls();
  for (const platform::ChoiceBox* box : {pageBox, departmentBox}) {
    connect(box, &platform::ChoiceBox::picked, this, &AccessPageWindow::showChosenPage);
    // The page appears while the user types, because he may begin to move its keys without pressing Enter.
    connect(box->lineEdit(), &QLineEdit::textEdited, this, [this] {
      if (isPageChosen())
        showChosenPage();
    });
  }
  connect(showPageButton, &QPushButton::clicked, this, &AccessPageWindow::showChosenPage);
  connect(moveKeysButton, &QPushButton::clicked, this, [this] {
    showChosenPage();
    setMoving(isPageChosen());
  });
  connect(endMovingButton, &QPushButton::clicked, this, [this] { setMoving(false); });
  setMoving(false);
}

QWidget* AccessPageWindow::buildKeyButtons() {
  constexpr int rowTwips = 7200;
  constexpr int gapTwips = 105;
  constexpr int keyHeight = 42;
  const common::Screen registerScreen = screenOf(session_);
  auto* frame = new QGroupBox;
  auto* gridLayout = new QGridLayout(frame);
  gridLayout->setSpacing(platform::twipsToPixels(gapTwips));
  for (int index = 0; index < registerScreen.accessKeyCount; ++index) {
    QPushButton* const button = keyButtons.emplace_back(new QPushButton);
    button->setFixedSize(platform::twipsToPixels(rowTwips / registerScreen.accessKeyColumnCount - gapTwips), keyHeight);
    QFont keyFont =
        registerScreen.accessKeyCount == common::Screen().accessKeyCount ? platform::fixedPitchFont() : font();
    keyFont.setPointSizeF(8.25);
    button->setFont(keyFont);
    platform::setBackground(*button, platform::colours::lightYellow);
    connect(button, &QPushButton::clicked, this, [this, index] { handleKeyClick(index + 1); });
    gridLayout->addWidget(button, index / registerScreen.accessKeyColumnCount,
                          index % registerScreen.accessKeyColumnCount);
  }
  return frame;
}

QLayout* AccessPageWindow::buildPageChoice() {
  auto* layout = new QHBoxLayout;
  layout->addWidget(new QLabel(session_.texts.trimmed(words::department)));
  layout->addWidget(departmentBox);
  layout->addSpacing(10);
  layout->addWidget(new QLabel(session_.texts.trimmed(words::page)));
  layout->addWidget(pageBox);
  layout->addStretch(1);
  layout->addWidget(showPageButton);
  return layout;
}

void AccessPageWindow::arrangeControls() {
  auto* buttonColumn = new QVBoxLayout;
  for (QPushButton* button : {moveKeysButton, endMovingButton}) {
    button->setMinimumSize(platform::twipsToPixels(1695), platform::twipsToPixels(735));
    buttonColumn->addWidget(button);
  }
  buttonColumn->addStretch(1);
  auto* content = new QWidget;
  auto* layout = new QGridLayout(content);
  layout->setContentsMargins(14, 12, 14, 12);
  layout->setSpacing(10);
  layout->addWidget(buildKeyButtons(), 0, 0);
  layout->addLayout(buttonColumn, 0, 1);
  layout->addLayout(buildPageChoice(), 1, 0);
  setCentralWidget(content);
}

bool AccessPageWindow::isPageChosen() const {
  return numberIn(*departmentBox) >= 1 && numberIn(*pageBox) >= 1;
}

void AccessPageWindow::showChosenPage() {
  if (!isPageChosen())
    return platform::boxes::warning(session_.texts[words::noSuchNumber]);
  shownDepartment_ = numberIn(*departmentBox);
  shownPage_ = numberIn(*pageBox);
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
  for (QWidget* control : std::initializer_list<QWidget*>{pageBox, departmentBox, showPageButton, moveKeysButton})
    control->setEnabled(!moving);
  endMovingButton->setEnabled(moving);
  drawPage();
}

void AccessPageWindow::drawPage() {
  pageKeys_ = keysOnPage(store_, shownDepartment_, shownPage_, int(keyButtons.size()));
  for (std::size_t index = 0; index < pageKeys_.size(); ++index) {
    QPushButton& button = *keyButtons[index];
    button.setText(
        pageKeys_[index] == 0 ? " " : fittedButtonText(button, store_.text(pageKeys_[index], keyField::description)));
    button.setEnabled(int(index) + 1 != sourcePosition_);
  }
  centralWidget()->setCursor(sourcePosition_ != 0 ? Qt::ClosedHandCursor : Qt::ArrowCursor);
}

}  // namespace configurator
