#include "configurator/keyboard/touch/movepanel.h"

#include <QApplication>
#include <QBoxLayout>

#include "configurator/core/commandwords.h"
#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr auto confirmHint = Text{31};
constexpr auto cancelHint = Text{32};
constexpr auto panelTitle = Text{40};

constexpr QSize targetSize(72, 22);
constexpr QSize standardKeySize(48, 28);

}  // namespace

MovePanel::MovePanel(const Texts& texts, int positionCount)
    : QGroupBox(texts[panelTitle]),
      targetGrid(new KeyGrid(positionCount, targetSize)),
      movingKey(new ColourButton(standardKeySize)),
      confirmButton(new QPushButton(platform::icon("check"), texts[words::confirm])),
      cancelButton(new QPushButton(platform::icon("undo"), texts.trimmed(words::cancel))) {
  confirmButton->setToolTip(texts[confirmHint]);
  cancelButton->setToolTip(texts.trimmed(cancelHint));
  movingKey->disableInteraction();
  auto* buttonColumn = new QVBoxLayout;
  buttonColumn->addWidget(movingKey, 1, Qt::AlignCenter);
  buttonColumn->addWidget(confirmButton);
  buttonColumn->addWidget(cancelButton);
  auto* layout = new QHBoxLayout(this);
  layout->addWidget(targetGrid, 3);
  layout->addLayout(buttonColumn, 1);
  connect(targetGrid, &KeyGrid::clicked, this, &MovePanel::chooseTarget);
  connect(confirmButton, &QPushButton::clicked, this, [this] { Q_EMIT confirmed(targetGrid->marker()->position); });
  connect(cancelButton, &QPushButton::clicked, this, &MovePanel::cancelled);
}

void MovePanel::showTargets(const Key& key, const Positions& takenPositions) {
  keySize_ = key.size();
  takenPositions_ = takenPositions;
  movingKey->setFixedSize(standardKeySize.width() * columnSpan(keySize_), standardKeySize.height() * rowSpan(keySize_));
  movingKey->setLook({.background = colourFromBgrHex(key.background)});
  targetGrid->setMarker({});
  confirmButton->setEnabled(false);
  cancelButton->setFocus();
  for (int position = targetGrid->positionCount() - 1; position >= 0; --position) {
    ColourButton* const target = targetGrid->button(position);
    target->setLook(takenPositions[position] ? ColourButton::Look{.background = Qt::black, .fadesWhenDisabled = false}
                                             : ColourButton::Look{.caption = QString::number(position + 1)});
    target->setEnabled(!takenPositions[position] && fitsOnPage(position, keySize_, targetGrid->positionCount()));
    // The first enabled position has the focus in the end: the loop runs backwards, and each enabled position takes the
    // focus from the previous one.
    target->setFocus();
  }
}

void MovePanel::chooseTarget(int position) {
  if ((coveredPositions(position, keySize_, targetGrid->positionCount()) & takenPositions_).any())
    return QApplication::beep();
  targetGrid->setMarker({{position, keySize_}});
  confirmButton->setEnabled(true);
}

}  // namespace configurator::touch
