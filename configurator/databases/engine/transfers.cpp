#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/databases/engine/records.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr Caption recordNotWritten{"    %1", Text{692}, "%2"};
constexpr Caption recordNotRead{"    %1", Text{693}, "%2"};
constexpr Caption numberShortened{"    %1", Text{1403}, "%2"};
constexpr Caption formatIncomplete{"    %1", Text{1352}};

QString mainPath(const Session& session, const Database& database) {
  return database.names.file.path(session);
}

QString sidePath(const Session& session, const Database& database) {
  return session.PercorsoConfigurazione + '/' + database.names.file.sideFileName();
}

bool hasSideFile(const Session& session, const Database& database) {
  return database.names.file.sideFile != nullptr && platform::fileExists(sidePath(session, database));
}

bool needsSideFile(const Database& database, const Format& format) {
  return std::ranges::any_of(database.fields, [&format](const Field& field) {
    return field.place.file == Place::File::Side && keeps(format, field);
  });
}

double stamp(RecordFile& file, qsizetype place) {
  Record DataOraFile(stampLength);
  DataOraFile.setReal(0, now());
  file.setAt(place, DataOraFile);
  seal(file, place);
  return DataOraFile.real(0);
}

QString recordName(const Database& database, const Names::Transfer& names, Address address) {
  const QString type = database.format.hasTypes() ? QString::number(address.type) + names.joint : QString();
  return type + QString::number(address.number);
}

QString refusal(const Session& session, const Caption& own, const Caption& usual, int code, const QString& record) {
  return (own.isEmpty() ? usual : own).said(session.texts, QString::number(code), record);
}

// Fills the files in memory; nothing is on the disk before all records are there.
class Download {
 public:
  Download(Session& session, const Database& database, const Format& format, Progress& progress)
      : session_(session),
        database_(database),
        progress_(progress),
        addresses_(addresses(database, format)),
        withSide_(needsSideFile(database, format)),
        main_(RecordFile::create(mainPath(session, database))),
        side_(RecordFile::create(sidePath(session, database))) {
    const Record front = fileFront(session, database, format);
    main_.setAt(0, front);
    side_.setAt(0, Record(front.bytes().first(database.headerLength()).leftJustified(front.length(), ' ')));
  }

  Outcome run(int lacking, const Extras& extras) {
    if (lacking != 0) {
      tally_.add(lacking);
      progress_.line(formatIncomplete.said(session_.texts, QString::number(lacking)));
    }
    if (extras.readFront != nullptr) {
      Record front = main_.at(0, database_.frontLength());
      extras.readFront(session_, front, progress_, tally_);
      main_.setAt(0, front);
    }
    const bool hasState = !database_.state.empty();
    readAll(readRecord, database_.fields, 0, hasState ? "(D)  " : "");
    if (hasState && tally_.outcome().hasMoved())
      readAll(readState, database_.state, database_.file.recordLength, "(R)  ");
    if (tally_.outcome().hasMoved())
      save();
    return tally_.outcome();
  }

 private:
  QString nameOf(Address address) const { return recordName(database_, database_.names.download, address); }

  void readAll(decltype(readRecord)& read, std::span<const Field> fields, int offset, const char* mark) {
    const int length = database_.file.recordLength;
    int done = 0;
    for (const Address address : addresses_) {
      progress_.count(++done - database_.format.ownRecords);  // ends at what the user can change
      const RecordAnswer answer = insist(session_, [&] { return read(session_, database_, address); });
      tally_.add(answer.code);
      if (answer.code != 0)
        progress_.line(
            refusal(session_, database_.names.download.refused, recordNotRead, answer.code, mark + nameOf(address)));
      reportShortened(fields, answer.texts, address);
      const qsizetype position = database_.positionOf(done) + offset;
      main_.setAt(position, fileRecord(fields, length, Place::File::Main, answer.texts));
      if (withSide_)
        side_.setAt(position, fileRecord(fields, length, Place::File::Side, answer.texts));
    }
  }

  // A register may hold longer numbers than the file has room for, and a load would give it other ones back.
  void reportShortened(std::span<const Field> fields, const QStringList& texts, Address address) {
    bool shortened = false;
    for (qsizetype index = 0; index < texts.size(); ++index) {
      const Field& field = fields[static_cast<std::size_t>(index)];
      if (field.content.coding.stored != nullptr || !isSpoiltByFile(field, texts[index]))
        continue;
      shortened = true;
      const QString value = field.content.secret ? QString() : ' ' + platform::trimBlanks(texts[index]);
      progress_.line(
          numberShortened.said(session_.texts, captionText(session_.texts, field.caption) + value, nameOf(address)));
    }
    if (shortened)
      tally_.add(Outcome::ErrorCode);
  }

