#include "configurator/databases/engine/transfers.h"

#include <map>
#include <ranges>

#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "configurator/databases/engine/storedrecords.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr Caption recordNotWritten{"    %1", Text{692}, "%2"};
constexpr Caption recordNotRead{"    %1", Text{693}, "%2"};
constexpr Caption valueShortened{"    %1", Text{1403}, "%2"};
constexpr Caption formatIncomplete{"    %1", Text{1352}};

QString dataFilePath(const Session& session, const Database& database) {
  return database.dataFile.path(session);
}

bool needsSideFile(const Database& database, const Format& format) {
  return std::ranges::any_of(database.fields, [&format](const Field& field) {
    return field.location.file == Location::File::Side && hasField(format, field);
  });
}

double setNewStamp(RecordFile& file, qsizetype offset) {
  Record stamp(stampLength);
  stamp.setReal(0, currentStamp());
  file.setAt(offset, stamp);
  updateChecksum(file, offset);
  return stamp.real(0);
}

QString refusalLine(const Session& session, const Caption& customText, const Caption& defaultText, ResultCode code,
                    const QString& recordAddress) {
  return (customText.isEmpty() ? defaultText : customText)
      .translated(session.texts, QString::number(code), recordAddress);
}

// Downloads a database into files in memory, and saves these files at the end. If the register refuses all records,
// nothing is saved.
class Download {
 public:
  Download(Session& session, const Database& database, const Format& format, Progress& progress)
      : session_(session),
        database_(database),
        progress_(progress),
        addresses_(recordAddresses(database, format)),
        needsSideFile_(needsSideFile(database, format)),
        dataFile_(RecordFile::createInMemory(dataFilePath(session, database))),
        sideFile_(RecordFile::createInMemory(sideFilePath(session, database))) {
    const Record preamble = newPreamble(session, database, format);
    dataFile_.setAt(0, preamble);
    sideFile_.setAt(0, Record(preamble.bytes().first(database.headerLength()).leftJustified(preamble.length(), ' ')));
  }

  Outcome run(int toleratedRefusal, const TransferOptions& options) {
    if (toleratedRefusal != 0) {
      tally_.add(toleratedRefusal);
      progress_.addLine(formatIncomplete.translated(session_.texts, QString::number(toleratedRefusal)));
    }
    if (options.readPreamble != nullptr) {
      Record preamble = dataFile_.at(0, database_.filePreambleLength());
      options.readPreamble(session_, preamble, progress_, tally_);
      dataFile_.setAt(0, preamble);
    }
    const bool hasState = !database_.stateFields.empty();
    downloadRecords(readRecord, database_.fields, 0, hasState ? "(D)  " : "");
    if (hasState && tally_.outcome().hasTransferredData())
      downloadRecords(readState, database_.stateFields, database_.fileLayout.recordLength, "(R)  ");
    if (tally_.outcome().hasTransferredData())
      save();
    return tally_.outcome();
  }

 private:
  QString addressText(Address address) const {
    return configurator::addressText(database_, address, database_.reportTexts.download.separator);
  }

  void downloadRecords(decltype(readRecord)& read, std::span<const Field> fields, int offset, const char* logPrefix) {
    const int length = database_.fileLayout.recordLength;
    int recordNumber = 0;
    for (const Address address : addresses_) {
      progress_.showRecordsDone(
          ++recordNumber - database_.formatTable.reservedRecordCount);  // the register's own records are not counted
      const RecordAnswer answer = askRegister(session_, [&] { return read(session_, database_, address); });
      tally_.add(answer.code);
      if (answer.code != 0)
        progress_.addLine(refusalLine(session_, database_.reportTexts.download.refusalText, recordNotRead, answer.code,
                                      logPrefix + addressText(address)));
      if (reportShortenedValues(session_, fields, answer.texts, addressText(address), progress_))
        tally_.add(Outcome::LocalError);
      const qsizetype fileOffset = database_.recordOffset(recordNumber) + offset;
      Record record = fileRecord(fields, length, Location::File::Data, answer.texts);
      if (answer.code != 0)
        markDownloadFailed(record);
      dataFile_.setAt(fileOffset, record);
      if (needsSideFile_)
        sideFile_.setAt(fileOffset, fileRecord(fields, length, Location::File::Side, answer.texts));
    }
  }

  // Saves the side file, which has further fields of the same records, before the data file. The check of a
  // configuration does not notice a missing side file, so the data file must never be there without its side file.
  void save() {
    const DataFile& file = database_.dataFile;
    const double stamp = setNewStamp(dataFile_, file.stampOffset(session_));
    if (needsSideFile_)
      sideFile_.save();
    dataFile_.save();
    if (!needsSideFile_ && sideFileExists(session_, database_))
      platform::deleteFile(sideFilePath(session_, database_));
    writeValidityEntry(session_.configurationFolder, file.validityRecord, stamp);
  }

