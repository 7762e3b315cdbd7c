#include "configurator/transfer/formats.h"

#include <QDate>
#include <algorithm>

#include "common/fields.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/datawords.h"
#include "configurator/core/limits.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/transfers.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;
using platform::Record;
using platform::RecordFile;

constexpr int formatItemCount = 20;
constexpr int sizeCount = 24;      // in each item, see FormatItem
constexpr int sentSizeCount = 22;  // the last two are only read from the register
constexpr qsizetype recordLength = 300;

constexpr QStringView placeholder = u"----";  // stands for a number that the register does not have

constexpr int wrongState = 5;  // an error code of the register

constexpr auto sendingFormats = Text{542};
constexpr auto formatting = Text{545};
constexpr auto formattingFailed = Text{546};
constexpr auto sizesUnchanged = Text{547};
constexpr std::initializer_list<Text> notReady = {Text{548}, Text{549}};
constexpr std::initializer_list<Text> howToGetReady = {Text{550}, Text{551}, Text{552}, Text{553}};
constexpr auto formatDropped = Text{554};
constexpr auto restoringFormat = Text{555};
constexpr auto valuesRefused = Text{798};

QString formatsPath(const Session& session) {
  return datafiles::formats.path(session);
}

// Descr.QZV has lists of numbers, such as the length of descriptions, each list for one database. Each number is stored
// as four texts: identifier, value, lowest and highest value. `sizeParts` tells where each of these texts begins and
// how long it is.
struct SizePart {
  int offset;
  int width;
};
constexpr SizePart sizeParts[] = {{0, 2}, {2, 4}, {6, 2}, {8, 4}};
enum { Id, Value, Min, Max };

QString sizeText(const Record& sizesRecord, int sizeIndex, int sizePart) {
  return sizesRecord.paddedText(2 + 12 * sizeIndex + sizeParts[sizePart].offset, sizeParts[sizePart].width);
}

Record headerRecord(const Session& session) {
  Record header(recordLength);
  const QString today = QDate::currentDate().toString("ddMMyy");
  header.setText(0, 20, session.registerFacts.linkedModel);
  header.setText(20, 20, session.registerFacts.firmwareVersion);
  header.setText(40, 6, today);
  header.setText(46, 6, today);
  header.setText(52, 2, u"01");
  header.setReal(54, currentStamp());
  header.setText(250, 50, u"");
  return header;
}

Record databaseSizesRecord(const Answer& answer) {
  Record sizesRecord(recordLength, ' ');
  sizesRecord.setText(0, 2, answer.isSuccess() ? u"11" : u"01");
  for (int sizeIndex = 0; sizeIndex < sizeCount; ++sizeIndex) {
    for (int sizePart = 0; sizePart < int(std::size(sizeParts)); ++sizePart) {
      const QString text = answer.isSuccess() ? answer[5 + 4 * sizeIndex + sizePart] : QString();
      const auto [offset, width] = sizeParts[sizePart];
      // A size above 9999 has no room in the file. It is left out, so an upload does not change it on the register.
      const bool isLeftOut = text.isEmpty() || (sizePart == Value && text.size() > width);
      sizesRecord.setText(2 + 12 * sizeIndex + offset, width, isLeftOut ? placeholder : text);
    }
  }
  sizesRecord.setText(290, 10, u"--------");
  return sizesRecord;
}

// Whether the code means that the register refuses to report the sizes of any database. A register that only lacks the
// database in question answers with another code.
bool isFormatQueryRefusal(ResultCode code) {
  return code == FormatsRefused || code == wrongState;
}

// Returns the command that tells the register the new sizes of one database, such as the departments. The sizes take
// effect only when formatRegister() formats the databases. `sizesRecord` is the database's record in Descr.QZV. If this
// record has no sizes to send, the result is empty.
QByteArray sizesCommand(int itemNumber, const Record& sizesRecord) {
  Command command("1092");
  command.add(0).add(2).add(itemNumber);
  const qsizetype prefixSize = command.bytes().size();
  for (int sizeIndex = 0; sizesRecord.paddedText(0, 1) != u"0" && sizeIndex < sentSizeCount; ++sizeIndex)
    if (sizeText(sizesRecord, sizeIndex, Id) != u"--" && sizeText(sizesRecord, sizeIndex, Value) != placeholder)
      command.add(platform::trimBlanks(sizeText(sizesRecord, sizeIndex, Id)))
          .add(platform::trimBlanks(sizeText(sizesRecord, sizeIndex, Value)));
  return command.bytes().size() == prefixSize ? QByteArray() : command.add("99").add(0).bytes();
}

