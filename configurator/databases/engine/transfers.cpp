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
constexpr Caption shortenedByFile{"    %1", Text{1403}, "%2"};
constexpr Caption formatIncomplete{"    %1", Text{1352}};

QString dataFilePath(const Session& session, const Database& database) {
  return database.names.file.path(session);
}

bool needsSideFile(const Database& database, const Format& format) {
  return std::ranges::any_of(database.fields, [&format](const Field& field) {
    return field.place.file == Place::File::Side && hasField(format, field);
  });
}

double setNewStamp(RecordFile& file, qsizetype place) {
  Record stamp(stampLength);
  stamp.setReal(0, currentStamp());
  file.setAt(place, stamp);
  updateChecksum(file, place);
  return stamp.real(0);
}

QString refusalLine(const Session& session, const Caption& own, const Caption& usual, ResultCode code,
                    const QString& record) {
  return (own.isEmpty() ? usual : own).translated(session.texts, QString::number(code), record);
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
        withSide_(needsSideFile(database, format)),
        main_(RecordFile::createInMemory(dataFilePath(session, database))),
        side_(RecordFile::createInMemory(sideFilePath(session, database))) {
    const Record preamble = newPreamble(session, database, format);
    main_.setAt(0, preamble);
    side_.setAt(0, Record(preamble.bytes().first(database.headerLength()).leftJustified(preamble.length(), ' ')));
  }

  Outcome run(int toleratedRefusal, const Extras& extras) {
    if (toleratedRefusal != 0) {
      tally_.add(toleratedRefusal);
      progress_.line(formatIncomplete.translated(session_.texts, QString::number(toleratedRefusal)));
    }
    if (extras.readPreamble != nullptr) {
      Record preamble = main_.at(0, database_.filePreambleLength());
      extras.readPreamble(session_, preamble, progress_, tally_);
      main_.setAt(0, preamble);
    }
    const bool hasState = !database_.state.empty();
    downloadRecords(readRecord, database_.fields, 0, hasState ? "(D)  " : "");
    if (hasState && tally_.outcome().hasTransferredData())
      downloadRecords(readValuesKeptByRegister, database_.state, database_.file.recordLength, "(R)  ");
    if (tally_.outcome().hasTransferredData())
      save();
    return tally_.outcome();
  }

 private:
  QString addressText(Address address) const {
    return configurator::addressText(database_, address, database_.names.download.joint);
  }

  void downloadRecords(decltype(readRecord)& read, std::span<const Field> fields, int offset, const char* logPrefix) {
    const int length = database_.file.recordLength;
    int done = 0;
    for (const Address address : addresses_) {
      progress_.showRecordsDone(++done -
                                database_.format.reservedRecords);  // the register's own records are not counted
      const RecordAnswer answer = askRegister(session_, [&] { return read(session_, database_, address); });
      tally_.add(answer.code);
      if (answer.code != 0)
        progress_.line(refusalLine(session_, database_.names.download.refused, recordNotRead, answer.code,
                                   logPrefix + addressText(address)));
      reportShortenedByFile(fields, answer.texts, address);
      const qsizetype position = database_.recordOffset(done) + offset;
      Record record = fileRecord(fields, length, Place::File::Main, answer.texts);
      if (answer.code != 0)
        markAsNotDownloaded(record);
      main_.setAt(position, record);
      if (withSide_)
        side_.setAt(position, fileRecord(fields, length, Place::File::Side, answer.texts));
    }
  }

  // Adds a line to the log for each value that does not fit into the file, because a later upload may send it
  // shortened.
  void reportShortenedByFile(std::span<const Field> fields, const QStringList& texts, Address address) {
    bool shortened = false;
    for (qsizetype index = 0; index < texts.size(); ++index) {
      const Field& field = fields[static_cast<std::size_t>(index)];
      if (field.content.coding.stored != nullptr || !isTruncatedByFile(field, texts[index]))
        continue;
      shortened = true;
      const QString value = field.content.secret ? QString() : ' ' + platform::trimBlanks(texts[index]);
      progress_.line(shortenedByFile.translated(session_.texts, captionText(session_.texts, field.caption) + value,
                                                addressText(address)));
    }
    if (shortened)
      tally_.add(Outcome::ErrorCode);
  }

  // Saves the side file, which has further fields of the same records, before the data file. The check of a
  // configuration does not notice a missing side file, so the data file must never be there without its side file.
  void save() {
    const DataFile& file = database_.names.file;
    const double written = setNewStamp(main_, file.stampOffset(session_));
    if (withSide_)
      side_.save();
    main_.save();
    if (!withSide_ && sideFileExists(session_, database_))
      platform::deleteFile(sideFilePath(session_, database_));
    writeValidityEntry(session_.configurationFolder, file.validityRecord, written);
  }

  Session& session_;
  const Database& database_;
  Progress& progress_;
  const std::vector<Address> addresses_;
  const bool withSide_;
  RecordFile main_;
  RecordFile side_;
  Tally tally_;
};