  Session& session_;
  const Database& database_;
  Progress& progress_;
  const std::vector<Address> addresses_;
  const bool needsSideFile_;
  RecordFile dataFile_;
  RecordFile sideFile_;
  Tally tally_;
};

void traceRefusal(Session& session, const Database& database, int attempt, ResultCode code, Address address) {
  const ReportTexts::Transfer& transferTexts = database.reportTexts.upload;
  const QString recordAddress = addressText(database, address, transferTexts.separator);
  if (!transferTexts.attemptTexts.empty())
    return session.log.trace(transferTexts.attemptTexts[std::size_t(attempt - 1)].translated(
        session.texts, QString::number(code), recordAddress));
  const auto trace = [&](const char* label) {
    session.log.trace(QStringLiteral("(%1) %2%3 in scrittura record  %4")
                          .arg(database.dataFile.abbreviation, label, QString::number(code), recordAddress));
  };
  trace("Errore: ");
  if (attempt > 1)
    trace("Secondo errore : ");
}

int sendWithRetry(Session& session, const Database& database, Address address, const QStringList& texts) {
  int code = 0;
  for (int attempt = 1; attempt <= database.protocol.maxAttempts; ++attempt) {
    code = askRegister(session, [&] { return sendRecord(session, database, address, texts, RequestedBy::Transfer); });
    if (code == 0)
      return code;
    if (database.protocol.maxAttempts > 1)
      traceRefusal(session, database, attempt, code, address);
  }
  return code;
}

class Upload {
 public:
  Upload(Session& session, const Database& database, Progress& progress, const TransferOptions& options)
      : session_(session),
        database_(database),
        progress_(progress),
        options_(options),
        records_(session, database),
        databaseWasCleared_(session.clearedDatabases.contains(database.dataFile.abbreviation)) {
    for (const Field& field : database.fields)
      if (records_.isSendable(field))
        sendableFields_.push_back(&field);
  }

  Outcome run() {
    if (!records_.isFileComplete())
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    if (options_.sendPreamble != nullptr)
      options_.sendPreamble(session_, records_.preamble(), progress_, tally_);
    int recordNumber = 0;
    for (const Address address : unreservedRecordAddresses(database_, records_.format())) {
      const QStringList texts = prepareTexts(address, ++recordNumber);
      const int code = databaseWasCleared_ && matchesClearedRecord(address, texts)
                           ? 0
                           : sendWithRetry(session_, database_, address, texts);
      progress_.showRecordsDone(recordNumber);
      reportResult(address, code);
    }
    if (options_.emptiesSurplusRecords && !databaseWasCleared_ && recordNumber > 0)
      emptyRecordsAfter(recordNumber);
    return tally_.outcome();
  }

 private:
  static constexpr QChar blank = u' ';

  QString addressText(Address address) const {
    return configurator::addressText(database_, address, database_.reportTexts.upload.separator);
  }

  void reportResult(Address address, ResultCode code) {
    if (code != 0 && database_.protocol.mayBeRefused != nullptr && database_.protocol.mayBeRefused(address))
      return;
    tally_.add(code);
    if (code != 0)
      progress_.addLine(refusalLine(session_, database_.reportTexts.upload.refusalText, recordNotWritten, code,
                                    addressText(address)));
  }

  void emptyRecordsAfter(int writtenCount) {
    const QStringList blanks(std::ssize(sendableFields_), blank);
    if (const std::optional<Format> format = formatFromRegister(session_, database_))
      for (const Address address : unreservedRecordAddresses(database_, *format) | std::views::drop(writtenCount))
        reportResult(address, sendWithRetry(session_, database_, address, blanks));
  }

  QStringList prepareTexts(Address address, int recordNumber) {
    const QStringList storedTexts = records_.sendableTexts(recordNumber);
    // A record without any texts may be one that the download could not read, because older files do not mark such
    // records. Its texts stay empty, so that the register keeps its own.
    if (std::ranges::all_of(storedTexts, &QString::isEmpty))
      return storedTexts;
    const bool emptyMeansUnchanged = databaseWasCleared_ || records_.downloadFailed(recordNumber);
    if (storedTexts != lastConversion_.storedTexts || emptyMeansUnchanged != lastConversion_.emptyMeansUnchanged) {
      lastConversion_ = {storedTexts, emptyMeansUnchanged, storedTexts};
      for (qsizetype index = 0; QString & text : lastConversion_.texts)
        text = textToSend(session_, records_.format(), *sendableFields_[static_cast<std::size_t>(index++)], text,
                          emptyMeansUnchanged);
    }
    QStringList texts = lastConversion_.texts;
    if (options_.adaptToRegister != nullptr && !options_.adaptToRegister(session_, records_.format(), texts)) {
      const QString description = records_.text(recordNumber, descriptionField(database_));
      progress_.addLine(session_.texts[options_.unsupportedText] + addressText(address) + ' ' + description);
      tally_.noteDataNotSent();
      texts.fill(blank);
    }
    return texts;
  }

