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

QString clearedValue(const Field& field) {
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
  if (layout.mostRecords > 0) {
    for (auto& count : layout.recordCounts)
      visit(count, 1, layout.mostRecords);
  }
  for (auto& number : layout.format) {
    if (number.maximum > 0)
      visit(number.value, number.minimum, number.maximum);
  }
}

}  // namespace

Database::Database(Layout layout)
    : layout_(std::move(layout)), formatName_(QStringLiteral("%1 1.0").arg(QLatin1StringView(layout_.name))) {
  for (const int count : layout_.totalSets)
    totals_.push_back(factoryLengthsOfTotals(count));
  clear();
}

int Database::formatValue(int positionNumber) const {
  return layout_.format.at(static_cast<std::size_t>(positionNumber) - 1).value;
}

void Database::setFormatValue(int positionNumber, int value) {
  layout_.format.at(static_cast<std::size_t>(positionNumber) - 1).value = value;
}

// Returns the number of record types, followed by the number of records of each type. If the records have no types, the
// list has the number of records twice. If the records are found by a code, the list is empty.
std::vector<int> Database::typeCountAndRecordCounts() const {
  if (layout_.byCode)
    return {};
  if (layout_.infoTypes == 0)
    return {layout_.recordCounts.front(), layout_.recordCounts.front()};
  std::vector<int> counts{static_cast<int>(layout_.recordCounts.size())};
  counts.insert(counts.end(), layout_.recordCounts.begin(), layout_.recordCounts.end());
  counts.resize(static_cast<std::size_t>(layout_.infoTypes + 1));
  return counts;
}

std::vector<int> Database::informationRecord() const {
  std::vector<int> words{0, 0};
  for (int number = 1; number <= layout_.infoNumbers; ++number)
    words.push_back(formatValue(number));
  for (const std::vector<int>& set : totals_)
    words.insert(words.end(), set.begin(), set.end());
  const std::vector<int> last = typeCountAndRecordCounts();
  words.insert(words.end(), last.begin(), last.end());
  return words;
}

int Database::capacityInBytes() const {
  return bytesPerRecord * layout_.recordCounts.front();
}

int Database::bytesOfRecordsWithCode() const {
  return bytesPerRecord * static_cast<int>(coded_.size());
}

int Database::recordCount(int type) const {
  if (layout_.byCode)
    return static_cast<int>(codes(type).size());
  const std::size_t index = typeIndex(type);
  return index < numbered_.size() ? static_cast<int>(numbered_[index].size()) : 0;
}

QStringList Database::codes(int type) const {
  QStringList codes;
  for (auto record = coded_.lower_bound({type, {}}); record != coded_.end() && record->first.first == type; ++record)
    codes += record->first.second;
  return codes;
}

QStringList* Database::find(int type, const QString& key) {
  if (layout_.byCode) {
    const auto record = coded_.find({type, key});
    last_ = record == coded_.end() ? Code{} : record->first;
    return record == coded_.end() ? nullptr : &record->second;
  }
  const std::size_t index = typeIndex(type);
  const auto number = static_cast<std::size_t>(key.toUInt()) - 1;
  return index < numbered_.size() && number < numbered_[index].size() ? &numbered_[index][number] : nullptr;
}

bool Database::keyAfterLastFound(int& nextType, QString& nextCode) {
  const auto record = coded_.upper_bound(last_);
  if (record == coded_.end())
    return false;
  std::tie(nextType, nextCode) = record->first;
  return true;
}

Result Database::update(int type, const QString& key, const QStringList& texts) {
  QStringList* const record = find(type, key);
  if (record == nullptr)
    return layout_.byCode ? CodeMissing : Refused;
  return store(*record, texts);
}

Result Database::insert(int type, const QString& code, const QStringList& texts) {
  if (find(type, code) != nullptr)
    return CodeExists;
  if (code.trimmed().isEmpty())
    return Refused;
  if (static_cast<int>(coded_.size()) >= layout_.recordCounts.front())
    return MemoryFull;
  QStringList record = blankRecord();
  const Result result = store(record, texts);
  if (result == Done)
    coded_.emplace(Code{type, code}, std::move(record));
  return result;
}

Result Database::remove(int type, const QString& key) {
  QStringList* const record = find(type, key);
  if (record == nullptr)
    return layout_.byCode ? CodeMissing : Refused;
  if (layout_.byCode)
    coded_.erase({type, key});
  else
    *record = blankRecord();
  return Done;
}

void Database::clear() {
  coded_.clear();
  numbered_.clear();
  if (layout_.byCode)
    return;
  for (const int count : layout_.recordCounts)
    numbered_.emplace_back(static_cast<std::size_t>(count), blankRecord());
}

void Database::resize(int type, int count) {
  const std::size_t index = typeIndex(type);
  layout_.recordCounts.at(index) = count;
  if (!layout_.byCode)
    numbered_.at(index).resize(static_cast<std::size_t>(count), blankRecord());
}

std::vector<FormatNumber> Database::choosableSizes() const {
  std::vector<FormatNumber> sizes;
  visitSizes(layout_, [&](int value, int minimum, int maximum) { sizes.push_back({value, minimum, maximum}); });
  return sizes;
}