void traceRefusal(Session& session, const Database& database, int attempt, ResultCode code, Address address) {
  const Names::Transfer& names = database.names.upload;
  const QString record = addressText(database, address, names.joint);
  if (!names.attempts.empty())
    return session.log.trace(
        names.attempts[std::size_t(attempt - 1)].translated(session.texts, QString::number(code), record));
  const auto trace = [&](const char* words) {
    session.log.trace(QStringLiteral("(%1) %2%3 in scrittura record  %4")
                          .arg(database.names.file.abbreviation, words, QString::number(code), record));
  };
  trace("Errore: ");
  if (attempt > 1)
    trace("Secondo errore : ");
}

int send(Session& session, const Database& database, Address address, const QStringList& texts) {
  int code = 0;
  for (int attempt = 1; attempt <= database.protocol.attempts; ++attempt) {
    code = askRegister(session, [&] { return sendRecord(session, database, address, texts, RequestedBy::Transfer); });
    if (code == 0)
      return code;
    if (database.protocol.attempts > 1)
      traceRefusal(session, database, attempt, code, address);
  }
  return code;
}

class Upload {
 public:
  Upload(Session& session, const Database& database, Progress& progress, const Extras& extras)
      : session_(session),
        database_(database),
        progress_(progress),
        extras_(extras),
        stored_(session, database),
        wasCleared_(session.clearedDatabases.contains(database.names.file.abbreviation)) {
    for (const Field& field : database.fields)
      if (stored_.isSent(field))
        sent_.push_back(&field);
  }

  Outcome run() {
    if (!stored_.isFileComplete())
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    if (extras_.sendPreamble != nullptr)
      extras_.sendPreamble(session_, stored_.preamble(), progress_, tally_);
    int done = 0;
    for (const Address address : unreservedRecordAddresses(database_, stored_.format())) {
      const QStringList texts = prepareTexts(address, ++done);
      const int code =
          wasCleared_ && matchesClearedRecord(address, texts) ? 0 : send(session_, database_, address, texts);
      progress_.showRecordsDone(done);
      reportResult(address, code);
    }
    if (extras_.emptiesRest && !wasCleared_ && done > 0)
      emptyRegisterRecordsAfter(done);
    return tally_.outcome();
  }

 private:
  static constexpr QChar blank = u' ';

  QString addressText(Address address) const {
    return configurator::addressText(database_, address, database_.names.upload.joint);
  }

  void reportResult(Address address, ResultCode code) {
    if (code != 0 && database_.protocol.mayBeRefused != nullptr && database_.protocol.mayBeRefused(address))
      return;
    tally_.add(code);
    if (code != 0)
      progress_.line(
          refusalLine(session_, database_.names.upload.refused, recordNotWritten, code, addressText(address)));
  }

  void emptyRegisterRecordsAfter(int writtenCount) {
    const QStringList nothing(std::ssize(sent_), blank);
    if (const std::optional<Format> format = formatFromRegister(session_, database_))
      for (const Address address : unreservedRecordAddresses(database_, *format) | std::views::drop(writtenCount))
        reportResult(address, send(session_, database_, address, nothing));
  }

