#include "configurator/databases/engine/checks.h"

#include "configurator/core/asking.h"
#include "configurator/core/mover.h"
#include "configurator/databases/engine/probe.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

bool fits(const Comparison& comparison, int offset, const Format& configurationFormat, const Format& registerFormat) {
  const auto valueIn = [&](const Format& format) {
    return comparison.kind == Comparison::Kind::Count
               ? format.counts.at(static_cast<std::size_t>(comparison.index + offset))
               : format.number(comparison.index + offset);
  };
  return comparison.mismatch == Comparison::Mismatch::Greater ? valueIn(configurationFormat) <= valueIn(registerFormat)
                                                              : valueIn(configurationFormat) == valueIn(registerFormat);
}

bool isNonZero(QStringView amount) {
  return std::ranges::any_of(amount, [](QChar digit) { return digit >= u'1' && digit <= u'9'; });
}

// Whether the text is too long for the register. A description must not exceed the length that the register reports.
// In other fields, the register may accept longer texts than it reports. So these texts are measured only if the
// reported length is shorter than the length in the data file: the register then has less room than the file was made
// for.
bool isTooLongForRegister(const RecordContext& registerView, const RecordContext& fileView, const Field& field,
                          const QString& text) {
  if (field.content.maxLength == nullptr)
    return false;
  int maxLength = field.content.maxLength(registerView);
  if (&field == &descriptionField(registerView.database))  // the editor's own limit may be lower than the register's
    maxLength = std::max(maxLength, descriptionLength(registerView.database, registerView.format));
  else if (maxLength >= field.content.maxLength(fileView))
    return false;
  return maxLength > 0 && text.size() > maxLength;
}

bool hasTooManyDecimals(const RecordContext& registerView, const Field& field, const QString& text) {
  const qsizetype separator = text.indexOf(u',');
  return field.content.decimals != nullptr && separator >= 0 &&
         isNonZero(QStringView(text).mid(separator + 1 + field.content.decimals(registerView)));
}

}  // namespace

ResultCode compareFormats(const Database& database, const Format& file, const Format& ecr) {
  for (const Comparison& comparison : database.format.comparisons) {
    if (comparison.isWaived != nullptr && comparison.isWaived(file, ecr))
      continue;
    for (int offset = 0; offset < comparison.count; ++offset)
      if (!fits(comparison, offset, file, ecr))
        return comparison.result + offset;
  }
  return 0;
}

bool isOnRegister(Session& session, const Database& database) {
  const Probe probe = probeRegister(session, database);
  requireAnswer(session, probe.code);
  return probe.status == ProbeStatus::Present || probe.status == ProbeStatus::Unreadable;
}

ResultCode findMismatch(Session& session, const Database& database, const Record& header, const Format& ecr) {
  const Names::Routines& routines = database.names.routines;
  const char* const suffix = routines.suffix == nullptr ? database.names.file.abbreviation : routines.suffix;
  const QByteArray name = QByteArray("VERIFICACONGRUENZADATIFORMATDESCR_") + suffix;
  return attempt(session, {.name = name.constData(), .module = routines.module}, NotChecked,
                 [&] { return compareFormats(database, headerFormat(database, header), ecr); });
}

bool fitsOnRegister(const RecordContext& onRegister, const Format& file, const Field& field, const QString& text) {
  if (lacksFurtherPrice(file, field))
    return true;
  const RecordContext fileView{onRegister.session, onRegister.database, file, onRegister.address};
  return !(lacksFurtherPrice(onRegister.format, field) && isNonZero(text)) &&
         !isTooLongForRegister(onRegister, fileView, field, text) && !hasTooManyDecimals(onRegister, field, text);
}

std::optional<UnstorableText> findUnstorableText(Session& session, const Database& database,
                                                 const StoredRecords& stored, const Format& ecr) {
  std::vector<const Field*> limitedFields;
  for (const Field& field : database.fields)
    if (stored.isSent(field) && field.location.file == Location::File::Data &&
        (field.content.maxLength != nullptr || field.content.decimals != nullptr))
      limitedFields.push_back(&field);
  int recordNumber = 0;
  for (const Address address : unreservedRecordAddresses(database, stored.format())) {
    const Record record = stored.dataRecord(++recordNumber);
    for (const Field* field : limitedFields)
      if (const QString text = storedText(*field, record);
          !text.isEmpty() && !fitsOnRegister({session, database, ecr, address}, stored.format(), *field, text))
        return UnstorableText{address, *field, text};
  }
  return {};
}

Record readHeader(const Session& session, const Database& database) {
  return RecordFile::load(database.names.file.path(session)).at(0, database.headerLength());
}

void setLinkableCountsFromFile(Session& session, const Database& database) {
  const Format format = headerFormat(database, readHeader(session, database));
  if (database.format.setLinkableCounts != nullptr)
    database.format.setLinkableCounts(session, format);
}

}  // namespace configurator
