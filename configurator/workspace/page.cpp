#include "configurator/workspace/page.h"

#include <QVBoxLayout>

#include "configurator/core/commandwords.h"
#include "configurator/shell/discarding.h"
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

Page::Page(Session& session, const Database& pageDatabase, platform::Grid* pageGrid, int firstFieldColumn)
    : database(pageDatabase),
      grid(pageGrid),
      restoreButton(makeButton("undo", session.texts.trimmed(words::restoreFromFile))),
      saveButton(makeButton("save", session.texts.trimmed(words::saveToFile))),
      placeholderLabel(new QLabel(session.texts[notInConfiguration] + databaseName(session.texts, database))),
      session_(session),
      buttonRow_(new QHBoxLayout),
      layout_(new QVBoxLayout(this)) {
  placeholderLabel->setAlignment(Qt::AlignCenter);
  const auto openField = [this, firstFieldColumn](int row, int column) {
    openEditor(row, column - firstFieldColumn + Field::FirstColumn);
  };
  connect(grid, &platform::Grid::cellActivated, this, openField);
  connect(grid, &platform::Grid::cellClicked, this, openField);
  connect(restoreButton, &QPushButton::clicked, this, [this] {
    if ((isSaved() || confirmDiscardingChanges(session_, Discarding::ByOverwriting)) && runWhileBusy(&Page::readFiles))
      showChangesUndone(session_);
  });
  connect(saveButton, &QPushButton::clicked, this, [this] {
    if (runWhileBusy(&Page::writeFiles))
      showSaved(session_);
  });

  buttonRow_->addStretch(1);
  buttonRow_->addWidget(makePenDriveIcon(session));
  buttonRow_->addWidget(restoreButton);
  buttonRow_->addWidget(saveButton);
  layout_->setContentsMargins(12, 12, 12, 12);
  layout_->setSpacing(10);
  layout_->addLayout(buttonRow_);
  layout_->addWidget(grid, 1);
  layout_->addWidget(placeholderLabel, 1);
}

void Page::addButton(QWidget* button) {
  buttonRow_->insertWidget(addedButtonCount_++, button);
}

void Page::addToolRow(QLayout* toolRow) {
  layout_->insertLayout(layout_->indexOf(grid), toolRow);
}

bool Page::runWhileBusy(bool (Page::*operation)()) {
  const platform::BusyScope busy(dynamic_cast<platform::Window&>(*window()));
  return (this->*operation)();
}

void Page::updateState(bool isAvailable) {
  grid->setVisible(isAvailable);
  placeholderLabel->setVisible(!isAvailable);
  restoreButton->setEnabled(isAvailable);
  saveButton->setEnabled(!isSaved());
  Q_EMIT savedStateChanged();
}

void Page::colourRowAsChanged(int row) {
  grid->setRowColour(row, changedColour);
}

}  // namespace configurator