  // The main file comes last: it is the one that a configuration is checked by.
  void save() {
    const DataFile& file = database_.names.file;
    const double DataOraFile = stamp(main_, file.stampPlace(session_));
    if (withSide_)
      side_.save();
    main_.save();
    if (!withSide_ && hasSideFile(session_, database_))
      platform::deleteFile(sidePath(session_, database_));
    writeValidity(session_.PercorsoConfigurazione, file.validityRecord, DataOraFile);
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

// What the register is sent for a record of the files. Without a side file its fields are left out.
QStringList textsToSend(const RecordView& record, const Record& main, const Record* side) {
  QStringList texts;
  texts.reserve(std::ssize(record.database.fields));
  for (const Field& field : record.database.fields) {
    const Record* const holder = field.place.file == Place::File::Side ? side : &main;
    if (holder == nullptr || field.sent == Sent::Never)
      continue;
    const QString text = storedText(field, *holder);
    const bool goesEmpty = (field.sent == Sent::UnlessZero && platform::leadingNumber(text) == 0) ||
                           (field.sent == Sent::IfKept && !keeps(record.format, field));
    texts += goesEmpty ? QString() : inItsLetters(record.session, field, Asker::Transfer, text);
  }
  return texts;
}

void traceRefusal(Session& session, const Database& database, int attempt, int code, Address address) {
  const Names::Transfer& names = database.names.upload;
  const QString record = recordName(database, names, address);
  if (!names.attempts.empty())
    return session.log.trace(
        names.attempts[std::size_t(attempt - 1)].said(session.texts, QString::number(code), record));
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
  for (int attempt = 1; attempt <= database.line.attempts; ++attempt) {
    code = insist(session, [&] { return writeRecord(session, database, address, texts, Asker::Transfer); });
    if (code == 0)
      return code;
    if (database.line.attempts > 1)
      traceRefusal(session, database, attempt, code, address);
  }
  return code;
}

Outcome upload(Session& session, const Database& database, Progress& progress, const Extras& extras) {
  if (!isWhole(session, database))
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  const RecordFile main = RecordFile::open(mainPath(session, database));
  std::optional<RecordFile> side;
  if (hasSideFile(session, database))
    side = RecordFile::open(sidePath(session, database));
  const Format format = headerFormat(database, main.at(0, database.headerLength()));

  const Names::Transfer& names = database.names.upload;
  Tally tally;
  if (extras.sendFront != nullptr)
    extras.sendFront(session, main.at(0, database.frontLength()), progress, tally);
  int done = 0;
  for (const Address address : usersAddresses(database, format)) {
    const qsizetype position = database.positionOf(++done);
    const Record record = main.at(position, database.file.recordLength);
    const Record sideRecord = side ? side->at(position, database.file.recordLength) : Record();
    QStringList texts = textsToSend({session, database, format, address}, record, side ? &sideRecord : nullptr);
    if (extras.adapt != nullptr && !extras.adapt(session, texts))
      continue;
    const int code = send(session, database, address, texts);
    progress.count(done);
    if (code != 0 && database.line.mayBeRefused != nullptr && database.line.mayBeRefused(address))
      continue;
    tally.add(code);
    if (code != 0)
      progress.line(refusal(session, names.refused, recordNotWritten, code, recordName(database, names, address)));
  }
  return tally.outcome();
}

Outcome transfer(Session& session, const Database& database, Progress& progress, const Names::Transfer& names,
                 const std::function<Outcome()>& body) {
  return guarded(session, progress, {.name = names.routine, .module = database.names.routines.module},
                 database.names.file.abbreviation, body, names.brokeOff.said(session.texts, "%1", "%2"));
}

}  // namespace

Outcome TRANSFDAECR(Session& session, const Database& database, Progress& progress, const Extras& extras) {
  return transfer(session, database, progress, database.names.download, [&] {
    const Probe probe = probeRegister(session, database);
    requireAnswer(session, probe.code);
    tellLack(session, database, probe);
    if (probe.found != Found::Present)
      return probe.found == Found::Untold ? Outcome::failed(probe.code) : Outcome::absent();
    return Download(session, database, probe.format, progress).run(probe.lacking, extras);
  });
}

Outcome TRANSFDAFILE(Session& session, const Database& database, Progress& progress, const Extras& extras) {
  return transfer(session, database, progress, database.names.upload,
                  [&] { return upload(session, database, progress, extras); });
}

bool isWhole(Session& session, const Database& database) {
  const RecordFile main = RecordFile::open(mainPath(session, database));
  const Format format = headerFormat(database, main.at(0, database.headerLength()));
  const qsizetype length = database.positionOf(static_cast<int>(addresses(database, format).size()) + 1);
  return main.size() >= length &&
         (!hasSideFile(session, database) || RecordFile::open(sidePath(session, database)).size() >= length);
}

}  // namespace configurator
