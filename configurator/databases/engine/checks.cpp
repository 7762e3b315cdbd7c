#include "configurator/databases/engine/checks.h"

#include <ranges>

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
               : format.formatNumberAt(comparison.index + offset);
  };
  return comparison.mismatch == Comparison::Mismatch::Greater ? valueIn(configurationFormat) <= valueIn(registerFormat)
                                                              : valueIn(configurationFormat) == valueIn(registerFormat);
}

bool isNonZero(QStringView amount) {
  return std::ranges::any_of(amount, [](QChar digit) { return digit >= u'1' && digit <= u'9'; });
}

// Whether the text is too long for the register. Some registers keep longer texts than they report, for example in the
// second descriptor of a promotion. So a text beyond the reported length still fits if the data file was made for a
// register that reported no more: that register has kept the text, too. A description beyond the reported length never
// fits.
bool isTooLongForRegister(const RecordContext& registerContext, const RecordContext& fileContext, const Field& field,
                          const QString& text) {
  if (field.content.maxLength == nullptr)
    return false;
  int maxLength = field.content.maxLength(registerContext);
  if (&field == &descriptionField(registerContext.database))  // the editor's own limit may be lower than the register's
    maxLength = std::max(maxLength, descriptionLength(registerContext.database, registerContext.format));
  else if (const int lengthInFile = field.content.maxLength(fileContext); lengthInFile > 0 && maxLength >= lengthInFile)
    return false;
  return maxLength > 0 && text.size() > maxLength;
}

bool hasTooManyDecimals(const RecordContext& registerContext, const Field& field, const QString& text) {
  const qsizetype separator = text.indexOf(u',');
  return field.content.decimals != nullptr && separator >= 0 &&
         isNonZero(QStringView(text).mid(separator + 1 + field.content.decimals(registerContext)));
}

}  // namespace

ResultCode compareFormats(const Database& database, const Format& configurationFormat, const Format& registerFormat) {
  for (const Comparison& comparison : database.formatTable.comparisons) {
    if (comparison.isWaived != nullptr && comparison.isWaived(configurationFormat, registerFormat))
      continue;
    for (int offset = 0; offset < comparison.count; ++offset)
      if (!fits(comparison, offset, configurationFormat, registerFormat))
        return comparison.result + offset;
  }
  return 0;
}

bool isOnRegister(Session& session, const Database& database) {
  const Probe probe = probeRegister(session, database);
  requireAnswer(session, probe.code);
  return probe.status == ProbeStatus::Present || probe.status == ProbeStatus::Unreadable;
}

ResultCode findMismatch(Session& session, const Database& database, const Record& header,
                        const Format& registerFormat) {
  const ReportTexts::Routines& routines = database.reportTexts.routines;
  const char* const suffix = routines.suffix == nullptr ? database.dataFile.abbreviation : routines.suffix;
  const QByteArray routineName = QByteArray("VERIFICACONGRUENZADATIFORMATDESCR_") + suffix;
  return attempt(session, {.routine = routineName.constData(), .module = routines.module}, NotChecked,
                 [&] { return compareFormats(database, formatFromHeader(database, header), registerFormat); });
}

bool fitsOnRegister(const RecordContext& registerContext, const Format& configurationFormat, const Field& field,
                    const QString& text) {
  if (lacksPrice(configurationFormat, field))
    return true;
  const RecordContext fileContext{registerContext.session, registerContext.database, configurationFormat,
                                  registerContext.address};
  return !(lacksPrice(registerContext.format, field) && isNonZero(text)) &&
         !isTooLongForRegister(registerContext, fileContext, field, text) &&
         !hasTooManyDecimals(registerContext, field, text);
}

std::optional<UnstorableText> findUnstorableText(Session& session, const Database& database,
                                                 const StoredRecords& records, const Format& registerFormat) {
  std::vector<std::pair<qsizetype, const Field*>> limitedFields;  // each with the index of its text in sendableTexts()
  for (qsizetype textIndex = 0; const Field& field : database.fields) {
    if (!records.isSendable(field))
      continue;
    if (field.location.file == Location::File::Data &&
        (field.content.maxLength != nullptr || field.content.decimals != nullptr))
      limitedFields.emplace_back(textIndex, &field);
    ++textIndex;
  }
  int recordNumber = 0;
  for (const Address address : unreservedRecordAddresses(database, records.format())) {
    const QStringList texts = records.sendableTexts(++recordNumber);
    for (const auto& [textIndex, field] : limitedFields)
      if (const QString& text = texts[textIndex];
          !text.isEmpty() &&
          !fitsOnRegister({session, database, registerFormat, address}, records.format(), *field, text))
        return UnstorableText{address, *field, text};
  }
  return {};
}

std::vector<const Field*> findUnsupportedFields(const Database& database, const StoredRecords& records,
                                                const Format& registerFormat) {
  const auto recordNumbers =
      std::views::iota(1, static_cast<int>(unreservedRecordAddresses(database, records.format()).size()) + 1);
  std::vector<const Field*> unsupportedFields;
  for (const Field& field : database.fields)
    if (records.isSendable(field) && hasField(records.format(), field) && !hasField(registerFormat, field) &&
        std::ranges::any_of(recordNumbers, [&](int number) { return !isBlankOrZero(records.text(number, field)); }))
      unsupportedFields.push_back(&field);
  return unsupportedFields;
}

Record readHeader(const Session& session, const Database& database) {
  return RecordFile::load(database.dataFile.path(session)).at(0, database.headerLength());
}

void setLimitsFromFile(Session& session, const Database& database) {
  const Format format = formatFromHeader(database, readHeader(session, database));
  if (database.formatTable.setLimits != nullptr)
    database.formatTable.setLimits(session, format);
}

}  // namespace configurator
