#include "configurator/databases/engine/format.h"

#include "platform/errors.h"

namespace configurator {
namespace {

int maxStorableRecordCount(const File& file, CountLocation where) {
  constexpr int digitsOfWord = 4;  // a word could hold more, but 9999 records are enough for these databases
  const int digits =
      where == CountLocation::OnPenDrive || file.countWidth == File::BinaryCounts ? digitsOfWord : file.countWidth;
  return QString(digits, u'9').toInt();
}

}  // namespace

bool RecordView::onRegister() const {
  return !format.fromFile;
}

Format emptyFormat(const Database& database) {
  const FormatTable& table = database.format;
  return {.name = {},
          .numbers = std::vector<int>(table.numbers.size()),
          .totals = std::vector<int>(static_cast<std::size_t>(table.lengthCountOfTotals())),
          .counts = std::vector<int>(static_cast<std::size_t>(table.numberOfRecordCounts()))};
}

Format withValidCounts(const Database& database, Format format, CountLocation where) {
  const auto require = [&format](std::size_t index, int most) {
    if (format.counts[index] < 0 || format.counts[index] > most)
      throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  };
  const bool hasTypes = database.format.hasTypes();
  const int most = maxStorableRecordCount(database.file, where);
  require(0, hasTypes ? database.format.mostTypes : most);
  const std::size_t used = hasTypes ? 1 + static_cast<std::size_t>(format.counts[0]) : format.counts.size();
  for (std::size_t index = 1; index < used; ++index)
    require(index, most);
  // The remaining counts belong to types of record that are not in use, so they may be nonsense. Impossible counts
  // become 0. Otherwise, editors could offer links to records that do not exist.
  for (int& count : std::span(format.counts).subspan(used))
    count = count < 0 || count > most ? 0 : count;
  return format;
}

const Field& descriptionField(const Database& database) {
  return *std::ranges::find(database.fields, Field::FirstColumn, &Field::column);
}

bool hasField(const Format& format, const Field& field) {
  const Availability& availability = field.availability;
  if (availability.positionInFormat == 0 || (availability.isOnEveryRegister && !format.fromFile))
    return true;
  const int value = format.number(availability.positionInFormat);
  return value >= availability.from && (value <= availability.mostInFile || !format.fromFile);
}

bool lacksFurtherPrice(const Format& format, const Field& field) {
  return field.content.decimals != nullptr && field.availability.from > 1 && !hasField(format, field);
}

int descriptionLength(const Database& database, const Format& format) {
  return format.number(descriptionField(database).availability.positionInFormat);
}

int maxWidth(const RecordView& record, const Field& field) {
  const bool isInDataFile = !record.onRegister() && !record.session.onPenDrive();
  return isInDataFile ? field.place.width : std::numeric_limits<int>::max();
}

int amountDecimals(const Session& session, const Database& database, const Format& format) {
  constexpr int usual = 2;
  return database.format.decimals == nullptr ? usual : database.format.decimals(session, format);
}

// Returns how many flags a record has. All flags are stored as one decimal number, so the number's width in the data
// file limits how many there can be.
int availableFlagCount(const RecordView& record) {
  const auto flags = std::ranges::find_if(record.database.fields, &Field::isFlags);
  if (flags == record.database.fields.end())
    return 0;
  int bits = std::clamp(record.format.number(flags->availability.positionInFormat), 0, flags->content.bits);
  while (QString::number((1 << bits) - 1).size() > maxWidth(record, *flags))
    --bits;
  return bits;
}

std::vector<Address> recordAddresses(const Database& database, const Format& format) {
  std::vector<Address> addresses;
  const auto add = [&addresses](int type, int records) {
    for (int number = 1; number <= records; ++number)
      addresses.push_back({type, number});
  };
  if (database.format.hasTypes())
    for (int type = 1; type <= format.counts[0]; ++type)
      add(type, format.counts[static_cast<std::size_t>(type)]);
  else
    add(database.protocol.type, format.counts.back());
  return addresses;
}

std::vector<Address> unreservedRecordAddresses(const Database& database, const Format& format) {
  std::vector<Address> all = recordAddresses(database, format);
  all.resize(all.size() - std::min(all.size(), std::size_t(database.format.reservedRecords)));
  return all;
}

int editableRecordCount(const RecordView& record) {
  const Database& database = record.database;
  const std::vector<int>& counts = record.format.counts;
  const int records = database.format.hasTypes() ? counts.at(static_cast<std::size_t>(record.address.type))
                                                 : counts.back() - database.format.reservedRecords;
  return records - (database.editing.reserved == nullptr ? 0 : database.editing.reserved(record.session));
}

bool isLocked(const RecordView& record) {
  const EditorDescription& editing = record.database.editing;
  return (editing.reserved != nullptr && record.address.number > editableRecordCount(record)) ||
         (editing.isLocked != nullptr && editing.isLocked(record));
}

QString fieldCaption(const RecordView& record, const Field& field) {
  const Caption other = field.content.caption == nullptr ? Caption() : field.content.caption(record);
  return captionText(record.session.texts, other.isEmpty() ? field.caption : other);
}

QString addressText(const Database& database, Address address, const char* separator) {
  const QString type = database.format.hasTypes() ? QString::number(address.type) + separator : QString();
  return type + QString::number(address.number);
}

QString databaseName(const Texts& texts, const Database& database) {
  return texts.trimmed(database.names.file.name);
}

}  // namespace configurator
