#include "configurator/databases/engine/storedformat.h"

#include "configurator/configurations/seal.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

// Reads and writes the format of a database, that is, its sizes and fields. A data file has it in front of the records.
// A pen drive has it in a file of its own, such as DbVatStruct.txt, which is only read.
namespace configurator {
namespace {

using common::Fields;
using platform::Record;

// In most data files, the header contains the register's firmware version, the counts of records, the name of the
// format and the format numbers (sizes such as the length of a description), in this order.
constexpr int firmwareVersionOffset = 16;
constexpr int firmwareVersionWidth = 16;
constexpr int formatNameWidth = 50;
constexpr int wordWidth = 2;

bool hasBinaryCounts(const Database& database) {
  return database.fileLayout.countWidth == DataFileLayout::BinaryCounts;
}

int bytesPerCount(const Database& database) {
  return hasBinaryCounts(database) ? wordWidth : database.fileLayout.countWidth;
}

int offsetOfSpareBytes(const Database& database) {
  return database.fileLayout.countsOffset +
         bytesPerCount(database) * static_cast<int>(database.formatTable.countCaptions.size());
}

int offsetOfCount(const Database& database, int index) {
  const bool isBehindSpareBytes = index >= std::ssize(database.formatTable.countCaptions);
  return database.fileLayout.countsOffset + bytesPerCount(database) * index +
         (isBehindSpareBytes ? database.fileLayout.spareByteCount : 0);
}

int offsetOfFormatName(const Database& database) {
  return offsetOfCount(database, database.formatTable.numberOfRecordCounts());
}

int offsetOfFormatNumber(const Database& database, std::size_t index) {
  return offsetOfFormatName(database) + formatNameWidth + wordWidth * static_cast<int>(index);
}

std::size_t toRegisterIndex(const Database& database, int indexInFile) {
  const auto convert = database.fileLayout.toRegisterIndex;
  return static_cast<std::size_t>(convert == nullptr ? indexInFile : convert(indexInFile));
}

void writeCounts(Record& header, const Database& database, const Format& format) {
  int index = 0;
  for (const int count : format.counts) {
    const int offset = offsetOfCount(database, index++);
    if (hasBinaryCounts(database))
      header.setWord(offset, platform::roundToInt16(count));
    else
      header.setText(offset, bytesPerCount(database), QString::number(count));
  }
  const int spareByteCount = database.fileLayout.spareByteCount;
  header.setText(offsetOfSpareBytes(database), spareByteCount,
                 QString(spareByteCount, hasBinaryCounts(database) ? u'\0' : u'0'));
}

int countIn(const Record& header, const Database& database, int index) {
  const int offset = offsetOfCount(database, index);
  if (hasBinaryCounts(database))
    return header.word(offset);
  const QString text = header.paddedText(offset, bytesPerCount(database));
  return platform::roundToInt32(database.fileLayout.mayLackCount ? platform::leadingNumber(text)
                                                                 : platform::parseNumber(text));
}

Format formatFromPenDrive(const Session& session, const Database& database) {
  const ExchangeFiles& exchangeFiles = *database.exchangeFiles;
  const std::vector<Fields> lines = readPenDriveFormatFile(session, database);
  auto line = lines.begin();
  Format format{.name = (*line)[0], .formatNumbers = {}, .lengthsOfTotals = {}, .counts = {}, .isForFiles = true};
  for (const FormatNumber& number : database.formatTable.numbers)
    format.formatNumbers.push_back(number.position <= exchangeFiles.formatNumberCount ? line->integer(number.position)
                                                                                      : 0);
  for (const TotalSet& set : database.formatTable.totals) {
    ++line;
    for (int index = 0; index < set.lengthCount(); ++index)
      format.lengthsOfTotals.push_back(line->integer(index));
  }
  for (int index = 0; index < database.formatTable.numberOfRecordCounts(); ++index)
    format.counts.push_back(exchangeFiles.hasCounts ? lines.back().integer(index) : 0);
  if (exchangeFiles.recordCount != nullptr)
    format.counts.back() = exchangeFiles.recordCount(lines.back());
  return withValidCounts(database, std::move(format), CountLocation::OnPenDrive);
}

Format parseStandardHeader(const Database& database, const Record& header) {
  Format format = emptyFormat(database);
  format.isForFiles = true;
  format.name = platform::trimBlanks(header.paddedText(offsetOfFormatName(database), formatNameWidth));
  int index = 0;
  for (int& count : format.counts)
    count = countIn(header, database, index++);
  for (std::size_t numberIndex = 0; numberIndex < format.formatNumbers.size(); ++numberIndex)
    format.formatNumbers[numberIndex] = header.word(offsetOfFormatNumber(database, numberIndex));
  return format;
}

}  // namespace

QString penDriveRecordPath(const Session& session, const Database& database) {
  return session.workFolder + '/' + database.exchangeFiles->recordFile;
}

QString formatFilePath(const Session& session, const Database& database) {
  if (!session.isOnPenDrive())
    return database.dataFile.path(session);
  return database.exchangeFiles == nullptr ? QString() : session.workFolder + '/' + database.exchangeFiles->formatFile;
}

bool hasFormatFile(const Session& session, const Database& database) {
  const QString path = formatFilePath(session, database);
  return !path.isEmpty() && platform::fileExists(path);
}

std::vector<Fields> readPenDriveFormatFile(const Session& session, const Database& database) {
  const qsizetype lineCount = 1 + std::ssize(database.formatTable.totals) + (database.exchangeFiles->hasCounts ? 1 : 0);
  QStringList texts = platform::readLines(formatFilePath(session, database));
  if (database.exchangeFiles->mayLackTotals && texts.size() == lineCount - 1)
    texts.insert(lineCount - 2, QString());
  if (texts.size() < lineCount)
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  std::vector<Fields> lines;
  for (const QString& text : texts.first(lineCount))
    lines.push_back(text.isEmpty() ? Fields() : common::parseAnswer(platform::toAnsi(text)));
  return lines;
}

Format formatFromFile(const Session& session, const Database& database) {
  if (!hasFormatFile(session, database))
    throw platform::RunTimeError(platform::ErrorNumber::FileNotFound);
  if (session.isOnPenDrive())
    return formatFromPenDrive(session, database);
  const Record preamble =
      platform::RecordFile::load(formatFilePath(session, database)).at(0, database.filePreambleLength());
  Format format = formatFromHeader(database, preamble);
  for (int indexInFile = 0; indexInFile < database.formatTable.totalsLengthCount(); ++indexInFile)
    format.lengthsOfTotals[toRegisterIndex(database, indexInFile)] =
        preamble.word(database.headerLength() + wordWidth * indexInFile);
  return format;
}

Record newPreamble(const Session& session, const Database& database, const Format& format) {
  Record preamble(QByteArray(database.headerLength(), ' ').leftJustified(database.filePreambleLength(), '\0'));
  writeHeaderStart(preamble, session.registerFacts.linkedModel);
  preamble.setText(firmwareVersionOffset, firmwareVersionWidth, session.registerFacts.firmwareVersion);
  writeCounts(preamble, database, format);
  preamble.setText(offsetOfFormatName(database), formatNameWidth, format.name);
  for (std::size_t index = 0; index < format.formatNumbers.size(); ++index)
    preamble.setWord(offsetOfFormatNumber(database, index), platform::roundToInt16(format.formatNumbers[index]));
  for (int indexInFile = 0; indexInFile < database.formatTable.totalsLengthCount(); ++indexInFile)
    preamble.setWord(database.headerLength() + wordWidth * indexInFile,
                     platform::roundToInt16(format.lengthsOfTotals[toRegisterIndex(database, indexInFile)]));
  if (database.fileLayout.fillPreamble != nullptr)
    database.fileLayout.fillPreamble(preamble);
  return preamble;
}

Format formatFromHeader(const Database& database, const Record& header) {
  constexpr int blanks = 0x2020;  // a file that is older than the format number has two blanks in its place
  const auto parseHeader = database.fileLayout.parseHeader;
  Format format = parseHeader == nullptr ? parseStandardHeader(database, header) : parseHeader(header);
  std::ranges::replace(format.formatNumbers, blanks, 0);
  return withValidCounts(database, std::move(format));
}

}  // namespace configurator
