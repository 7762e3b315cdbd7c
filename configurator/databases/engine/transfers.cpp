#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;
using platform::RunTimeError;

constexpr auto recordNotWritten = Text{692};
constexpr auto recordNotRead = Text{693};

QString mainPath(const Session& session, const Database& database) {
  return database.file.path(session);
}

QString sidePath(const Session& session, const Database& database) {
  return session.PercorsoConfigurazione + '/' + database.file.sideFileName();
}

bool hasSideFile(const Session& session, const Database& database) {
  return database.file.sideFile != nullptr && platform::fileExists(sidePath(session, database));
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

QString refusal(const Session& session, const Database& database, Text text, Address address, int code) {
  const QString type = database.mostTypes > 0 ? QString::number(address.type) + " - " : QString();
  return "    " + QString::number(code) + session.texts[text] + type + QString::number(address.number);
}

Outcome download(Session& session, const Database& database, const Format& format, Progress& progress) {
  RecordFile main = RecordFile::create(mainPath(session, database));
  RecordFile side = RecordFile::create(sidePath(session, database));
  const Record header = headerRecord(session, database, format);
  main.setAt(0, header);
  main.setAt(database.headerLength(), validityRecord(database, format));
  side.setAt(0, header);
  side.setAt(database.headerLength(), fileRecord(database, Place::File::Side, {}));

  const bool withSide = needsSideFile(database, format);
  Tally tally;
  int done = 0;
  for (const Address address : addresses(database, format)) {
    progress.count(++done);
    const RecordAnswer answer = insist(session, [&] { return readRecord(session, database, address); });
    tally.add(answer.code);
    if (answer.code != 0)
      progress.line(refusal(session, database, recordNotRead, address, answer.code));
    main.setAt(database.positionOf(done), fileRecord(database, Place::File::Main, answer.texts));
    if (withSide)
      side.setAt(database.positionOf(done), fileRecord(database, Place::File::Side, answer.texts));
  }
  if (!tally.outcome().hasMoved())
    return tally.outcome();

  const double DataOraFile = stamp(main, database.file.stampPlace(session));
  // The main file comes last: it is the one that a configuration is checked by.
  if (withSide)
    side.save();
  main.save();
  if (!withSide && hasSideFile(session, database))
    platform::deleteFile(sidePath(session, database));
  writeValidity(session.PercorsoConfigurazione, database.file.validityRecord, DataOraFile);
  return tally.outcome();
}

// What the register is sent for a record of the files. Without a side file its fields are left out.
QStringList textsToSend(const Session& session, const Database& database, const Record& main, const Record* side) {
  QStringList texts;
  for (const Field& field : database.fields) {
    const Record* const record = field.place.file == Place::File::Side ? side : &main;
    if (record == nullptr)
      continue;
    QString text = platform::trimBlanks(record->text(field.place.offset, field.place.width));
    if (field.column == Field::FirstColumn)
      text = descriptionFor(session, database, Writer::Transfer, text);
    if (field.row == Row::Hidden && platform::leadingNumber(text) == 0)
      text.clear();
    texts += text;
  }
  return texts;
}

int send(Session& session, const Database& database, Address address, const QStringList& texts) {
  int code = 0;
  for (int attempt = 1; attempt <= database.attempts; ++attempt) {
    code = insist(session, [&] { return writeRecord(session, database, address, texts, Writer::Transfer); });
    if (code == 0)
      return code;
    if (database.attempts > 1)
      session.log.trace(QStringLiteral("(%1) %2%3 in scrittura record %4")
                            .arg(database.nameInLog, attempt == 1 ? "Errore: " : "Secondo errore : ")
                            .arg(code)
                            .arg(address.number));
  }
  return code;
}

Outcome upload(Session& session, const Database& database, Progress& progress) {
  if (!isWhole(session, database))
    throw RunTimeError(platform::ErrorNumber::PastEndOfFile);
  const RecordFile main = RecordFile::open(mainPath(session, database));
  std::optional<RecordFile> side;
  if (hasSideFile(session, database))
    side = RecordFile::open(sidePath(session, database));
  const Format format = headerFormat(database, main.at(0, database.headerLength()));

  Tally tally;
  int done = 0;
  for (const Address address : usersAddresses(database, format)) {
    const qsizetype position = database.positionOf(++done);
    const Record record = main.at(position, database.recordLength);
    const Record sideRecord = side ? side->at(position, database.recordLength) : Record();
    const int code =
        send(session, database, address, textsToSend(session, database, record, side ? &sideRecord : nullptr));
    progress.count(done);
    if (code != 0 && database.mayBeRefused != nullptr && database.mayBeRefused(address))
      continue;
    tally.add(code);
    if (code != 0)
      progress.line(refusal(session, database, recordNotWritten, address, code));
  }
  return tally.outcome();
}

template <typename Body>
Outcome transfer(Session& session, const Database& database, Progress& progress, const char* routine, Body&& body) {
  return guarded(session, progress, {.name = routine, .module = database.routines.module}, database.file.abbreviation,
                 body);
}

// Runs a check of the file.
template <typename Result, typename Body>
Result checkFile(Session& session, const Database& database, const char* routine, Result neutral, Body&& body) {
  const QByteArray name = QByteArray(routine) + '_' + database.file.abbreviation;
  return trapped(session, {.name = name.constData(), .module = database.routines.module}, neutral, body);
}

int valueOf(const Format& format, const Comparison& comparison, int offset) {
  return comparison.what == Comparison::What::Count
             ? format.counts.at(static_cast<std::size_t>(comparison.index + offset))
             : format.number(comparison.index);
}

int compare(const Database& database, const Format& file, const Format& ecr) {
  for (const Comparison& comparison : database.comparisons)
    for (int offset = 0; offset < comparison.many; ++offset)
      if (valueOf(file, comparison, offset) > valueOf(ecr, comparison, offset)) {
        const int result = comparison.result + offset;
        return database.passes != nullptr && database.passes(result, file, ecr) ? 0 : result;
      }
  return 0;
}

}  // namespace