bool sendFormats(Session& session, TransferProgress& progress) {
  progress.addLine(" ");
  progress.addLine(session.texts[sendingFormats]);
  const RecordFile file = RecordFile::load(formatsPath(session));
  for (int itemNumber = 1; itemNumber <= formatItemCount; ++itemNumber) {
    const QByteArray command = sizesCommand(itemNumber, file.record(itemNumber + 1, recordLength));
    if (command.isEmpty())
      continue;
    progress.traceFormatCommand(command);
    if (const int code = askRegister(session, command).code(); code != 0) {
      progress.addLine("    KO : " + platform::withLeadingBlank(itemNumber) + "  Ricevuto : " + QString::number(code));
      progress.addLine(session.texts[valuesRefused]);
      return false;
    }
  }
  progress.addLine("    " + session.texts[words::ok] + '.');
  return true;
}

// Whether the register has been formatted: its departments look empty, and its databases have the sizes that were sent.
// Empty departments alone prove nothing, because a register that was empty before may still have its old sizes.
bool isRegisterFormatted(Session& session) {
  if (!looksEmptyOnRegister(session, departments))
    return false;
  const RecordFile file = RecordFile::load(formatsPath(session));
  for (int itemNumber = 1; itemNumber <= formatItemCount; ++itemNumber) {
    const QByteArray command = sizesCommand(itemNumber, file.record(itemNumber + 1, recordLength));
    const auto ask = [&] { return queryDatabaseSizes(session, itemNumber); };
    if (!command.isEmpty() && sizesCommand(itemNumber, databaseSizesRecord(askRegister(session, ask))) != command)
      return false;
  }
  return true;
}

ResultCode formatRegister(Session& session, ClearingTracker& clearingTracker, TransferProgress& progress) {
  enum Operation { Format = 3, Restore = 4 };
  const Texts& texts = session.texts;
  const auto commandTo = [](Operation operation) { return Command("1092").add(0).add(operation).bytes(); };
  const auto addLines = [&](std::initializer_list<Text> lines, const char* blankLine) {
    for (const Text line : lines)
      progress.addLine(texts[line]);
    progress.addLine(blankLine);
  };
  progress.addLine(" ");
  progress.addLine(texts[formatting]);
  clearingTracker.markInterrupted();
  const auto [code, isConfirmed] =
      sendFormatCommand(session, commandTo(Format), [&session] { return isRegisterFormatted(session); });
  // Without an answer, the register may not have been formatted and may still have its data. So the function ends here,
  // because the Restore command below would clear these data.
  if (code == Answer::TimedOut)
    throw NoAnswerError();
  if (isConfirmed)
    clearingTracker.noteClearedByFormats();
  if (code == 0) {
    progress.addLine("    OK.");
    progress.addLine("  ");
    return code;
  }
  progress.addLine(resultText(session, formattingFailed, code));
  progress.addLine(texts[sizesUnchanged]);
  if (code == wrongState) {
    clearingTracker.markComplete();
    addLines(notReady, "    ");
    addLines(howToGetReady, "  ");
    return NotReadyForFormatting;
  }
  addLines({formatDropped}, " ");
  progress.addLine(texts[restoringFormat]);
  if (sendClearingCommand(session, commandTo(Restore)) == 0)
    progress.addLine("    " + texts[words::ok] + '.');
  return code;
}

Outcome readFormatsIntoFile(Session& session, Progress& progress) {
  RecordFile file = RecordFile::createInMemory(formatsPath(session));
  file.setRecord(1, headerRecord(session));
  for (int itemNumber = 1; itemNumber <= formatItemCount; ++itemNumber) {
    const Answer answer = askRegister(session, [&] { return queryDatabaseSizes(session, itemNumber); });
    if (isFormatQueryRefusal(answer.code())) {
      progress.addLine("    Errore : " + QString::number(answer.code()) + "  (su record" +
                       platform::withLeadingBlank(itemNumber) + ')');
      return Outcome::failed(FormatsRefused);
    }
    file.setRecord(itemNumber + 1, databaseSizesRecord(answer));
  }
  const qsizetype stampOffset = datafiles::formats.stampOffset(session);
  updateChecksum(file, stampOffset);
  file.save();
  writeValidityEntry(session.configurationFolder, datafiles::formats.validityRecord, stampOf(file, stampOffset));
  return Outcome::done();
}

}  // namespace

