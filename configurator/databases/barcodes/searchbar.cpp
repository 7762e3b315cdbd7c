#include "configurator/databases/barcodes/searchbar.h"

#include <QHBoxLayout>

#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/quickpresses.h"

namespace configurator {
namespace {

constexpr auto findFirst = Text{193};
constexpr auto findNext = Text{531};
constexpr auto noFurtherCode = Text{532};
constexpr auto barCode = Text{194};

// Three blanks and more can be a part of a code.
bool isNothing(const QString& text) {
  return QStringView(u"  ").startsWith(text);
}

}  // namespace

SearchBar::SearchBar(const Texts& texts, PluGrid& grid, Hit hit)
    : text(new QLineEdit), find(new QPushButton(texts.trimmed(findNext))), texts_(texts), grid_(grid), hit_(hit) {
  find->setMinimumWidth(find->sizeHint().width());  // it keeps its size when its caption changes
  find->setText(texts.trimmed(findFirst));
  find->setMinimumWidth(std::max(find->minimumWidth(), find->sizeHint().width()));
  find->setAutoDefault(true);
  platform::takeEachClick(*find);
  text->setPlaceholderText(texts.trimmed(barCode));
  text->setMinimumWidth(130);
  setFocusProxy(text);
  connect(find, &QPushButton::clicked, this, &SearchBar::search);
  connect(text, &QLineEdit::returnPressed, find, &QPushButton::click);

  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(text, 1);
  layout->addWidget(find);
}

void SearchBar::giveUp() {
  text->clear();
  rewind();
}

void SearchBar::removeColour() {
  if (const int row = std::exchange(coloured_, 0); row != 0)
    grid_.setCellColour(row, PluGrid::CodeColumn, {});
}

void SearchBar::search() {
  if (isNothing(text->text())) {
    text->clear();
    Q_EMIT ended();
    return;
  }
  removeColour();
  if (const int row = grid_.search(text->text(), PosizioneRicerca); row != 0)
    return show(row);
  platform::boxes::information(texts_[noFurtherCode]);
  rewind();
  Q_EMIT ended();
}

void SearchBar::show(int row) {
  PosizioneRicerca = row + 1;
  find->setText(texts_.trimmed(findNext));
  find->setFocus();
  text->setEnabled(false);
  grid_.setCurrent(row, PluGrid::CodeColumn);
  grid_.setTopRow(row);
  if (hit_ == Hit::Coloured)
    grid_.setCellColour(coloured_ = row, PluGrid::CodeColumn, platform::colours::lightCyan);
  Q_EMIT found(row);
}

void SearchBar::rewind() {
  PosizioneRicerca = 1;
  find->setText(texts_.trimmed(findFirst));
  text->setEnabled(true);
  text->setFocus();
  text->selectAll();  // the next code takes its place
}

}  // namespace configurator