Outcome TRANSFDAECR(Session& session, const Database& database, Progress& progress) {
  return transfer(session, database, progress, database.routines.download, [&] {
    const Probe probe = probeRegister(session, database);
    requireAnswer(session, probe.code);
    if (!probe.refusal.isEmpty())
      return probe.code == 0 ? Outcome::absent() : Outcome::failed(probe.code);
    return download(session, database, probe.format, progress);
  });
}

Outcome TRANSFDAFILE(Session& session, const Database& database, Progress& progress) {
  return transfer(session, database, progress, database.routines.upload,
                  [&] { return upload(session, database, progress); });
}

bool isOnRegister(Session& session, const Database& database) {
  const Probe probe = probeRegister(session, database);
  requireAnswer(session, probe.code);
  return probe.refusal.isEmpty() || probe.code != 0;
}

bool isWhole(Session& session, const Database& database) {
  const RecordFile main = RecordFile::open(mainPath(session, database));
  const Format format = headerFormat(database, main.at(0, database.headerLength()));
  const qsizetype length = database.positionOf(static_cast<int>(addresses(database, format).size()) + 1);
  return main.size() >= length &&
         (!hasSideFile(session, database) || RecordFile::open(sidePath(session, database)).size() >= length);
}

bool INFOPERCLONING(Session& session, const Database& database) {
  const Trap trap{.name = database.routines.probe, .module = database.routines.module, .box = Trap::Box::Routine};
  return trapped(session, trap, false, [&] { return probeRegister(session, database).refusal.isEmpty(); });
}

int VERIFICACONGRUENZADATIFORMATDESCR(Session& session, const Database& database, const Record& header) {
  return checkFile(session, database, "VERIFICACONGRUENZADATIFORMATDESCR", NotChecked, [&] {
    const Probe probe = probeRegister(session, database);
    session.link().check(probe.code);
    return probe.refusal.isEmpty() ? compare(database, headerFormat(database, header), probe.format) : NotChecked;
  });
}

Record readHeader(const Session& session, const Database& database) {
  return RecordFile::open(mainPath(session, database)).at(0, database.headerLength());
}

bool VERIFICACRC(Session& session, const Database& database) {
  return checkFile(session, database, "VERIFICACRC", false, [&] {
    return isIntact(RecordFile::open(mainPath(session, database)), database.file.stampPlace(session));
  });
}

}  // namespace configurator