std::optional<Format> currentFormat(Session& session, const Database& database) {
  const std::optional<Format> format = formatFromRegister(session, database);
  return format && descriptionLength(database, *format) > 0 ? format : std::nullopt;
}

Format plannedFormat(Session& session, const Database& database, const Format& storedFormat) {
  Format format = storedFormat;
  format.isForFiles = false;
  const auto* const formatItem = std::ranges::find(formatItems, database.protocol.databaseId(), &FormatItem::database);
  const bool isInFile = formatItem != std::end(formatItems);
  // Sizes that Descr.QZV lacks are those that the register has now. Keys are an exception: Descr.QZV lacks the length
  // of their texts (notReported), so they get the sizes in their own data file.
  if (!isInFile || formatItem->lengthIndex != FormatItem::notReported)
    format = currentFormat(session, database).value_or(format);
  if (!isInFile)
    return format;
  const Record sizesRecord = RecordFile::loadOrEmpty(formatsPath(session)).record(formatItem->number + 1, recordLength);
  const auto readSize = [&sizesRecord](int sizeIndex, int& size) {
    const QString text = sizeIndex == FormatItem::notReported
                             ? QString()
                             : platform::trimBlanks(sizeText(sizesRecord, sizeIndex, Value));
    bool isNumber = false;
    if (const int value = text.toInt(&isNumber); isNumber)
      size = value;
  };
  for (int index = 0; index < formatItem->numberOfCounts; ++index)
    readSize(index, format.counts.at(std::size_t(index) + (database.formatTable.hasTypes() ? 1 : 0)));
  readSize(formatItem->lengthIndex,
           format.formatNumbers.at(std::size_t(descriptionField(database).availability.positionInFormat - 1)));
  if (formatItem->priceCountIndex != FormatItem::notReported)
    readSize(formatItem->priceCountIndex, format.formatNumbers.at(contents::priceCountPosition - 1));
  return format;
}

ResultCode downloadFormats(Session& session, TransferProgress& progress) {
  const Outcome outcome =
      attemptTransfer(session, progress, {.routine = "RICHIESTAINFOFORMAT_QZV", .module = "R_QZVformat"},
                      datafiles::formats.abbreviation, [&] { return readFormatsIntoFile(session, progress); });
  return outcome.code == 0 || outcome.code == FormatsRefused ? outcome.code : -1;
}

ResultCode clearAndFormatDatabases(Session& session, ClearingTracker& clearingTracker, TransferProgress& progress) {
  const Texts& texts = session.texts;
  if (!platform::fileExists(formatsPath(session))) {
    progress.addLine(texts[words::missingFile] + "DB " + platform::toUpperAnsi(texts.trimmed(words::formatData)) +
                     "! ");
    return -1;
  }
  const ErrorContext context{.routine = "PROCEDURAFORMAT_QZV", .module = "R_QZVformat"};
  return attempt(session, progress, context, Outcome::LocalError, [&] {
    return sendFormats(session, progress) ? formatRegister(session, clearingTracker, progress) : FormatsRefused;
  });
}

bool isFormatsFileComplete(const Session& session) {
  return RecordFile::load(formatsPath(session)).sizeInBytes() >= (1 + formatItemCount) * recordLength;
}

int maxPriceLists(const Session& session) {
  const FormatItem& departmentItem = *std::ranges::find(formatItems, db::Departments, &FormatItem::database);
  const Record sizesRecord =
      RecordFile::loadOrEmpty(formatsPath(session)).record(departmentItem.number + 1, recordLength);
  return platform::trimBlanks(sizeText(sizesRecord, departmentItem.priceCountIndex, Max)).toInt();
}

void loadMinDescriptionLengths(Session& session) {
  const ErrorContext context{.routine = "EstraiLimitiDescrittori",
                             .module = "Routine_G",
                             .box = ErrorContext::Box::None,
                             .traceSeparator = " in "};
  const RecordFile file =
      attempt(session, context, RecordFile(), [&session] { return RecordFile::loadOrEmpty(formatsPath(session)); });
  const auto readLimit = [&file](int itemNumber, int sizeIndex) -> std::optional<QString> {
    const QString text = sizeText(file.record(itemNumber + 1, recordLength), sizeIndex, Min);
    return file.sizeInBytes() == 0 || text == u"--" ? std::nullopt : std::optional(text);
  };
  setMinDescriptionLengths(session, context.routine, readLimit);
}

}  // namespace configurator
