#include "configurator/databases/barcodes/searchbar.h"

#include <QHBoxLayout>
#include <QKeyEvent>

#include "configurator/core/datawords.h"
#include "configurator/settings/faultnote.h"
#include "platform/doubleclickfilter.h"
#include "platform/textboxes.h"

namespace configurator {
namespace {

constexpr auto findFirstCaption = Text{193};
constexpr auto findNextCaption = Text{531};
constexpr auto noFurtherCode = Text{532};
constexpr auto notInList = Text{776};

// One or two blanks are no text to search for, but three or more can be part of a code.
bool isEmptySearch(const QString& code) {
  return QStringView(u"  ").startsWith(code);
}

}  // namespace

SearchBar::SearchBar(const Texts& texts, PluGrid& grid, const QColor& hitColour)
    : codeEdit(new QLineEdit),
      findButton(new QPushButton(texts.trimmed(findNextCaption))),
      texts_(texts),
      grid_(grid),
      hitColour_(hitColour) {
  findButton->setMinimumWidth(findButton->sizeHint().width());  // the button keeps its size when its caption changes
  findButton->setText(texts.trimmed(findFirstCaption));
  findButton->setMinimumWidth(std::max(findButton->minimumWidth(), findButton->sizeHint().width()));
  findButton->setAutoDefault(true);
  platform::acceptEveryClick(*findButton);
  codeEdit->setPlaceholderText(texts.trimmed(words::barCode));
  codeEdit->setMinimumWidth(130);
  platform::selectOnClick(*codeEdit, platform::SelectingClick::First);
  codeEdit->installEventFilter(this);
  setFocusProxy(codeEdit);
  connect(findButton, &QPushButton::clicked, this, &SearchBar::findNextRow);
  connect(codeEdit, &QLineEdit::returnPressed, findButton, &QPushButton::click);
  connect(codeEdit, &QLineEdit::textEdited, this, &SearchBar::rewind);

  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(codeEdit, 1);
  layout->addWidget(findButton);
}

void SearchBar::reset() {
  codeEdit->clear();
  codeEdit->setFocus();
  rewind();
}

void SearchBar::removeRowColour() {
  if (const int row = std::exchange(colouredRow_, 0); row != 0)
    grid_.setCellColour(row, PluGrid::CodeColumn, {});
}

void SearchBar::showMissing(const QString& code) {
  codeEdit->setText(code);
  rewind();
  refuseCode(code + " : " + texts_.trimmed(notInList));
  Q_EMIT nothingFound();
}

bool SearchBar::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress)
    return false;
  const auto& key = static_cast<const QKeyEvent&>(*event);
  if (!platform::typesCharacter(key))
    return false;
  const auto time = static_cast<qint64>(key.timestamp());
  if (codeEdit->selectedText() == codeEdit->text()) {
    codeStart_ = time;
    typedLength_ = 0;
  }
  codeDuration_ = time - codeStart_;
  ++typedLength_;
  return false;
}

bool SearchBar::isCodeScanned() const {
  constexpr int maxScannerPause = 30;  // milliseconds between two characters; no user types that fast
  return codeEdit->text().size() == typedLength_ && codeDuration_ < maxScannerPause * (typedLength_ - 1);
}

void SearchBar::findNextRow() {
  const QString trimmedCode = codeEdit->text().trimmed();  // a pasted code may have blanks at its ends
  const QString code = trimmedCode.isEmpty() ? codeEdit->text() : trimmedCode;
  if (isEmptySearch(code)) {
    removeRowColour();
    reset();
    Q_EMIT nothingFound();
  } else if (const int row = grid_.findRow(code, nextRow_); row != 0) {
    showHit(row);
  } else if (nextRow_ > 1) {  // the user may have pressed Enter once too often: the last hit stays
    rewind();
    refuseCode(texts_[noFurtherCode]);
  } else {
    removeRowColour();
    showMissing(code);
  }
}

void SearchBar::showHit(int row) {
  nextRow_ = row + 1;
  findButton->setText(texts_.trimmed(findNextCaption));
  showFault(*codeEdit, {});
  platform::focusAndSelect(*codeEdit);
  removeRowColour();
  grid_.setCurrentCell(row, PluGrid::CodeColumn);
  grid_.setTopRow(row);
  grid_.setCellColour(colouredRow_ = row, PluGrid::CodeColumn, hitColour_);
  Q_EMIT found(row);
}

// Shows the reason below the code. A message box would take the next scanned code.
void SearchBar::refuseCode(const QString& reason) {
  showFault(*codeEdit, reason);
  platform::focusAndSelect(*codeEdit);
}

void SearchBar::rewind() {
  showFault(*codeEdit, {});
  nextRow_ = 1;
  findButton->setText(texts_.trimmed(findFirstCaption));
}

}  // namespace configurator