Result Database::chooseForReformat(int sizeNumber, int value) {
  const std::vector<FormatNumber> all = choosableSizes();
  const auto index = static_cast<std::size_t>(sizeNumber) - 1;
  if (index >= all.size() || value < all[index].minimum || value > all[index].maximum)
    return Refused;
  chosen_[sizeNumber] = value;
  return Done;
}

void Database::reformat() {
  int sizeNumber = 0;
  visitSizes(layout_, [&](int& value, int, int) {
    if (const auto choice = chosen_.find(++sizeNumber); choice != chosen_.end())
      value = choice->second;
  });
  chosen_.clear();
  clear();
}

Result Database::setFormatPart(int part, const QStringList& texts) {
  if (!layout_.byCode || part < 1 || part > 4)
    return Missing;
  // A new format for the PLUs comes in parts: part 1 has its name and sizes such as the length of a description, parts
  // 2 and 3 have the lengths of the two sets of totals.
  if (part < 4) {
    if (texts.size() != (part == 1 ? std::ssize(layout_.format) + 1 : std::ssize(totals_[std::size_t(part) - 2])))
      return Refused;
    for (std::size_t number = 0; part == 1 && number < layout_.format.size(); ++number)
      if (const int most = layout_.format[number].maximum; most > 0 && texts[qsizetype(number) + 1].toInt() > most)
        return Refused;
    ordered_[part] = texts;
    return Done;
  }
  for (const auto& [which, values] : std::exchange(ordered_, {})) {
    if (which == 1)
      formatName_ = values.first();
    for (qsizetype index = 0; index < values.size(); ++index) {
      if (which > 1)
        totals_[std::size_t(which) - 2][std::size_t(index)] = values[index].toInt();
      else if (index > 0)
        setFormatValue(static_cast<int>(index), values[index].toInt());
    }
  }
  clear();
  return Done;
}

QStringList Database::dump() const {
  const auto line = [this](int type, const QString& key, const QStringList& record) {
    return QStringLiteral("%1 %2 %3: %4")
        .arg(QLatin1StringView(layout_.name))
        .arg(type)
        .arg(key, record.first(static_cast<qsizetype>(layout_.fields.size())).join(u';'));
  };
  QStringList format{formatName_};
  for (const FormatNumber& number : layout_.format)
    format += QString::number(number.value);
  for (const std::vector<int>& set : totals_)
    std::ranges::transform(set, std::back_inserter(format), [](int length) { return QString::number(length); });
  QStringList lines{QStringLiteral("%1 format: %2").arg(QLatin1StringView(layout_.name), format.join(u';'))};
  for (std::size_t type = 0; type < numbered_.size(); ++type) {
    for (std::size_t number = 0; number < numbered_[type].size(); ++number)
      lines += line(static_cast<int>(type + 1), QString::number(number + 1), numbered_[type][number]);
  }
  for (const auto& [code, record] : coded_)
    lines += line(code.first, code.second, record);
  return lines;
}

std::size_t Database::typeIndex(int type) const {
  return layout_.infoTypes == 0 ? 0 : static_cast<std::size_t>(type) - 1;
}

bool Database::has(const Field& field) const {
  return field.presence == 0 || formatValue(field.presence) >= field.from;
}

bool Database::accepts(const Field& field, const QString& text) const {
  const int limit = field.limit == 0 ? 0 : formatValue(field.limit);
  if (text.trimmed().isEmpty())
    return true;
  switch (field.content) {
    case Content::Text:
      return limit == 0 || text.size() <= limit;
    case Content::Number:
    case Content::Amount:
      return isNumber(text.trimmed(), limit);
    case Content::Flags: {
      bool valid = false;
      text.trimmed().toUShort(&valid);
      return valid;
    }
  }
  return false;
}

Result Database::store(QStringList& record, QStringList texts) const {
  const auto count = static_cast<qsizetype>(layout_.fields.size());
  if (layout_.optionalField >= 0 && texts.size() == count - 1)
    texts.insert(layout_.optionalField, QString());
  if (texts.size() > count)
    return Refused;
  const auto field = [this](qsizetype index) -> const Field& {
    return layout_.fields[static_cast<std::size_t>(index)];
  };
  for (qsizetype index = 0; index < texts.size(); ++index) {
    if (has(field(index)) && !accepts(field(index), texts[index]))
      return Refused;
  }
  for (qsizetype index = 0; index < texts.size(); ++index) {
    QString& text = texts[index];
    if (text.isEmpty() || !has(field(index)))
      continue;
    if (field(index).content == Content::Amount)
      text.replace(u'.', u',');
    record[index] = text.trimmed().isEmpty() ? clearedValue(field(index)) : text;
  }
  return Done;
}

QStringList Database::blankRecord() const {
  QStringList record;
  for (const Field& field : layout_.fields)
    record += has(field) ? clearedValue(field) : QString();
  for (const Field& field : layout_.state)
    record += clearedValue(field);
  return record;
}

}  // namespace simulator