  QStringList prepareTexts(Address address, int record) {
    QStringList texts = stored_.textsOfSentFields(record);
    // In older files, a record that the download could not read has no mark for couldNotBeDownloaded(), but all its
    // texts are empty. Such a record is sent with its empty texts, which change nothing on the register.
    if (std::ranges::all_of(texts, &QString::isEmpty))
      return texts;
    const bool emptyMeansUnchanged = wasCleared_ || stored_.couldNotBeDownloaded(record);
    for (qsizetype index = 0; QString & text : texts)
      text =
          textToSend(session_, stored_.format(), *sent_[static_cast<std::size_t>(index++)], text, emptyMeansUnchanged);
    if (extras_.adaptToRegister != nullptr && !extras_.adaptToRegister(session_, stored_.format(), texts)) {
      const QString description = stored_.text(record, descriptionField(database_));
      progress_.line(session_.texts[extras_.unknownText] + addressText(address) + ' ' + description);
      tally_.noteDataNotSent();
      texts.fill(blank);
    }
    return texts;
  }

  // Whether the upload can skip a record, because it would change nothing in the cleared record on the register. A
  // cleared record still has texts such as "0,00". To learn them, the first record of each type is read. If this
  // record cannot be read or has other content, all records of its type are sent.
  bool matchesClearedRecord(Address address, const QStringList& texts) {
    const auto [cleared, isNew] = clearedRecords_.try_emplace(address.type);
    if (isNew) {
      const RecordAnswer answer = askRegister(session_, [&] { return readRecord(session_, database_, address); });
      if (answer.code == 0 && isBlankOrZero(answer.texts))
        for (const Field* field : sent_)
          cleared->second += answer.texts.at(field - database_.fields.data());
    }
    return std::ranges::equal(texts, cleared->second, [](const QString& text, const QString& there) {
      return text.isEmpty() || text == blank || text == there;
    });
  }

  Session& session_;
  const Database& database_;
  Progress& progress_;
  const Extras& extras_;
  const StoredRecords stored_;
  std::vector<const Field*> sent_;
  const bool wasCleared_;  // by this upload
  // For each type of record: the texts that a cleared record has on the register, such as "0,00". The list is empty if
  // these texts are not known.
  std::map<int, QStringList> clearedRecords_;
  Tally tally_;
};

Outcome runReportingErrors(Session& session, const Database& database, Progress& progress, const Names::Transfer& names,
                           const std::function<Outcome()>& body) {
  return runStepBody(session, progress, {.name = names.routine, .module = database.names.routines.module},
                     database.names.file.abbreviation, body, names.brokeOff.translated(session.texts, "%1", "%2"));
}

}  // namespace

Outcome downloadDatabase(Session& session, const Database& database, Progress& progress, const Extras& extras) {
  return runReportingErrors(session, database, progress, database.names.download, [&] {
    const Probe probe = probeRegister(session, database);
    requireAnswer(session, probe.code);
    warnIfAbsent(session, database, probe);
    if (probe.found != Found::Present)
      return probe.found == Found::Unreadable ? Outcome::failed(probe.code) : Outcome::absent();
    return Download(session, database, probe.format, progress).run(probe.toleratedRefusal, extras);
  });
}

Outcome uploadDatabase(Session& session, const Database& database, Progress& progress, const Extras& extras) {
  return runReportingErrors(session, database, progress, database.names.upload,
                            [&] { return Upload(session, database, progress, extras).run(); });
}

bool looksEmptyOnRegister(Session& session, const Database& database) {
  const RecordAnswer first = askRegister(session, [&] {
    return readRecord(session, database, {database.format.hasTypes() ? 1 : database.protocol.type, 1});
  });
  return first.code == 0 && isBlankOrZero(first.texts);
}

bool isFileComplete(Session& session, const Database& database) {
  return StoredRecords(session, database).isFileComplete();
}

}  // namespace configurator
