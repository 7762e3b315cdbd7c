#include "configurator/databases/engine/checks.h"
#include "configurator/core/asking.h"
#include "configurator/core/rules.h"
#include "configurator/databases/engine/records.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

template <typename Result, typename Body>
Result checkFile(Session& session, const Database& database, const char* routine, Result neutral, Body&& body) {
  const Names& names = database.names;
  const char* const suffix = names.routines.suffix == nullptr ? names.file.abbreviation : names.routines.suffix;
  const QByteArray name = QByteArray(routine) + '_' + suffix;
  return trapped(session, {.name = name.constData(), .module = names.routines.module}, neutral, body);
}

bool fits(const Comparison& comparison, int offset, const Format& file, const Format& ecr) {
  const auto valueIn = [&](const Format& format) {
    return comparison.what == Comparison::What::Count
               ? format.counts.at(static_cast<std::size_t>(comparison.index + offset))
               : format.number(comparison.index + offset);
  };
  return comparison.misfit == Comparison::Misfit::Greater ? valueIn(file) <= valueIn(ecr)
                                                          : valueIn(file) == valueIn(ecr);
}

bool isWorth(QStringView amount) {
  return std::ranges::any_of(amount, [](QChar digit) { return digit >= u'1' && digit <= u'9'; });
}

// One of several alike, of which the register has fewer: a price beyond its lists.
bool isBeyond(const Field& field, const Format& ecr, const QString& text) {
  return field.kept.from > 1 && !keeps(ecr, field) && isWorth(text);
}

// What can be typed is no measure by itself: some registers hold longer texts than they tell.
bool isTooLong(const Field& field, const RecordView& inFile, const RecordView& onRegister, const QString& text) {
  if (field.content.length == nullptr)
    return false;
  const int longest = field.content.length(onRegister);
  return longest > 0 && longest < field.content.length(inFile) && text.size() > longest;
}

// Cents for a register that works without them.
bool isTooFine(const Field& field, const RecordView& inFile, const RecordView& onRegister, const QString& text) {
  const qsizetype point = text.indexOf(u',');
  if (point < 0 || field.content.length != nullptr)
    return false;
  const int decimals = amountDecimals(onRegister.database, onRegister.format);
  QString amount = text;
  return decimals < amountDecimals(inFile.database, inFile.format) && !VERIFICANUMERI(amount) &&
         isWorth(QStringView(text).mid(point + 1 + decimals));
}

}  // namespace

int compareFormats(const Database& database, const Format& file, const Format& ecr) {
  for (const Comparison& comparison : database.format.comparisons) {
    if (comparison.isWaived != nullptr && comparison.isWaived(file, ecr))
      continue;
    for (int offset = 0; offset < comparison.many; ++offset)
      if (!fits(comparison, offset, file, ecr))
        return comparison.result + offset;
  }
  return 0;
}

bool isOnRegister(Session& session, const Database& database) {
  const Probe probe = probeRegister(session, database);
  requireAnswer(session, probe.code);
  return probe.found == Found::Present || probe.found == Found::Untold;
}

int VERIFICACONGRUENZADATIFORMATDESCR(Session& session, const Database& database, const Record& header) {
  return checkFile(session, database, "VERIFICACONGRUENZADATIFORMATDESCR", NotChecked, [&] {
    const std::optional<Format> ecr = INFOPERCLONING(session, database);
    return ecr ? compareFormats(database, headerFormat(database, header), *ecr) : NotChecked;
  });
}

std::optional<Excess> findExcess(Session& session, const Database& database, const Format& ecr) {
  const RecordFile file = RecordFile::open(database.names.file.path(session));
  const Format format = headerFormat(database, file.at(0, database.headerLength()));
  int index = 0;
  for (const Address address : usersAddresses(database, format)) {
    const Record record = file.at(database.positionOf(++index), database.file.recordLength);
    const RecordView inFile{session, database, format, address};
    const RecordView onRegister{session, database, ecr, address};
    for (const Field& field : database.fields) {
      if (field.place.file != Place::File::Main || field.sent == Sent::Never)
        continue;
      const QString text = storedText(field, record);
      if (isBeyond(field, ecr, text) || isTooLong(field, inFile, onRegister, text) ||
          isTooFine(field, inFile, onRegister, text))
        return Excess{address, field, text};
    }
  }
  return {};
}

Record readHeader(const Session& session, const Database& database) {
  return RecordFile::open(database.names.file.path(session)).at(0, database.headerLength());
}

void takeLimits(Session& session, const Database& database) {
  const Format format = headerFormat(database, readHeader(session, database));
  session.limits.NumeroRecordDb[database.line.database()] = static_cast<int>(addresses(database, format).size());
  if (database.format.tellLimits != nullptr)
    database.format.tellLimits(session, format);
}

}  // namespace configurator
