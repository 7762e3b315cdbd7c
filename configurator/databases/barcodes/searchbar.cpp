#include "configurator/databases/barcodes/searchbar.h"

#include <QHBoxLayout>

#include "configurator/core/datawords.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/doubleclickfilter.h"

namespace configurator {
namespace {

constexpr auto findFirstCaption = Text{193};
constexpr auto findNextCaption = Text{531};
constexpr auto noFurtherCode = Text{532};

// One or two blanks are no text to search for, but three or more can be part of a code.
bool isEmptySearch(const QString& code) {
  return QStringView(u"  ").startsWith(code);
}

}  // namespace

SearchBar::SearchBar(const Texts& texts, PluGrid& grid, HitStyle hitStyle)
    : codeEdit(new QLineEdit),
      findButton(new QPushButton(texts.trimmed(findNextCaption))),
      texts_(texts),
      grid_(grid),
      hitStyle_(hitStyle) {
  findButton->setMinimumWidth(findButton->sizeHint().width());  // the button keeps its size when its caption changes
  findButton->setText(texts.trimmed(findFirstCaption));
  findButton->setMinimumWidth(std::max(findButton->minimumWidth(), findButton->sizeHint().width()));
  findButton->setAutoDefault(true);
  platform::acceptEveryClick(*findButton);
  codeEdit->setPlaceholderText(texts.trimmed(words::barCode));
  codeEdit->setMinimumWidth(130);
  setFocusProxy(codeEdit);
  connect(findButton, &QPushButton::clicked, this, &SearchBar::findNextRow);
  connect(codeEdit, &QLineEdit::returnPressed, findButton, &QPushButton::click);

  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(codeEdit, 1);
  layout->addWidget(findButton);
}

void SearchBar::reset() {
  codeEdit->clear();
  rewind();
}

void SearchBar::removeRowColour() {
  if (const int row = std::exchange(colouredRow_, 0); row != 0)
    grid_.setCellColour(row, PluGrid::CodeColumn, {});
}

void SearchBar::findNextRow() {
  if (isEmptySearch(codeEdit->text())) {
    codeEdit->clear();
    Q_EMIT nothingFound();
    return;
  }
  removeRowColour();
  if (const int row = grid_.findRow(codeEdit->text(), nextRow_); row != 0)
    return showHit(row);
  platform::boxes::information(texts_[noFurtherCode]);
  rewind();
  Q_EMIT nothingFound();
}

void SearchBar::showHit(int row) {
  nextRow_ = row + 1;
  findButton->setText(texts_.trimmed(findNextCaption));
  findButton->setFocus();
  codeEdit->setEnabled(false);
  grid_.setCurrentCell(row, PluGrid::CodeColumn);
  grid_.setTopRow(row);
  if (hitStyle_ == HitStyle::Coloured)
    grid_.setCellColour(colouredRow_ = row, PluGrid::CodeColumn, platform::colours::lightCyan);
  Q_EMIT found(row);
}

void SearchBar::rewind() {
  nextRow_ = 1;
  findButton->setText(texts_.trimmed(findFirstCaption));
  codeEdit->setEnabled(true);
  codeEdit->setFocus();
  codeEdit->selectAll();  // the next code that is typed replaces this one
}

}  // namespace configurator
