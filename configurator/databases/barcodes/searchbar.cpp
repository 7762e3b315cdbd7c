#include "configurator/databases/barcodes/searchbar.h"

#include <QHBoxLayout>
#include <QKeyEvent>

#include "configurator/core/datawords.h"
#include "configurator/settings/faultnote.h"
#include "platform/application.h"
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
  connect(codeEdit, &QLineEdit::returnPressed, this, [this] {
    if (!platform::Application::isDoubleEnter())
      findButton->click();
  });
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
  if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::ContextMenu)
    typedCode_ = TypedCode(codeEdit->text());
  if (event->type() != QEvent::KeyPress)
    return false;
  const auto& key = static_cast<const QKeyEvent&>(*event);
  const bool isTab = key.key() == Qt::Key_Tab;
  const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
  // The search selects the code. The next Enter or Tab is then no part of it.
  if ((isTab || isEnter) && !codeEdit->hasSelectedText())
    typedCode_.add(key, *codeEdit);
  // Some scanners end a code with Tab.
  if (isTab && !codeEdit->hasSelectedText() && isCodeScanned()) {
    findNextRow();
    return true;
  }
  if (!platform::typesCharacter(key))
    return false;
  if (codeEdit->selectedText() == codeEdit->text())
    typedCode_ = TypedCode(codeEdit->text());
  typedCode_.add(key, *codeEdit);
  return false;
}

bool SearchBar::isCodeScanned() const {
  return typedCode_.isScannedInto(*codeEdit);
}

void SearchBar::findNextRow() {
  if (isCodeScanned() && codeEdit->text() != typedCode_.text())
    codeEdit->setText(typedCode_.text());  // a click into the box has removed the selection of the former code
  const QString trimmedCode = codeEdit->text().trimmed();  // a pasted code may have blanks at its ends
  const QString code = trimmedCode.isEmpty() ? codeEdit->text() : trimmedCode;
  if (isEmptySearch(code)) {
    removeRowColour();
    reset();
    Q_EMIT nothingFound();
  } else if (const int row = findRow(code); row != 0) {
    showHit(row);
  } else if (nextRow_ > 1) {  // the user may have pressed Enter once too often: the last hit stays
    rewind();
    refuseCode(texts_[noFurtherCode]);
  } else {
    removeRowColour();
    showMissing(code);
  }
}

// Returns the next row whose code contains the given one, or 0. A scanned code is a whole one, so a row with exactly
// this code comes first.
int SearchBar::findRow(const QString& code) const {
  const int firstRow = grid_.findRow(code, nextRow_);
  if (nextRow_ == 1 && isCodeScanned())
    for (int row = firstRow; row != 0; row = grid_.findRow(code, row + 1))
      if (grid_.text(row, PluGrid::CodeColumn) == code)
        return row;
  return firstRow;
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
