#include "configurator/transfer/pluformat.h"

#include "common/fields.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/transfer/formats.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;

constexpr auto formattingBarCodePlu = Text{818};
constexpr auto barCodePluNotFormatted = Text{819};
constexpr auto errorCode = Text{820};

void addOptionalNumber(Command& command, int value) {
  if (value == 0)
    command.add("");
  else
    command.add(value);
}

Command formatCommand(int part) {
  return Command("3104").add(0).add(part);
}

// Returns how many decimals an amount has. A 0 in the file of PLUs may only mean that the file is too old to have this
// number. So the number then comes from the departments' file or, if the configuration has none, from the register.
int pluDecimals(Session& session, const Format& format) {
  if (format.fieldSize(1) == 0 && !hasFormatFile(session, departments))
    if (const std::optional<Format> registerFormat = currentFormat(session, barCodePlu))
      return registerFormat->fieldSize(1);
  return amountDecimals(session, barCodePlu, format);
}

// Returns the fields that the register's bar-code PLUs are to have after an upload, with their lengths. These are the
// fields of the configuration's PLUs. Fields for links or stock are left out (length 0) if they are longer than a
// register allows.
Format pluFormatToSend(Session& session) {
  constexpr int linkPositions[] = {13, 14, 15, 16};
  constexpr int maxLinkWidth = 2;
  constexpr int stockPosition = 17;
  constexpr int maxStockWidth = 12;
  Format format = formatFromFile(session, barCodePlu);
  const auto dropIfWider = [&format](int position, int maxWidth) {
    int& width = format.fieldSizes.at(std::size_t(position) - 1);
    width = width > maxWidth ? 0 : width;
  };
  for (const int linkPosition : linkPositions)
    dropIfWider(linkPosition, maxLinkWidth);
  dropIfWider(stockPosition, maxStockWidth);
  format.fieldSizes.front() = pluDecimals(session, format);
  return format;
}

// Part 1 of the PLUs' format, as it is sent to the register: the format's name, then numbers such as the length of a
// description, in the order that the register expects.
Command firstFormatCommand(const Format& format) {
  Command command = formatCommand(1).add(format.name);
  for (const int position : {1, 3, 2, 4})
    command.add(format.fieldSize(position));
  for (const int position : {7, 5, 6, 8, 9, 10, 11, 12, 17, 13, 14, 15, 16})
    addOptionalNumber(command, format.fieldSize(position));
  return command;
}

Command totalsFormatCommand(int part, std::span<const int> numbers) {
  Command command = formatCommand(part);
  for (const int number : numbers)
    addOptionalNumber(command, number);
  return command;
}

// Sends parts 1 to 3 of the format for the register's bar-code PLUs, that is, which fields they are to have and how
// long these are. The register applies the format only when clearAndFormatPlu() sends part 4, which also clears the
// PLUs. Returns false if the register refuses a part.
bool sendFormatParts(Session& session, const Format& format) {
  const std::span<const int> totals = format.lengthsOfTotals;
  const std::size_t half = totals.size() / 2;
  bool isAccepted = true;
  for (const Command& command : {firstFormatCommand(format), totalsFormatCommand(2, totals.first(half)),
                                 totalsFormatCommand(3, totals.last(half))})
    isAccepted = askRegister(session, command).isSuccess() && isAccepted;
  return isAccepted;
}

// Returns the first text that does not fit into a register with this format, such as "8001234567897 Price 2: 1,50";
// empty: all texts fit.
QString findUnstorablePluText(Session& session, const PluFiles& files, const Format& registerFormat) {
  const Format format = files.format();
  for (int number = 1; number <= files.recordCount(); ++number) {
    const Plu plu = files.plu(number);
    if (const QString unstorableText =
            plu.deleted ? QString() : firstUnstorableText(session, plu, format, registerFormat);
        !unstorableText.isEmpty())
      return plu.key.code + ' ' + unstorableText;
  }
  return {};
}

// Whether the register has been formatted: its PLU memory is empty, and it reports the PLU fields that were sent.
bool isFormattedAs(Session& session, const Format& format) {
  const Answer answer = askRegister(session, Command("3102").add(7));
  if (!answer.isSuccess() || answer.fields.leadingNumber(3) != answer.fields.leadingNumber(4))
    return false;
  const std::optional<Format> registerFormat = formatFromRegister(session, barCodePlu);
  return registerFormat && registerFormat->fieldSizes == format.fieldSizes;
}

}  // namespace

QString findPluMismatch(Session& session) {
  const PluFiles files(session.configurationFolder);
  Format newFormat = pluFormatToSend(session);
  newFormat.isForFiles = false;
  if (const QString unstorableText = findUnstorablePluText(session, files, newFormat); !unstorableText.isEmpty())
    return unstorableText;
  const std::optional<Format> oldFormat = formatFromRegister(session, barCodePlu);
  // If the register refuses to change the fields of its PLUs, the configuration's PLUs must also fit into the fields
  // that the register has now.
  const bool isAccepted =
      !oldFormat || oldFormat->fieldSizes == newFormat.fieldSizes || sendFormatParts(session, newFormat);
  return isAccepted ? QString() : findUnstorablePluText(session, files, *oldFormat);
}

bool clearAndFormatPlu(Session& session, ClearingTracker& clearingTracker, Progress& progress) {
  progress.addLine(session.texts[formattingBarCodePlu]);
  progress.addLine(" ");
  const Format format = pluFormatToSend(session);
  // The result is ignored: if the register refuses the new format, it keeps its present one, and the upload goes on.
  // findPluMismatch() has already checked that the PLUs fit into the present format, provided that the register
  // reported this format.
  sendFormatParts(session, format);
  clearingTracker.startWatching();
  const int code = sendFormatCommand(session, formatCommand(4), [&] { return isFormattedAs(session, format); }).code;
  if (code == 0)
    return true;
  if (answerKind(code) == AnswerKind::Refused)
    clearingTracker.noteRefused(datafiles::barCodePlu);
  const QString reason = resultText(session, errorCode, code);
  progress.addLine("    " + reason);
  platform::boxes::critical(session.texts[barCodePluNotFormatted] + '\n' + reason);
  return false;
}

}  // namespace configurator
