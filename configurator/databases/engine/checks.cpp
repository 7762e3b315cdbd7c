#include "configurator/core/asking.h"
#include "configurator/databases/engine/probe.h"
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

int compare(const Database& database, const Format& file, const Format& ecr) {
  for (const Comparison& comparison : database.format.comparisons) {
    if (comparison.isWaived != nullptr && comparison.isWaived(file, ecr))
      continue;
    for (int offset = 0; offset < comparison.many; ++offset)
      if (!fits(comparison, offset, file, ecr))
        return comparison.result + offset;
  }
  return 0;
}

}  // namespace

bool isOnRegister(Session& session, const Database& database) {
  const Probe probe = probeRegister(session, database);
  requireAnswer(session, probe.code);
  return probe.found == Found::Present || probe.found == Found::Untold;
}

int VERIFICACONGRUENZADATIFORMATDESCR(Session& session, const Database& database, const Record& header) {
  return checkFile(session, database, "VERIFICACONGRUENZADATIFORMATDESCR", NotChecked, [&] {
    const std::optional<Format> ecr = INFOPERCLONING(session, database);
    return ecr ? compare(database, headerFormat(database, header), *ecr) : NotChecked;
  });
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
