#include "configurator/transfer/pluformat.h"

#include <ranges>

#include "common/fields.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/descriptions/sales.h"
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
constexpr auto formatRefused = Text{2140};
constexpr auto formatAccepted = Text{2141};
constexpr auto descriptionLengthCaption = Text{201};
constexpr auto priceCountCaption = Text{202};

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
  if (format.formatNumberAt(1) == 0 && !hasFormatFile(session, departments))
    if (const std::optional<Format> registerFormat = currentFormat(session, barCodePlu))
      return registerFormat->formatNumberAt(1);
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
    int& width = format.formatNumbers.at(std::size_t(position) - 1);
    width = width > maxWidth ? 0 : width;
  };
  for (const int linkPosition : linkPositions)
    dropIfWider(linkPosition, maxLinkWidth);
  dropIfWider(stockPosition, maxStockWidth);
  format.formatNumbers.front() = pluDecimals(session, format);
  return format;
}

// Part 1 of the PLUs' format, as it is sent to the register: the format's name, then numbers such as the length of a
// description, in the order that the register expects.
Command firstFormatCommand(const Format& format) {
  Command command = formatCommand(1).add(format.name);
  for (const int position : {1, 3, 2, 4})
    command.add(format.formatNumberAt(position));
  for (const int position : {7, 5, 6, 8, 9, 10, 11, 12, 17, 13, 14, 15, 16})
    addOptionalNumber(command, format.formatNumberAt(position));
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

struct AcceptedFormat {
  bool isAsRequested = true;     // false: the register has refused the format of the configuration's PLUs
  std::optional<Format> format;  // null: the register keeps its present format and refuses to report it
};

// Sends parts 1 to 3 of the format that the configuration's PLUs have. If the register refuses this format, the
// function sends it with shorter descriptions, and then also with fewer prices. If the register refuses these formats,
// too, it keeps its present one.
AcceptedFormat negotiateFormat(Session& session) {
  const devices::Channel::RefusalRetry refusalRetry(session.link().channel);
  Format format = pluFormatToSend(session);
  format.isForFiles = false;
  if (sendFormatParts(session, format))
    return {.format = format};
  const std::optional<Format> registerFormat = formatFromRegister(session, barCodePlu);
  if (!registerFormat)
    return {.isAsRequested = false, .format = {}};
  // The file has no room for longer descriptions. Prices that the register lacks may be 0 in all PLUs.
  const Field& description = descriptionField(barCodePlu);
  const std::pair<int, int> limits[] = {
      {description.availability.positionInFormat, description.location.width},
      {contents::priceCountPosition, registerFormat->formatNumberAt(contents::priceCountPosition)},
  };
  for (const auto& [position, maxSize] : limits) {
    int& size = format.formatNumbers.at(std::size_t(position) - 1);
    if (size <= maxSize)
      continue;
    size = maxSize;
    if (sendFormatParts(session, format))
      return {.isAsRequested = false, .format = format};
  }
  return {.isAsRequested = false, .format = registerFormat};
}

// Returns lines which say that the register has refused the configuration's format, and what it takes instead. Empty if
// it has accepted the format.
QStringList describeRefusal(const Texts& texts, const AcceptedFormat& accepted) {
  if (accepted.isAsRequested)
    return {};
  QStringList lines{texts[formatRefused]};
  if (accepted.format)
    lines += texts[formatAccepted] + texts.trimmed(descriptionLengthCaption) + ' ' +
             QString::number(descriptionLength(barCodePlu, *accepted.format)) + ", " +
             texts.trimmed(priceCountCaption) + ' ' +
             QString::number(accepted.format->formatNumberAt(contents::priceCountPosition));
  return lines;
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

// Returns the captions of the fields that a register with this format lacks, but for which PLUs have values.
QStringList findUnsupportedPluFields(const Session& session, const PluFiles& files, const Format& registerFormat) {
  const Format format = files.format();
  QStringList captions;
  for (qsizetype index = 0; const Field& field : barCodePlu.fields) {
    const auto hasValue = [&files, index](int number) {
      return !files.isDeleted(number) && !isBlankOrZero(files.plu(number).texts[index]);
    };
    if (hasField(format, field) && !hasField(registerFormat, field) &&
        std::ranges::any_of(std::views::iota(1, files.recordCount() + 1), hasValue))
      captions += captionText(session.texts, field.caption).trimmed();
    ++index;
  }
  return captions;
}

// Whether the register has been formatted: its PLU memory is empty, and it reports the PLU fields that were sent.
bool isFormattedAs(Session& session, const std::optional<Format>& format) {
  const Answer answer = askRegister(session, Command("3102").add(7));
  if (!answer.isSuccess() || answer.fields.leadingNumber(3) != answer.fields.leadingNumber(4))
    return false;
  const std::optional<Format> registerFormat = formatFromRegister(session, barCodePlu);
  return registerFormat && format && registerFormat->formatNumbers == format->formatNumbers;
}

}  // namespace

PluFit checkPluFormat(Session& session) {
  const PluFiles files(session.configurationFolder);
  const auto describeMismatch = [&](const Format& registerFormat) {
    const QString unstorableText = findUnstorablePluText(session, files, registerFormat);
    return unstorableText.isEmpty() ? QStringList()
                                    : QStringList{session.texts[words::doesNotFitRegister] + ' ' + unstorableText};
  };
  Format newFormat = pluFormatToSend(session);
  newFormat.isForFiles = false;
  if (const QStringList mismatch = describeMismatch(newFormat); !mismatch.isEmpty())
    return {.mismatch = mismatch};
  const std::optional<Format> oldFormat = formatFromRegister(session, barCodePlu);
  if (!oldFormat || oldFormat->formatNumbers == newFormat.formatNumbers)
    return {};
  const AcceptedFormat accepted = negotiateFormat(session);
  if (!accepted.format)
    return {};
  const QStringList mismatch = describeMismatch(*accepted.format);
  if (!mismatch.isEmpty())
    return {.mismatch = mismatch + describeRefusal(session.texts, accepted)};
  return {.unsupportedFields = findUnsupportedPluFields(session, files, *accepted.format)};
}

bool clearAndFormatPlu(Session& session, ClearingTracker& clearingTracker, Progress& progress) {
  progress.addLine(session.texts[formattingBarCodePlu]);
  progress.addLine(" ");
  // If the register refuses the configuration's format, the upload goes on: checkPluFormat() has already checked that
  // the PLUs fit into the format that the register accepts.
  const AcceptedFormat accepted = negotiateFormat(session);
  for (const QString& line : describeRefusal(session.texts, accepted))
    progress.addLine("    " + line);
  clearingTracker.markInterrupted();
  const int code =
      sendFormatCommand(session, formatCommand(4), [&] { return isFormattedAs(session, accepted.format); }).code;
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
