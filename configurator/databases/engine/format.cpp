#include "configurator/databases/engine/format.h"

#include "platform/errors.h"

namespace configurator {
namespace {

int maxStorableRecordCount(const DataFileLayout& layout, CountLocation location) {
  if (layout.countWidth == DataFileLayout::BinaryCounts)
    return std::numeric_limits<qint16>::max();
  constexpr int digitsOnPenDrive = 4;
  return QString(location == CountLocation::OnPenDrive ? digitsOnPenDrive : layout.countWidth, u'9').toInt();
}

}  // namespace

bool RecordContext::isOnRegister() const {
  return !format.isForFiles;
}

Format emptyFormat(const Database& database) {
  const FormatTable& table = database.formatTable;
  return {.name = {},
          .formatNumbers = std::vector<int>(table.numbers.size()),
          .lengthsOfTotals = std::vector<int>(static_cast<std::size_t>(table.totalsLengthCount())),
          .counts = std::vector<int>(static_cast<std::size_t>(table.numberOfRecordCounts()))};
}

Format withValidCounts(const Database& database, Format format, CountLocation location) {
  const auto checkCount = [&format](std::size_t index, int max) {
    if (format.counts[index] < 0 || format.counts[index] > max)
      throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  };
  const bool hasTypes = database.formatTable.hasTypes();
  const int maxCount = maxStorableRecordCount(database.fileLayout, location);
  checkCount(0, hasTypes ? database.formatTable.maxTypes : maxCount);
  const std::size_t usedCount = hasTypes ? 1 + static_cast<std::size_t>(format.counts[0]) : format.counts.size();
  for (std::size_t index = 1; index < usedCount; ++index)
    checkCount(index, maxCount);
  // The remaining counts belong to types of record that are not in use, so they may be nonsense. Impossible counts
  // become 0. Otherwise, editors could offer links to records that do not exist.
  for (int& count : std::span(format.counts).subspan(usedCount))
    count = count < 0 || count > maxCount ? 0 : count;
  return format;
}

const Field& descriptionField(const Database& database) {
  return *std::ranges::find(database.fields, Field::FirstColumn, &Field::column);
}

bool hasField(const Format& format, const Field& field) {
  const Availability& availability = field.availability;
  if (availability.positionInFormat == 0 || (availability.isOnEveryRegister && !format.isForFiles))
    return true;
  const int value = format.formatNumberAt(availability.positionInFormat);
  return value >= availability.minValue && (value <= availability.maxValueInFile || !format.isForFiles);
}

bool lacksPrice(const Format& format, const Field& field) {
  return field.content.decimals != nullptr && field.availability.minValue > 1 && !hasField(format, field);
}

int descriptionLength(const Database& database, const Format& format) {
  return format.formatNumberAt(descriptionField(database).availability.positionInFormat);
}

int maxWidth(const RecordContext& context, const Field& field) {
  const bool isInDataFile = !context.isOnRegister() && !context.session.isOnPenDrive();
  return isInDataFile ? field.location.width : std::numeric_limits<int>::max();
}

int amountDecimals(const Session& session, const Database& database, const Format& format) {
  constexpr int defaultDecimals = 2;
  return database.formatTable.decimals == nullptr ? defaultDecimals : database.formatTable.decimals(session, format);
}

// Returns how many flags a record has. All flags are stored as one decimal number, so the number's width in the data
// file limits how many there can be.
int availableFlagCount(const RecordContext& context) {
  const auto flags = std::ranges::find_if(context.database.fields, &Field::hasFlags);
  if (flags == context.database.fields.end())
    return 0;
  int flagCount =
      std::clamp(context.format.formatNumberAt(flags->availability.positionInFormat), 0, flags->content.maxFlagCount);
  while (QString::number((1 << flagCount) - 1).size() > maxWidth(context, *flags))
    --flagCount;
  return flagCount;
}

std::vector<Address> recordAddresses(const Database& database, const Format& format) {
  std::vector<Address> addresses;
  const auto add = [&addresses](int type, int count) {
    for (int number = 1; number <= count; ++number)
      addresses.push_back({type, number});
  };
  if (database.formatTable.hasTypes())
    for (int type = 1; type <= format.counts[0]; ++type)
      add(type, format.counts[static_cast<std::size_t>(type)]);
  else
    add(database.protocol.type, format.counts.back());
  return addresses;
}

std::vector<Address> unreservedRecordAddresses(const Database& database, const Format& format) {
  std::vector<Address> addresses = recordAddresses(database, format);
  addresses.resize(addresses.size() -
                   std::min(addresses.size(), std::size_t(database.formatTable.reservedRecordCount)));
  return addresses;
}

int editableRecordCount(const RecordContext& context) {
  const Database& database = context.database;
  const std::vector<int>& counts = context.format.counts;
  const int count = database.formatTable.hasTypes() ? counts.at(static_cast<std::size_t>(context.address.type))
                                                    : counts.back() - database.formatTable.reservedRecordCount;
  return count - (database.editor.reservedCount == nullptr ? 0 : database.editor.reservedCount(context.session));
}

bool isLocked(const RecordContext& context) {
  const EditorDescription& editor = context.database.editor;
  return (editor.reservedCount != nullptr && context.address.number > editableRecordCount(context)) ||
         (editor.isLocked != nullptr && editor.isLocked(context));
}

QString fieldCaption(const RecordContext& context, const Field& field) {
  const Caption customCaption = field.content.caption == nullptr ? Caption() : field.content.caption(context);
  return captionText(context.session.texts, customCaption.isEmpty() ? field.caption : customCaption);
}

QString addressText(const Database& database, Address address, const char* separator) {
  const QString type = database.formatTable.hasTypes() ? QString::number(address.type) + separator : QString();
  return type + QString::number(address.number);
}

QString databaseName(const Texts& texts, const Database& database) {
  return texts.trimmed(database.dataFile.name);
}

}  // namespace configurator
