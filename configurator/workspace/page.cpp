#include "configurator/workspace/page.h"

#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/shell/unsaved.h"
#include "configurator/workspace/messages.h"
#include "platform/controls.h"
#include "platform/window.h"

namespace configurator {
namespace {

constexpr auto notInConfiguration = Text{2080};

const QColor changedColour(0xdc, 0xf5, 0xdd);

QPushButton* button(const char* icon, const QString& caption) {
  return new QPushButton(platform::icon(icon), caption);
}

}  // namespace

Page::Page(Session& session, const Database& described, platform::Grid* shown)
    : database(described),
      records(shown),
      restore(button("undo", session.texts.trimmed(words::restoreFromFile))),
      save(button("save", session.texts.trimmed(words::saveToFile))),
      missing(new QLabel(session.texts[notInConfiguration] + databaseName(session.texts, database))),
      session_(session),
      commands_(new QHBoxLayout),
      layout_(new QVBoxLayout(this)) {
  missing->setAlignment(Qt::AlignCenter);
  connect(records, &platform::Grid::opened, this, &Page::openEditor);
  connect(records, &platform::Grid::cellClicked, this, &Page::openEditor);
  connect(restore, &QPushButton::clicked, this, [this] {
    if ((isSaved() || confirmDiscardingChanges(session_, Discarding::ByReadingAgain)) && whileBusy(&Page::readFiles))
      showChangesUndone(session_);
  });
  connect(save, &QPushButton::clicked, this, [this] {
    if (whileBusy(&Page::writeFiles))
      showSaved(session_);
  });

  commands_->addStretch(1);
  commands_->addWidget(penDriveIcon(session));
  commands_->addWidget(restore);
  commands_->addWidget(save);
  layout_->setContentsMargins(12, 12, 12, 12);
  layout_->setSpacing(10);
  layout_->addLayout(commands_);
  layout_->addWidget(records, 1);
  layout_->addWidget(missing, 1);
}

void Page::addCommand(QWidget* button) {
  commands_->insertWidget(ownCommands_++, button);
}

void Page::addTools(QLayout* tools) {
  layout_->insertLayout(layout_->indexOf(records), tools);
}

bool Page::whileBusy(bool (Page::*step)()) {
  const platform::BusyScope busy(dynamic_cast<platform::Window&>(*window()));
  return (this->*step)();
}

void Page::showState(bool present) {
  records->setVisible(present);
  missing->setVisible(!present);
  restore->setEnabled(present);
  save->setEnabled(!isSaved());
  Q_EMIT savedStateChanged();
}

void Page::colourRowAsChanged(int row) {
  records->setRowColour(row, changedColour);
}

}  // namespace configurator
