#include "simulator/memory/database.h"

#include <algorithm>

#include "simulator/memory/digits.h"

namespace simulator {
namespace {

constexpr int bytesPerRecord = 64;

// Returns the lengths of a set of totals, such as {10, 6, 10, 6, ..., 0, 0}: 10 and 6 in turn, and 0 after the
// first 12.
std::vector<int> factoryLengthsOfTotals(int count) {
  std::vector<int> lengths(static_cast<std::size_t>(count));
  for (std::size_t index = 0; index < std::min<std::size_t>(lengths.size(), 12); ++index)
    lengths[index] = index % 2 == 0 ? 10 : 6;
  return lengths;
}

QString emptyValue(const Field& field) {
  switch (field.content) {
    case Content::Text:
      return {};
    case Content::Amount:
      return QStringLiteral("0,00");
    case Content::Number:
    case Content::Flags:
      return QStringLiteral("0");
  }
  return {};
}

// Calls `visit` for each size that a program can choose when it formats the databases: first for the record count of
// each type, then for each format number, such as the length of a name. Format numbers that no program can change are
// skipped.
template <typename AnyLayout, typename Visit>
void visitSizes(AnyLayout& layout, const Visit& visit) {
  if (layout.maxRecordCount > 0) {
    for (auto& count : layout.recordCounts)
      visit(count, 1, layout.maxRecordCount);
  }
  for (auto& number : layout.format) {
    if (number.maximum > 0)
      visit(number.value, number.minimum, number.maximum);
  }
}

}  // namespace

Database::Database(Layout layout)
    : layout_(std::move(layout)), formatName_(QStringLiteral("%1 1.0").arg(QLatin1StringView(layout_.name))) {
  for (const int count : layout_.totalSetSizes)
    lengthsOfTotals_.push_back(factoryLengthsOfTotals(count));
  clear();
}

int Database::formatNumberAt(int position) const {
  return layout_.format.at(static_cast<std::size_t>(position) - 1).value;
}

void Database::setFormatNumberAt(int position, int value) {
  layout_.format.at(static_cast<std::size_t>(position) - 1).value = value;
}

// Returns the number of record types, followed by the number of records of each type. If the records have no types, the
// list has the number of records twice. If the records are found by a code, the list is empty.
std::vector<int> Database::reportedRecordCounts() const {
  if (layout_.hasCodes)
    return {};
  if (layout_.infoTypeCount == 0)
    return {layout_.recordCounts.front(), layout_.recordCounts.front()};
  std::vector<int> counts{static_cast<int>(layout_.recordCounts.size())};
  counts.insert(counts.end(), layout_.recordCounts.begin(), layout_.recordCounts.end());
  counts.resize(static_cast<std::size_t>(layout_.infoTypeCount + 1));
  return counts;
}

std::vector<int> Database::informationRecord() const {
  std::vector<int> numbers{0, 0};
  for (int position = 1; position <= layout_.infoNumberCount; ++position)
    numbers.push_back(formatNumberAt(position));
  for (const std::vector<int>& set : lengthsOfTotals_)
    numbers.insert(numbers.end(), set.begin(), set.end());
  const std::vector<int> counts = reportedRecordCounts();
  numbers.insert(numbers.end(), counts.begin(), counts.end());
  return numbers;
}

int Database::capacityInBytes() const {
  return bytesPerRecord * layout_.recordCounts.front();
}

int Database::usedBytes() const {
  return bytesPerRecord * static_cast<int>(recordsByCode_.size());
}

int Database::recordCount(int type) const {
  if (layout_.hasCodes)
    return static_cast<int>(codes(type).size());
  const std::size_t index = typeIndex(type);
  return index < numberedRecords_.size() ? static_cast<int>(numberedRecords_[index].size()) : 0;
}

QStringList Database::codes(int type) const {
  QStringList codes;
  for (auto it = recordsByCode_.lower_bound({type, {}}); it != recordsByCode_.end() && it->first.first == type; ++it)
    codes += it->first.second;
  return codes;
}

QStringList* Database::find(int type, const QString& key) {
  if (layout_.hasCodes) {
    const auto it = recordsByCode_.find({type, key});
    lastKey_ = it == recordsByCode_.end() ? Key{} : it->first;
    return it == recordsByCode_.end() ? nullptr : &it->second;
  }
  const std::size_t index = typeIndex(type);
  const auto recordIndex = static_cast<std::size_t>(key.toUInt()) - 1;
  return index < numberedRecords_.size() && recordIndex < numberedRecords_[index].size()
             ? &numberedRecords_[index][recordIndex]
             : nullptr;
}

bool Database::nextKey(int& nextType, QString& nextCode) {
  const auto it = recordsByCode_.upper_bound(lastKey_);
  if (it == recordsByCode_.end())
    return false;
  std::tie(nextType, nextCode) = it->first;
  return true;
}

Result Database::update(int type, const QString& key, const QStringList& texts) {
  QStringList* const record = find(type, key);
  if (record == nullptr)
    return layout_.hasCodes ? CodeMissing : Refused;
  return updateRecord(*record, texts);
}

Result Database::insert(int type, const QString& code, const QStringList& texts) {
  if (find(type, code) != nullptr)
    return CodeExists;
  if (code.trimmed().isEmpty())
    return Refused;
  if (static_cast<int>(recordsByCode_.size()) >= layout_.recordCounts.front())
    return MemoryFull;
  QStringList record = blankRecord();
  const Result result = updateRecord(record, texts);
  if (result == Done)
    recordsByCode_.emplace(Key{type, code}, std::move(record));
  return result;
}

Result Database::remove(int type, const QString& key) {
  QStringList* const record = find(type, key);
  if (record == nullptr)
    return layout_.hasCodes ? CodeMissing : Refused;
  if (layout_.hasCodes)
    recordsByCode_.erase({type, key});
  else
    *record = blankRecord();
  return Done;
}

void Database::clear() {
  recordsByCode_.clear();
  numberedRecords_.clear();
  if (layout_.hasCodes)
    return;
  for (const int count : layout_.recordCounts)
    numberedRecords_.emplace_back(static_cast<std::size_t>(count), blankRecord());
}

void Database::resize(int type, int count) {
  const std::size_t index = typeIndex(type);
  layout_.recordCounts.at(index) = count;
  if (!layout_.hasCodes)
    numberedRecords_.at(index).resize(static_cast<std::size_t>(count), blankRecord());
}

std::vector<FormatNumber> Database::choosableSizes() const {
  std::vector<FormatNumber> sizes;
  visitSizes(layout_, [&](int value, int minimum, int maximum) { sizes.push_back({value, minimum, maximum}); });
  return sizes;
}

Result Database::chooseSize(int sizeNumber, int value) {
  const std::vector<FormatNumber> sizes = choosableSizes();
  const auto index = static_cast<std::size_t>(sizeNumber) - 1;
  if (index >= sizes.size() || value < sizes[index].minimum || value > sizes[index].maximum)
    return Refused;
  chosenSizes_[sizeNumber] = value;
  return Done;
}

void Database::reformat() {
  int sizeNumber = 0;
  visitSizes(layout_, [&](int& value, int, int) {
    if (const auto choice = chosenSizes_.find(++sizeNumber); choice != chosenSizes_.end())
      value = choice->second;
  });
  chosenSizes_.clear();
  clear();
}

Result Database::setFormatPart(int part, const QStringList& texts) {
  if (!layout_.hasCodes || part < 1 || part > 4)
    return Missing;
  // Programs send a new format for the PLUs in parts. Part 1 has its name and sizes such as the length of a
  // description, parts 2 and 3 have the lengths of the two sets of totals. Part 4 puts the new format into effect.
  if (part < 4) {
    if (texts.size() !=
        (part == 1 ? std::ssize(layout_.format) + 1 : std::ssize(lengthsOfTotals_[std::size_t(part) - 2])))
      return Refused;
    for (std::size_t index = 0; part == 1 && index < layout_.format.size(); ++index)
      if (const int maximum = layout_.format[index].maximum;
          maximum > 0 && texts[qsizetype(index) + 1].toInt() > maximum)
        return Refused;
    pendingFormat_[part] = texts;
    return Done;
  }
  for (const auto& [pendingPart, values] : std::exchange(pendingFormat_, {})) {
    if (pendingPart == 1)
      formatName_ = values.first();
    for (qsizetype index = 0; index < values.size(); ++index) {
      if (pendingPart > 1)
        lengthsOfTotals_[std::size_t(pendingPart) - 2][std::size_t(index)] = values[index].toInt();
      else if (index > 0)
        setFormatNumberAt(static_cast<int>(index), values[index].toInt());
    }
  }
  clear();
  return Done;
}

QStringList Database::dump() const {
  const auto recordLine = [this](int type, const QString& key, const QStringList& record) {
    return QStringLiteral("%1 %2 %3: %4")
        .arg(QLatin1StringView(layout_.name))
        .arg(type)
        .arg(key, record.first(static_cast<qsizetype>(layout_.fields.size())).join(u';'));
  };
  QStringList format{formatName_};
  for (const FormatNumber& number : layout_.format)
    format += QString::number(number.value);
  for (const std::vector<int>& set : lengthsOfTotals_)
    std::ranges::transform(set, std::back_inserter(format), [](int length) { return QString::number(length); });
  QStringList lines{QStringLiteral("%1 format: %2").arg(QLatin1StringView(layout_.name), format.join(u';'))};
  for (std::size_t index = 0; index < numberedRecords_.size(); ++index) {
    for (std::size_t recordIndex = 0; recordIndex < numberedRecords_[index].size(); ++recordIndex)
      lines += recordLine(static_cast<int>(index + 1), QString::number(recordIndex + 1),
                          numberedRecords_[index][recordIndex]);
  }
  for (const auto& [key, record] : recordsByCode_)
    lines += recordLine(key.first, key.second, record);
  return lines;
}

std::size_t Database::typeIndex(int type) const {
  return layout_.infoTypeCount == 0 ? 0 : static_cast<std::size_t>(type) - 1;
}

bool Database::usesField(const Field& field) const {
  return field.presencePosition == 0 || formatNumberAt(field.presencePosition) >= field.minValue;
}

bool Database::accepts(const Field& field, const QString& text) const {
  const int maxLength = field.lengthPosition == 0 ? 0 : formatNumberAt(field.lengthPosition);
  if (text.trimmed().isEmpty())
    return true;
  switch (field.content) {
    case Content::Text:
      return maxLength == 0 || text.size() <= maxLength;
    case Content::Number:
    case Content::Amount:
      return isNumber(text.trimmed(), maxLength);
    case Content::Flags: {
      bool valid = false;
      text.trimmed().toUShort(&valid);
      return valid;
    }
  }
  return false;
}

Result Database::updateRecord(QStringList& record, QStringList texts) const {
  const auto fieldCount = static_cast<qsizetype>(layout_.fields.size());
  if (layout_.optionalFieldIndex >= 0 && texts.size() == fieldCount - 1)
    texts.insert(layout_.optionalFieldIndex, QString());
  if (texts.size() > fieldCount)
    return Refused;
  const auto fieldAt = [this](qsizetype index) -> const Field& {
    return layout_.fields[static_cast<std::size_t>(index)];
  };
  for (qsizetype index = 0; index < texts.size(); ++index) {
    if (usesField(fieldAt(index)) && !accepts(fieldAt(index), texts[index]))
      return Refused;
  }
  for (qsizetype index = 0; index < texts.size(); ++index) {
    QString& text = texts[index];
    if (text.isEmpty() || !usesField(fieldAt(index)))
      continue;
    if (fieldAt(index).content == Content::Amount)
      text.replace(u'.', u',');
    record[index] = text.trimmed().isEmpty() ? emptyValue(fieldAt(index)) : text;
  }
  return Done;
}

QStringList Database::blankRecord() const {
  QStringList record;
  for (const Field& field : layout_.fields)
    record += usesField(field) ? emptyValue(field) : QString();
  for (const Field& field : layout_.stateFields)
    record += emptyValue(field);
  return record;
}

}  // namespace simulator
