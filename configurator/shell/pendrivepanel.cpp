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
  Label11 = new QLabel(texts[chooseFrom]);
  List5 = new QListWidget;
  List5->setIconSize({28, 28});
  Command7 = new QPushButton(texts[runCaption]);
  Command7->setDefault(true);
  Command8 = new QPushButton(texts[cancelCaption]);
  Command8->setShortcut(Qt::Key_Escape);
  connect(List5, &QListWidget::itemActivated, this, [this](QListWidgetItem* drive) {
    List5->setCurrentItem(drive);  // the keyboard may have reached it without picking it
    Command7->click();
  });

  nothing_ = new QLabel(session.texts.lines({noPenDrive, insertAndRetry}));
  nothing_->setAlignment(Qt::AlignCenter);
  nothing_->setWordWrap(true);
  auto* emptyList = new QVBoxLayout(List5);
  emptyList->addWidget(nothing_);

  auto* layout = new QGridLayout(this);
  layout->addWidget(Label11, 0, 0, 1, 3);
  layout->addWidget(List5, 1, 0, 1, 3);
  layout->addWidget(Command7, 2, 1);
  layout->addWidget(Command8, 2, 2);
  layout->setColumnStretch(0, 1);
  layout->setRowStretch(1, 1);
}

void PenDrivePanel::search() {
  List5->clear();
  for (const auto& [name, folder] : findPenDrives(session_)) {
    auto* drive = new QListWidgetItem(platform::icon("pendrive"), name, List5);
    drive->setData(Qt::UserRole, folder);
    drive->setToolTip(folder);
  }
  nothing_->setVisible(List5->count() == 0);
  if (List5->count() == 1)
    List5->setCurrentRow(0);
  List5->setFocus();
}

QString PenDrivePanel::folder() const {
  const QList<QListWidgetItem*> chosen = List5->selectedItems();
  return chosen.isEmpty() ? QString() : chosen.front()->data(Qt::UserRole).toString();
}

}  // namespace configurator
