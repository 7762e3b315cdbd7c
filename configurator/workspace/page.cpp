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

QPushButton* makeButton(const char* icon, const QString& caption) {
  return new QPushButton(platform::icon(icon), caption);
}

}  // namespace

Page::Page(Session& session, const Database& described, platform::Grid* shown)
    : database(described),
      grid(shown),
      restoreButton(makeButton("undo", session.texts.trimmed(words::restoreFromFile))),
      saveButton(makeButton("save", session.texts.trimmed(words::saveToFile))),
      placeholder(new QLabel(session.texts[notInConfiguration] + databaseName(session.texts, database))),
      session_(session),
      buttons_(new QHBoxLayout),
      layout_(new QVBoxLayout(this)) {
  placeholder->setAlignment(Qt::AlignCenter);
  connect(grid, &platform::Grid::cellActivated, this, &Page::openEditor);
  connect(grid, &platform::Grid::cellClicked, this, &Page::openEditor);
  connect(restoreButton, &QPushButton::clicked, this, [this] {
    if ((isSaved() || confirmDiscardingChanges(session_, Discarding::ByReloading)) && runWhileBusy(&Page::readFiles))
      showChangesUndone(session_);
  });
  connect(saveButton, &QPushButton::clicked, this, [this] {
    if (runWhileBusy(&Page::writeFiles))
      showSaved(session_);
  });

  buttons_->addStretch(1);
  buttons_->addWidget(penDriveIcon(session));
  buttons_->addWidget(restoreButton);
  buttons_->addWidget(saveButton);
  layout_->setContentsMargins(12, 12, 12, 12);
  layout_->setSpacing(10);
  layout_->addLayout(buttons_);
  layout_->addWidget(grid, 1);
  layout_->addWidget(placeholder, 1);
}

void Page::addButton(QWidget* button) {
  buttons_->insertWidget(ownButtonCount_++, button);
}

void Page::addToolRow(QLayout* tools) {
  layout_->insertLayout(layout_->indexOf(grid), tools);
}

bool Page::runWhileBusy(bool (Page::*step)()) {
  const platform::BusyScope busy(dynamic_cast<platform::Window&>(*window()));
  return (this->*step)();
}

void Page::updateState(bool present) {
  grid->setVisible(present);
  placeholder->setVisible(!present);
  restoreButton->setEnabled(present);
  saveButton->setEnabled(!isSaved());
  Q_EMIT savedStateChanged();
}

void Page::colourRowAsChanged(int row) {
  grid->setRowColour(row, changedColour);
}

}  // namespace configurator
