#include "configurator/databases/engine/checks.h"

#include <map>

#include "configurator/core/asking.h"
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

constexpr int unlimited = std::numeric_limits<qint16>::max();

// A field for which the register has less room than the file. That is the same for all records of a type.
struct Shortage {
  const Field& field;
  bool isMissing;  // one of several alike, of which the register has fewer: a price beyond its lists
  int longest;
  int decimals;

  bool isReal() const { return isMissing || longest != unlimited || decimals != unlimited; }

  bool concerns(const QString& text) const {
    const qsizetype point = text.indexOf(u',');
    return text.size() > longest || (isMissing && isWorth(text)) ||
           (point >= 0 && isWorth(QStringView(text).mid(point + 1 + decimals)));
  }
};

std::vector<Shortage> shortages(const RecordView& inFile, const RecordView& onRegister) {
  // What can be typed is no measure by itself: some registers hold longer texts than they tell.
  const auto limit = [&](int (*measure)(const RecordView&), int least) {
    const int room = measure == nullptr ? unlimited : measure(onRegister);
    return room != unlimited && room >= least && room < measure(inFile) ? room : unlimited;
  };
  std::vector<Shortage> found;
  for (const Field& field : onRegister.database.fields) {
    if (field.place.file != Place::File::Main || field.sent == Sent::Never)
      continue;
    const Shortage shortage{field, field.kept.from > 1 && !keeps(onRegister.format, field),
                            limit(field.content.length, 1), limit(field.content.decimals, 0)};
    if (shortage.isReal())
      found.push_back(shortage);
  }
  return found;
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
  std::map<int, std::vector<Shortage>> ofTypes;
  int index = 0;
  for (const Address address : usersAddresses(database, format)) {
    ++index;
    const auto [found, isNew] = ofTypes.try_emplace(address.type);
    if (isNew)
      found->second = shortages({session, database, format, address}, {session, database, ecr, address});
    if (found->second.empty())
      continue;
    const Record record = file.at(database.positionOf(index), database.file.recordLength);
    for (const Shortage& shortage : found->second)
      if (const QString text = storedText(shortage.field, record); shortage.concerns(text))
        return Excess{address, shortage.field, text};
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
