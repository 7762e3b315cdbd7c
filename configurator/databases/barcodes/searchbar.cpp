#include "configurator/databases/barcodes/searchbar.h"

#include <QHBoxLayout>

#include "configurator/core/datawords.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/quickpresses.h"

namespace configurator {
namespace {

constexpr auto findFirst = Text{193};
constexpr auto findNext = Text{531};
constexpr auto noFurtherCode = Text{532};

// One or two blanks are no text to search for, but three or more can be part of a code.
bool isAtMostTwoBlanks(const QString& code) {
  return QStringView(u"  ").startsWith(code);
}

}  // namespace

SearchBar::SearchBar(const Texts& texts, PluGrid& grid, Hit hit)
    : code(new QLineEdit), next(new QPushButton(texts.trimmed(findNext))), texts_(texts), grid_(grid), hit_(hit) {
  next->setMinimumWidth(next->sizeHint().width());  // the button keeps its size when its caption changes
  next->setText(texts.trimmed(findFirst));
  next->setMinimumWidth(std::max(next->minimumWidth(), next->sizeHint().width()));
  next->setAutoDefault(true);
  platform::acceptEveryClick(*next);
  code->setPlaceholderText(texts.trimmed(words::barCode));
  code->setMinimumWidth(130);
  setFocusProxy(code);
  connect(next, &QPushButton::clicked, this, &SearchBar::findNextRow);
  connect(code, &QLineEdit::returnPressed, next, &QPushButton::click);

  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(code, 1);
  layout->addWidget(next);
}

void SearchBar::reset() {
  code->clear();
  rewind();
}

void SearchBar::removeRowColour() {
  if (const int row = std::exchange(colouredRow_, 0); row != 0)
    grid_.setCellColour(row, PluGrid::CodeColumn, {});
}

void SearchBar::findNextRow() {
  if (isAtMostTwoBlanks(code->text())) {
    code->clear();
    Q_EMIT nothingFound();
    return;
  }
  removeRowColour();
  if (const int row = grid_.findRow(code->text(), nextRow_); row != 0)
    return showHit(row);
  platform::boxes::information(texts_[noFurtherCode]);
  rewind();
  Q_EMIT nothingFound();
}

void SearchBar::showHit(int row) {
  nextRow_ = row + 1;
  next->setText(texts_.trimmed(findNext));
  next->setFocus();
  code->setEnabled(false);
  grid_.setCurrent(row, PluGrid::CodeColumn);
  grid_.setTopRow(row);
  if (hit_ == Hit::Coloured)
    grid_.setCellColour(colouredRow_ = row, PluGrid::CodeColumn, platform::colours::lightCyan);
  Q_EMIT found(row);
}

void SearchBar::rewind() {
  nextRow_ = 1;
  next->setText(texts_.trimmed(findFirst));
  code->setEnabled(true);
  code->setFocus();
  code->selectAll();  // the next code that is typed replaces this one
}

}  // namespace configurator
