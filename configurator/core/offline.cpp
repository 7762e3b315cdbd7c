#include "configurator/core/offline.h"

#include <QFileInfo>
#include <QScopedValueRollback>

#include "configurator/core/datafiles.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/boxes.h"
#include "platform/files.h"
#include "platform/program.h"

namespace configurator {
namespace {

constexpr auto keyIsOff = Text{652};
constexpr auto programCloses = Text{653};
constexpr auto downloadInterrupted = Text{655};
constexpr auto configurationDeleted = Text{656};
constexpr auto reconnectAndRepeat = Text{657};
constexpr auto uploadInterrupted = Text{658};
constexpr auto dataIsPartial = Text{659};
constexpr auto dataMayBePartial = Text{661};
constexpr auto keyPositionUnknown = Text{662};
constexpr auto turnKeyBack = Text{1229};
constexpr auto statusOnLine = Text{1046};
constexpr auto statusOffLine = Text{1047};
constexpr auto statusUnknown = Text{1048};

// Removes the folder that the running download created, but only if it lies directly in the archive. Returns false if
// there was no such folder, if it has files of the user's own, or if it could not be removed.
bool removeCreatedFolder(Session& session) {
  const QFileInfo folder(platform::pathOnDisk(session.createdFolder));
  const QFileInfo archive(platform::pathOnDisk(platform::programFolder() + "/Clienti"));
  if (session.createdFolder.isEmpty() || folder.absolutePath() != archive.absoluteFilePath())
    return false;
  const ErrorContext context{.routine = "ERRORECOLLEGAMENTO", .module = "Routine_G", .box = ErrorContext::Box::None};
  return attempt(session, context, false, [&] { return removeIfUnfilled(folder.filePath()); });
}

// Removes the folder that an interrupted download created. Returns what to tell the user about the interrupted download
// or upload; empty if neither was running.
QString cleanUpTransfer(Session& session, Text uploadState) {
  const Texts& texts = session.texts;
  if (!session.isTransferring)
    return {};
  switch (session.transferMode) {
    case TransferMode::Download:
      return removeCreatedFolder(session) ? texts.lines({downloadInterrupted, configurationDeleted, reconnectAndRepeat})
                                          : texts.lines({downloadInterrupted, reconnectAndRepeat});
    case TransferMode::Upload:
      return texts.lines({uploadInterrupted, uploadState, reconnectAndRepeat});
    default:
      return {};
  }
}

// Ends the program. If a transfer is running, first cleans up after it and tells the user that it was interrupted.
[[noreturn]] void endProgram(Session& session, Text uploadState, const QString& downloadTitle) {
  const bool isDownload = session.transferMode == TransferMode::Download;
  if (const QString text = cleanUpTransfer(session, uploadState); !text.isEmpty())
    platform::boxes::critical(text, isDownload ? downloadTitle : QString());
  platform::endProgramAtOnce();
}

}  // namespace

void endProgramOnLostLink(Session& session) {
  const QString title = QString::number(devices::Answer::LinkLost);
  platform::boxes::critical(session.texts.lines({words::registerOffLine, programCloses}), title);
  session.link().abort();
  endProgram(session, dataMayBePartial, title);
}

void reactToKeyLockPosition(Session& session, int position) {
  constexpr int offLine = 2;
  constexpr int keyOff = 99;
  // Two further numbers by which touch models report that they are off line.
  constexpr std::array touchOffLineCodes{100, 10035};
  const bool hasKeyLock = !session.has(common::Touch);
  const bool isOff = position == offLine || position == keyOff ||
                     (!hasKeyLock && std::ranges::count(touchOffLineCodes, position) != 0);
  const Texts& texts = session.texts;
  if (position == Link::KeyOn) {
    if (hasKeyLock)
      session.log.addToMessageList(" *KEY - " + texts.trimmed(statusOnLine));
  } else if (isOff) {
    const QString title = hasKeyLock ? QString::number(offLine) : QString();
    session.log.addToMessageList(" *KEY - " + texts.trimmed(statusOffLine) + (position == keyOff ? " 99) " : ") "));
    if (!session.isTransferring) {
      session.link().closeLine();
      return platform::boxes::critical(
          texts.lines({position == keyOff ? keyIsOff : words::registerOffLine, turnKeyBack}), title);
    }
    // While the user reads the message, the register may report another position of its key lock. The channel's signals
    // are disconnected, so that no second message opens.
    QObject::disconnect(&session.link().channel, nullptr, nullptr, nullptr);
    if (position == keyOff)
      platform::boxes::critical(texts.lines({keyIsOff, programCloses}));
    else
      platform::boxes::critical(texts.lines({words::registerOffLine, programCloses}), title);
    session.link().close();
    endProgram(session, dataIsPartial, title);
  } else {
    static bool isMessageShown = false;
    if (!isMessageShown) {  // while the user reads the message, a loose contact may report many more positions
      const QScopedValueRollback guard(isMessageShown, true);
      platform::boxes::critical(texts[keyPositionUnknown]);
    }
    session.log.addToMessageList(" *KEY - " + texts.trimmed(statusUnknown));
  }
}

}  // namespace configurator
