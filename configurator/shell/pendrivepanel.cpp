#include "configurator/shell/pendrivepanel.h"

#include <QGridLayout>
#include <QScopedValueRollback>
#include <QStorageInfo>

#include "configurator/core/commandwords.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "configurator/shell/busynotice.h"
#include "configurator/shell/pendrive.h"
#include "configurator/shell/waitscope.h"
#include "platform/boxes.h"
#include "platform/controls.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/nameview.h"
#include "platform/numbers.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto chooseFrom = Text{1145};
constexpr auto noPenDrive = Text{1206};
constexpr auto insertAndRetry = Text{1207};
constexpr auto dataWillBeCopied = Text{1146};
constexpr auto toWorkArea = Text{1147};
constexpr auto askToContinue = Text{562};
constexpr auto dataWillBeWrittenBack = Text{1148};
constexpr auto discardHint = Text{1149};
constexpr auto cancelHint = Text{1739};
constexpr auto writeChanges = Text{2220};
constexpr auto folderOnDrive = Text{1150};
constexpr auto wasNotFound = Text{1151};
constexpr auto driveHasOtherData = Text{1455};
constexpr auto replaceHint = Text{1456};
constexpr auto keepHint = Text{1457};
constexpr auto presetsNotWritten = Text{1300};
constexpr auto checkPenDrive = Text{1576};
constexpr auto closeOtherProgram = Text{1458};
constexpr auto penDriveIsFull = Text{1459};
constexpr auto diskIsFull = Text{1460};
constexpr auto penDriveIsProtected = Text{1461};
constexpr auto deleteInvalidFile = Text{1672};

constexpr auto boxTitle = "  PenDrive USB";

using platform::boxes::Buttons;
using platform::boxes::Icon;
using platform::boxes::Reply;

Text adviceOn(const Session& session, int errorNumber, Direction direction) {
  using enum platform::ErrorNumber;
  const bool isReading = direction == Direction::ToWorkFolder;
  if (errorNumber == int(FileAlreadyOpen))
    return closeOtherProgram;
  if (errorNumber == int(DiskFull))
    return isReading ? diskIsFull : penDriveIsFull;
  if (!isReading && (errorNumber == int(PermissionDenied) || QStorageInfo(session.penDriveFolder).isReadOnly()))
    return penDriveIsProtected;
  return checkPenDrive;
}

void showPenDriveError(const Session& session, int errorNumber, Direction direction) {
  const QString error = "  Errore in fase di accesso alla PenDrive : " + platform::withLeadingBlank(errorNumber);
  const QString file = blockingEntryName(session);
  platform::boxes::critical(file.isEmpty() ? session.texts.explained(error, adviceOn(session, errorNumber, direction))
                                           : session.texts.explained(error, deleteInvalidFile) + "\n\n   " + file);
}

}  // namespace

PenDrivePanel::PenDrivePanel(Session& session, MainWindow& window, PresetUpdate updatePresetFiles)
    : session_(session), window_(window), updatePresetFiles_(std::move(updatePresetFiles)) {
  const Texts& texts = session.texts;
  auto* caption = new QLabel(texts[chooseFrom]);
  driveList = new platform::NameList;
  driveList->setIconSize({28, 28});
  confirmButton = new QPushButton(texts[words::run]);
  confirmButton->setDefault(true);
  cancelButton = new QPushButton(texts[words::cancel]);
  cancelButton->setShortcut(Qt::Key_Escape);
  connect(confirmButton, &QPushButton::clicked, this, &PenDrivePanel::openDrive);
  connect(cancelButton, &QPushButton::clicked, this, &PenDrivePanel::cancelChoosing);
  connect(driveList, &QListWidget::itemActivated, this, [this](QListWidgetItem* driveItem) {
    driveList->setCurrentItem(driveItem);  // the keyboard can reach an item without selecting it
    confirmButton->click();
  });

  noDriveLabel_ = new QLabel(session.texts.lines({noPenDrive, insertAndRetry}));
  noDriveLabel_->setAlignment(Qt::AlignCenter);
  noDriveLabel_->setWordWrap(true);
  auto* listLayout = new QVBoxLayout(driveList);
  listLayout->addWidget(noDriveLabel_);

  auto* layout = new QGridLayout(this);
  layout->addWidget(caption, 0, 0, 1, 3);
  layout->addWidget(driveList, 1, 0, 1, 3);
  layout->addWidget(confirmButton, 2, 1);
  layout->addWidget(cancelButton, 2, 2);
  layout->setColumnStretch(0, 1);
  layout->setRowStretch(1, 1);
}

