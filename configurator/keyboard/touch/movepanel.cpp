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
constexpr QSize shapeSize(48, 28);

}  // namespace

MovePanel::MovePanel(const Texts& texts, int positions)
    : QGroupBox(texts[panelTitle]),
      targets(new KeyGrid(positions, targetSize)),
      movingKey(new ColourButton(shapeSize)),
      confirm(new QPushButton(platform::icon("check"), texts[words::confirm])),
      cancel(new QPushButton(platform::icon("undo"), texts.trimmed(words::cancel))) {
  confirm->setToolTip(texts[confirmHint]);
  cancel->setToolTip(texts.trimmed(cancelHint));
  movingKey->makePassive();
  auto* commands = new QVBoxLayout;
  commands->addWidget(movingKey, 1, Qt::AlignCenter);
  commands->addWidget(confirm);
  commands->addWidget(cancel);
  auto* layout = new QHBoxLayout(this);
  layout->addWidget(targets, 3);
  layout->addLayout(commands, 1);
  connect(targets, &KeyGrid::clicked, this, &MovePanel::chooseTarget);
  connect(confirm, &QPushButton::clicked, this, [this] { Q_EMIT confirmed(targets->marker()->position); });
  connect(cancel, &QPushButton::clicked, this, &MovePanel::cancelled);
}

void MovePanel::showTargets(const Key& key, const Positions& taken) {
  size_ = key.size();
  taken_ = taken;
  movingKey->setFixedSize(shapeSize.width() * columnSpan(size_), shapeSize.height() * rowSpan(size_));
  movingKey->setLook({.background = colourFromBgrHex(key.background)});
  targets->setMarker({});
  confirm->setEnabled(false);
  cancel->setFocus();
  for (int position = targets->positions() - 1; position >= 0; --position) {
    ColourButton* const target = targets->key(position);
    target->setLook(taken[position] ? ColourButton::Look{.background = Qt::black, .fades = false}
                                    : ColourButton::Look{.caption = QString::number(position + 1)});
    target->setEnabled(!taken[position] && staysOnPage(position, size_, targets->positions()));
    // Each enabled position takes the focus from the one before. The loop runs backwards, so the first enabled position
    // has the focus in the end.
    target->setFocus();
  }
}

void MovePanel::chooseTarget(int position) {
  if ((covered(position, size_, targets->positions()) & taken_).any())
    return QApplication::beep();
  targets->setMarker({{position, size_}});
  confirm->setEnabled(true);
}

}  // namespace configurator::touch
