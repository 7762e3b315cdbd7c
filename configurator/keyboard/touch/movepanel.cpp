#include "configurator/keyboard/touch/movepanel.h"

#include <QApplication>
#include <QBoxLayout>

#include "platform/controls.h"

namespace configurator::touch {
namespace {

constexpr auto confirmHint = Text{31};
constexpr auto cancelHint = Text{32};
constexpr auto cancelCaption = Text{34};
constexpr auto confirmCaption = Text{35};
constexpr auto panelTitle = Text{40};

constexpr QSize targetSize(72, 22);
constexpr QSize shapeSize(48, 28);

}  // namespace

MovePanel::MovePanel(const Texts& texts, int positions)
    : QGroupBox(texts[panelTitle]),
      Command24(new KeyGrid(positions, targetSize)),
      Command27(new ColourButton(shapeSize)),
      Command26(new QPushButton(platform::icon("check"), texts[confirmCaption])),
      Command25(new QPushButton(platform::icon("undo"), texts.trimmed(cancelCaption))) {
  Command26->setToolTip(texts[confirmHint]);
  Command25->setToolTip(texts.trimmed(cancelHint));
  Command27->makePassive();
  auto* commands = new QVBoxLayout;
  commands->addWidget(Command27, 1, Qt::AlignCenter);
  commands->addWidget(Command26);
  commands->addWidget(Command25);
  auto* layout = new QHBoxLayout(this);
  layout->addWidget(Command24, 3);
  layout->addLayout(commands, 1);
  connect(Command24, &KeyGrid::clicked, this, &MovePanel::Command24_Click);
  connect(Command26, &QPushButton::clicked, this, [this] { Q_EMIT confirmed(Command24->marker()->position); });
  connect(Command25, &QPushButton::clicked, this, &MovePanel::cancelled);
}

void MovePanel::offer(const DatiTasto& key, const Positions& taken) {
  size_ = key.size();
  taken_ = taken;
  Command27->setFixedSize(shapeSize.width() * columnsOf(size_), shapeSize.height() * rowsOf(size_));
  Command27->setLook({.background = colourOf(key.ColoreSfondo)});
  Command24->setMarker({});
  Command26->setEnabled(false);
  Command25->setFocus();
  for (int position = Command24->positions() - 1; position >= 0; --position) {
    ColourButton* const target = Command24->key(position);
    target->setLook(taken[position] ? ColourButton::Look{.background = Qt::black, .fades = false}
                                    : ColourButton::Look{.caption = QString::number(position + 1)});
    target->setEnabled(!taken[position] && staysOnPage(position, size_, Command24->positions()));
    target->setFocus();  // stays with the first that can be picked
  }
}

void MovePanel::Command24_Click(int position) {
  if ((covered(position, size_, Command24->positions()) & taken_).any())
    return QApplication::beep();
  Command24->setMarker({{position, size_}});
  Command26->setEnabled(true);
}

}  // namespace configurator::touch
