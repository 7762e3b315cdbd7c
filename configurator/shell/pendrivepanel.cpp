#include "configurator/shell/pendrivepanel.h"

#include <QGridLayout>

#include "configurator/shell/pendrive.h"
#include "platform/controls.h"

namespace configurator {
namespace {

constexpr auto chooseFrom = Text{1145};
constexpr auto runCaption = Text{92};
constexpr auto cancelCaption = Text{34};
constexpr auto noPenDrive = Text{1206};
constexpr auto insertAndRetry = Text{1207};

}  // namespace

PenDrivePanel::PenDrivePanel(Session& session, QWidget* parent) : QGroupBox(parent), session_(session) {
  const Texts& texts = session.texts;
  drivesCaption = new QLabel(texts[chooseFrom]);
  drives = new QListWidget;
  drives->setIconSize({28, 28});
  confirm = new QPushButton(texts[runCaption]);
  confirm->setDefault(true);
  cancel = new QPushButton(texts[cancelCaption]);
  cancel->setShortcut(Qt::Key_Escape);
  connect(drives, &QListWidget::itemActivated, this, [this](QListWidgetItem* drive) {
    drives->setCurrentItem(drive);  // the keyboard may have reached it without picking it
    confirm->click();
  });

  noneFound_ = new QLabel(session.texts.lines({noPenDrive, insertAndRetry}));
  noneFound_->setAlignment(Qt::AlignCenter);
  noneFound_->setWordWrap(true);
  auto* emptyList = new QVBoxLayout(drives);
  emptyList->addWidget(noneFound_);

  auto* layout = new QGridLayout(this);
  layout->addWidget(drivesCaption, 0, 0, 1, 3);
  layout->addWidget(drives, 1, 0, 1, 3);
  layout->addWidget(confirm, 2, 1);
  layout->addWidget(cancel, 2, 2);
  layout->setColumnStretch(0, 1);
  layout->setRowStretch(1, 1);
}

void PenDrivePanel::search() {
  drives->clear();
  for (const auto& [name, folder] : findPenDrives(session_)) {
    auto* drive = new QListWidgetItem(platform::icon("pendrive"), name, drives);
    drive->setData(Qt::UserRole, folder);
    drive->setToolTip(folder);
  }
  noneFound_->setVisible(drives->count() == 0);
  if (drives->count() == 1)
    drives->setCurrentRow(0);
  drives->setFocus();
}

QString PenDrivePanel::folder() const {
  const QList<QListWidgetItem*> chosen = drives->selectedItems();
  return chosen.isEmpty() ? QString() : chosen.front()->data(Qt::UserRole).toString();
}

}  // namespace configurator