  // Whether the upload can skip a record, because the cleared record on the register already has the same content. A
  // cleared record still has texts such as "0,00". To learn them, the first record of each type is read. If it cannot
  // be read, or if it turns out not to be cleared, all records of its type are sent.
  bool matchesClearedRecord(Address address, const QStringList& texts) {
    const auto [clearedRecord, isNew] = clearedRecords_.try_emplace(address.type);
    if (isNew) {
      const RecordAnswer answer = askRegister(session_, [&] { return readRecord(session_, database_, address); });
      if (answer.code == 0 && isBlankOrZero(answer.texts))
        for (const Field* field : sendableFields_)
          clearedRecord->second += answer.texts.at(field - database_.fields.data());
    }
    return std::ranges::equal(texts, clearedRecord->second, [](const QString& text, const QString& clearedText) {
      return text.isEmpty() || text == blank || text == clearedText;
    });
  }

  Session& session_;
  const Database& database_;
  Progress& progress_;
  const TransferOptions& options_;
  const StoredRecords records_;
  std::vector<const Field*> sendableFields_;
  const bool databaseWasCleared_;  // by this upload
  // The texts that prepareTexts() has converted last. Most records of a database are unused and alike, so they need no
  // conversion of their own.
  struct {
    QStringList storedTexts;
    bool emptyMeansUnchanged = false;
    QStringList texts;
  } lastConversion_;
  // For each type of record: the texts that a cleared record has on the register, such as "0,00". The list is empty if
  // these texts are not known.
  std::map<int, QStringList> clearedRecords_;
  Tally tally_;
};

Outcome runReportingErrors(Session& session, const Database& database, Progress& progress,
                           const ReportTexts::Transfer& transferTexts, const std::function<Outcome()>& body) {
  return attemptTransfer(
      session, progress, {.routine = transferTexts.routine, .module = database.reportTexts.routines.module},
      database.dataFile.abbreviation, body, transferTexts.abortText.translated(session.texts, "%1", "%2"));
}

}  // namespace

Outcome downloadDatabase(Session& session, const Database& database, Progress& progress,
                         const TransferOptions& options) {
  return runReportingErrors(session, database, progress, database.reportTexts.download, [&] {
    const Probe probe = probeRegister(session, database);
    requireAnswer(session, probe.code);
    warnIfAbsent(session, database, probe);
    if (probe.status != ProbeStatus::Present)
      return probe.status == ProbeStatus::Unreadable ? Outcome::failed(probe.code) : Outcome::absent();
    return Download(session, database, probe.format, progress).run(probe.toleratedRefusal, options);
  });
}

Outcome uploadDatabase(Session& session, const Database& database, Progress& progress, const TransferOptions& options) {
  return runReportingErrors(session, database, progress, database.reportTexts.upload,
                            [&] { return Upload(session, database, progress, options).run(); });
}

bool reportShortenedValues(const Session& session, std::span<const Field> fields, const QStringList& texts,
                           const QString& recordAddress, Progress& progress) {
  bool hasShortenedValue = false;
  for (qsizetype index = 0; index < texts.size(); ++index) {
    const Field& field = fields[static_cast<std::size_t>(index)];
    if (field.content.coding.decode != nullptr || !isTooLongForFile(field, texts[index]))
      continue;
    hasShortenedValue = true;
    const QString value = field.content.isSecret ? QString() : ' ' + platform::trimBlanks(texts[index]);
    progress.addLine(
        valueShortened.translated(session.texts, captionText(session.texts, field.caption) + value, recordAddress));
  }
  return hasShortenedValue;
}

bool looksEmptyOnRegister(Session& session, const Database& database) {
  const RecordAnswer answer = askRegister(session, [&] {
    return readRecord(session, database, {database.formatTable.hasTypes() ? 1 : database.protocol.type, 1});
  });
  return answer.code == 0 && isBlankOrZero(answer.texts);
}

bool isFileComplete(Session& session, const Database& database) {
  return StoredRecords(session, database).isFileComplete();
}

}  // namespace configurator
