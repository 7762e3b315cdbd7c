#include "configurator/workspace/page.h"

#include <QVBoxLayout>

#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto editCaption = Text{27};
constexpr auto restoreCaption = Text{190};
constexpr auto saveCaption = Text{189};
constexpr auto fileMissing = Text{729};
constexpr auto restored = Text{739};
constexpr auto fromWorkFolder = Text{1159};
constexpr auto saved = Text{728};
constexpr auto toWorkFolder = Text{1158};

const QColor changedColour(0xdc, 0xf5, 0xdd);

QPushButton* button(const char* icon, const QString& caption) {
  return new QPushButton(platform::icon(icon), caption);
}

}  // namespace

Page::Page(Session& session, const Database& described, platform::Grid* shown)
    : database(described),
      grid(shown),
      edit(button("edit", session.texts.trimmed(editCaption))),
      restore(button("undo", session.texts.trimmed(restoreCaption))),
      save(button("save", session.texts.trimmed(saveCaption))),
      missing(new QLabel(session.texts[fileMissing] + databaseName(session.texts, database))),
      session_(session),
      commands_(new QHBoxLayout),
      layout_(new QVBoxLayout(this)) {
  missing->setAlignment(Qt::AlignCenter);
  connect(grid, &platform::Grid::opened, this, &Page::openEditor);
  connect(edit, &QPushButton::clicked, this, [this] { openEditor(grid->currentRow()); });
  connect(restore, &QPushButton::clicked, this, [this] {
    if (read())
      tellDone(restored, fromWorkFolder);
  });
  connect(save, &QPushButton::clicked, this, [this] {
    if (write())
      tellDone(saved, toWorkFolder);
  });

  auto* source = new QLabel;
  if (session.FlagPenDrive)
    source->setPixmap(platform::icon("pendrive").pixmap(24, 24));

  commands_->addWidget(edit);
  commands_->addStretch(1);
  commands_->addWidget(source);
  commands_->addWidget(restore);
  commands_->addWidget(save);
  layout_->setContentsMargins(12, 12, 12, 12);
  layout_->setSpacing(10);
  layout_->addLayout(commands_);
  layout_->addWidget(grid, 1);
  layout_->addWidget(missing, 1);
}

void Page::addCommand(QWidget* button) {
  commands_->insertWidget(commands_->indexOf(edit) + 1, button);
  setTabOrder(edit, button);
}

void Page::addTools(QLayout* tools) {
  layout_->insertLayout(layout_->indexOf(grid), tools);
}

bool Page::carryOut(const char* routine, const std::function<void()>& step) {
  return trapped(session_, {.name = routine, .module = "AllDbInGrid", .box = Trap::Box::Routine}, false, [&step] {
    step();
    return true;
  });
}

void Page::showState(bool present, int records) {
  grid->setVisible(present);
  missing->setVisible(!present);
  edit->setEnabled(present && records > 0);
  restore->setEnabled(present);
  save->setEnabled(!isSaved());
  Q_EMIT stateChanged();
}

void Page::colourChanged(int row) {
  grid->setRowColour(row, changedColour);
}

void Page::tellDone(Text done, Text onPenDrive) const {
  const TestiLingua& texts = session_.texts;
  if (session_.FlagPenDrive)
    boxes::information(texts[done] + "----> " + texts[onPenDrive] + "    ", "  PenDrive USB");
  else
    boxes::information(texts[done]);
}

}  // namespace configurator