void PenDrivePanel::beginChoosing() {
  isChoosing_ = true;
  session_.workplace = Workplace::PenDrive;
  const WaitScope wait(window_);
  listDrives();
}

void PenDrivePanel::listDrives() {
  driveList->clear();
  for (const auto& [name, folder] : findRegisterPenDrives(session_)) {
    auto* driveItem = new QListWidgetItem(platform::icon("pendrive"), name, driveList);
    driveItem->setData(Qt::UserRole, folder);
    driveItem->setToolTip(folder);
  }
  noDriveLabel_->setVisible(driveList->count() == 0);
  if (driveList->count() == 1)
    driveList->setCurrentRow(0);
  driveList->setFocus();
}

QString PenDrivePanel::selectedFolder() const {
  const QList<QListWidgetItem*> items = driveList->selectedItems();
  return items.isEmpty() ? QString() : items.front()->data(Qt::UserRole).toString();
}

void PenDrivePanel::openDrive() {
  const Texts& texts = session_.texts;
  const QString folder = selectedFolder();
  if (folder.isEmpty())
    return platform::boxes::information(texts[words::chooseDrive]);
  const QString question = texts.lines({dataWillBeCopied, toWorkArea}) + "\n\n" + texts[askToContinue];
  if (platform::boxes::show(question, Icon::Warning, Buttons::YesNo, boxTitle) != Reply::Yes)
    return;
  int error = 0;
  {
    const WaitScope wait(window_);
    error = copyFromPenDrive(session_, folder);
    platform::discardPendingInput();
  }
  if (error != 0)
    return showPenDriveError(session_, error, Direction::ToWorkFolder);
  isChoosing_ = false;
  window_.setOpenConfiguration(folder);
}

void PenDrivePanel::cancelChoosing() {
  isChoosing_ = false;
  session_.workplace = Workplace::Configuration;
  window_.refresh();
}

bool PenDrivePanel::closeDrive() {
  if (session_.filesChanged && !writeBackOrDiscard())
    return false;
  session_.workplace = Workplace::Configuration;
  session_.filesChanged = false;
  return true;
}

bool PenDrivePanel::writeBackOrDiscard() {
  const Texts& texts = session_.texts;
  const QString question = texts[writeChanges] + "\n\n" + texts.lines({dataWillBeWrittenBack, discardHint, cancelHint});
  const Reply reply = platform::boxes::show(question, Icon::Information, Buttons::YesNoCancel, boxTitle);
  if (reply != Reply::Yes)
    return reply == Reply::No;
  const QString folder = findOpenPenDrive(session_);
  if (folder.isEmpty()) {
    platform::boxes::critical(texts.lines({folderOnDrive, wasNotFound}) + "\n\n" + texts[words::wasCancelled]);
    return false;
  }
  // `folder` may belong to another pen drive than the one that the user has opened. So it replaces
  // session_.penDriveFolder only during this attempt to write. If the attempt fails, the next attempt looks for the
  // original folder again.
  const QScopedValueRollback<QString> rollback(session_.penDriveFolder, folder);
  static constexpr int presetError = -2;
  const auto write = [this](Direction direction) {
    return attempt(session_, {.routine = "COMMAND4_Click", .module = "Main", .traceSeparator = " in modulo "}, -1, [&] {
      const platform::BusyScope busy(window_);
      const BusyNotice notice(session_, window_, words::saveData);
      return updatePresetFiles_(session_) ? copyExchangeFiles(session_, direction) : presetError;
    });
  };
  int error = write(Direction::ToPenDrive);
  platform::discardPendingInput();
  if (error == otherDataError) {
    const QString warning = texts.lines({driveHasOtherData, replaceHint, keepHint});
    if (!platform::boxes::askToConfirm(warning, Icon::Warning, boxTitle))
      return false;
    error = write(Direction::ToPenDriveForced);
    platform::discardPendingInput();
  }
  if (error > 0)
    showPenDriveError(session_, error, Direction::ToPenDrive);
  else if (error == presetError)
    platform::boxes::critical(texts[presetsNotWritten], " PenDrive");
  else if (error == 0)
    platform::boxes::information(texts[words::dataSaved], " PenDrive");
  return error == 0;
}

}  // namespace configurator
