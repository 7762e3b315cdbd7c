#include "simulator/memory.h"

#include <algorithm>

#include "platform/errors.h"

namespace simulator {
namespace {

constexpr int bytesPerRecord = 64;
constexpr std::array<int, 3> widths{1, 4, 1};  // of the aspects of a key

// The digits are the same on both layers, and nobody may change them or their level.
bool isNumberKey(const QString& function) {
  return function >= u"0030" && function <= u"0039";
}

// Lengths of sums and of quantities in turn, as long as there are sums.
std::vector<int> totalLengths(int count) {
  std::vector<int> lengths(static_cast<std::size_t>(count));
  for (std::size_t index = 0; index < std::min<std::size_t>(lengths.size(), 12); ++index)
    lengths[index] = index % 2 == 0 ? 10 : 6;
  return lengths;
}

// Digits with one decimal sign at most.
bool isNumber(const QString& text, int mostDigits) {
  int found = 0;
  int signs = 0;
  for (const QChar character : text) {
    if (character >= u'0' && character <= u'9')
      ++found;
    else if (character == u',' || character == u'.')
      ++signs;
    else
      return false;
  }
  return found > 0 && signs <= 1 && (mostDigits == 0 || found <= mostDigits);
}

QString cleared(const Field& field) {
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

bool fits(const QString& kind, const Parameters::Parameter& parameter, const QString& value) {
  if (kind == QLatin1StringView("text"))
    return value.size() <= parameter.maximum;
  if (kind == QLatin1StringView("register"))
    return isNumber(value, parameter.maximum);
  if (kind == QLatin1StringView("date"))
    return isNumber(value, 0) && (value.size() == 4 || value.size() == 8);
  bool valid = false;
  const int number = value.toInt(&valid);
  return value.trimmed().isEmpty() || (valid && number >= parameter.minimum && number <= parameter.maximum);
}

// What can be chosen when databases are formatted: the numbers of records, then the format numbers that are not fixed.
template <typename AnyLayout, typename Visit>
void visitDimensions(AnyLayout& layout, const Visit& visit) {
  if (layout.mostRecords > 0) {
    for (auto& count : layout.records)
      visit(count, 1, layout.mostRecords);
  }
  for (auto& number : layout.format) {
    if (number.minimum < number.maximum)
      visit(number.value, number.minimum, number.maximum);
  }
}

void fillRecord(Database& database, int type, const QString& number, const QStringList& texts) {
  const auto fields = static_cast<qsizetype>(database.layout().fields.size());
  if (database.write(type, number, texts.mid(0, fields)) != Done)
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  QStringList& record = *database.find(type, number);
  for (qsizetype index = fields; index < texts.size(); ++index)
    record[index] = texts[index];
}

}  // namespace

Database::Database(Layout layout)
    : layout_(std::move(layout)), description_(QStringLiteral("%1 1.0").arg(QLatin1StringView(layout_.name))) {
  for (const int count : layout_.totalSets)
    totals_.push_back(totalLengths(count));
  clear();
}

int Database::format(int number) const {
  return layout_.format.at(static_cast<std::size_t>(number) - 1).value;
}

void Database::setFormat(int number, int value) {
  layout_.format.at(static_cast<std::size_t>(number) - 1).value = value;
}

// Databases without types tell their count twice, as the first and as the second of two.
std::vector<int> Database::counts() const {
  if (layout_.byCode)
    return {};
  if (layout_.typesInformed == 0)
    return {layout_.records.front(), layout_.records.front()};
  std::vector<int> counts{static_cast<int>(layout_.records.size())};
  counts.insert(counts.end(), layout_.records.begin(), layout_.records.end());
  counts.resize(static_cast<std::size_t>(layout_.typesInformed + 1));
  return counts;
}

std::vector<int> Database::information() const {
  std::vector<int> words{0, 0};
  for (int number = 1; number <= layout_.informed; ++number)
    words.push_back(format(number));
  for (const std::vector<int>& set : totals_)
    words.insert(words.end(), set.begin(), set.end());
  const std::vector<int> last = counts();
  words.insert(words.end(), last.begin(), last.end());
  return words;
}

int Database::capacity() const {
  return bytesPerRecord * layout_.records.front();
}

int Database::occupied() const {
  return bytesPerRecord * static_cast<int>(coded_.size());
}

int Database::records(int type) const {
  if (layout_.byCode)
    return static_cast<int>(codes(type).size());
  const std::size_t index = place(type);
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
  const std::size_t index = place(type);
  const auto number = static_cast<std::size_t>(key.toUInt()) - 1;
  return index < numbered_.size() && number < numbered_[index].size() ? &numbered_[index][number] : nullptr;
}

bool Database::next(int& type, QString& code) {
  const auto record = coded_.upper_bound(last_);
  if (record == coded_.end())
    return false;
  std::tie(type, code) = record->first;
  return true;
}

int Database::write(int type, const QString& key, const QStringList& texts) {
  QStringList* const record = find(type, key);
  if (record == nullptr)
    return layout_.byCode ? CodeMissing : Refused;
  return store(*record, texts);
}

int Database::insert(int type, const QString& code, const QStringList& texts) {
  if (find(type, code) != nullptr)
    return CodeExists;
  if (code.trimmed().isEmpty())
    return Refused;
  if (static_cast<int>(coded_.size()) >= layout_.records.front())
    return MemoryFull;
  QStringList record = blankRecord();
  const int result = store(record, texts);
  if (result == Done)
    coded_.emplace(Code{type, code}, std::move(record));
  return result;
}

int Database::remove(int type, const QString& key) {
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
  for (const int count : layout_.records)
    numbered_.emplace_back(static_cast<std::size_t>(count), blankRecord());
}

void Database::resize(int type, int count) {
  const std::size_t index = place(type);
  layout_.records.at(index) = count;
  if (!layout_.byCode)
    numbered_.at(index).resize(static_cast<std::size_t>(count), blankRecord());
}

std::vector<FormatNumber> Database::dimensions() const {
  std::vector<FormatNumber> dimensions;
  visitDimensions(layout_, [&](int value, int minimum, int maximum) {
    dimensions.push_back({value, minimum, maximum});
  });
  return dimensions;
}

int Database::choose(int dimension, int value) {
  const std::vector<FormatNumber> all = dimensions();
  const auto index = static_cast<std::size_t>(dimension) - 1;
  if (index >= all.size() || value < all[index].minimum || value > all[index].maximum)
    return Refused;
  chosen_[dimension] = value;
  return Done;
}

void Database::reformat() {
  int dimension = 0;
  visitDimensions(layout_, [&](int& value, int, int) {
    if (const auto choice = chosen_.find(++dimension); choice != chosen_.end())
      value = choice->second;
  });
  chosen_.clear();
  clear();
}

int Database::formatPart(int part, const QStringList& texts) {
  if (!layout_.byCode || part < 1 || part > 4)
    return Missing;
  if (part == 4) {
    clear();
    return Done;
  }
  if (part > 1) {
    std::vector<int>& set = totals_[part == 2 ? 0 : 1];
    if (texts.size() != std::ssize(set))
      return Refused;
    std::transform(texts.begin(), texts.end(), set.begin(), [](const QString& text) { return text.toInt(); });
    return Done;
  }
  // The description, then the format's numbers as the register itself tells them.
  if (texts.size() != std::ssize(layout_.format) + 1)
    return Refused;
  description_ = texts.first();
  for (int number = 1; number < texts.size(); ++number)
    setFormat(number, texts[number].toInt());
  return Done;
}

QStringList Database::dump() const {
  const auto line = [this](int type, const QString& key, const QStringList& record) {
    return QStringLiteral("%1 %2 %3: %4")
        .arg(QLatin1StringView(layout_.name))
        .arg(type)
        .arg(key, record.first(static_cast<qsizetype>(layout_.fields.size())).join(u';'));
  };
  QStringList format;
  for (const FormatNumber& number : layout_.format)
    format += QString::number(number.value);
  QStringList lines{QStringLiteral("%1 format: %2").arg(QLatin1StringView(layout_.name), format.join(u' '))};
  for (std::size_t type = 0; type < numbered_.size(); ++type) {
    for (std::size_t number = 0; number < numbered_[type].size(); ++number)
      lines += line(static_cast<int>(type + 1), QString::number(number + 1), numbered_[type][number]);
  }
  for (const auto& [code, record] : coded_)
    lines += line(code.first, code.second, record);
  return lines;
}

std::size_t Database::place(int type) const {
  return layout_.typesInformed == 0 ? 0 : static_cast<std::size_t>(type) - 1;
}

bool Database::has(const Field& field) const {
  return field.presence == 0 || format(field.presence) >= field.from;
}

bool Database::accepts(const Field& field, const QString& text) const {
  const int limit = field.limit == 0 ? 0 : format(field.limit);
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

int Database::store(QStringList& record, QStringList texts) const {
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
    record[index] = text.trimmed().isEmpty() ? cleared(field(index)) : text;
  }
  return Done;
}

QStringList Database::blankRecord() const {
  QStringList record;
  for (const Field& field : layout_.fields)
    record += has(field) ? cleared(field) : QString();
  for (const Field& field : layout_.account)
    record += cleared(field);
  return record;
}

Parameters::Parameter* Parameters::find(const QString& kind, int identifier) {
  const auto all = kinds_.find(kind);
  if (all == kinds_.end())
    return nullptr;
  const auto parameter = all->find(identifier);
  return parameter == all->end() ? nullptr : &*parameter;
}

std::map<int, Parameters::Parameter> Parameters::all(const QString& kind) const {
  const QHash<int, Parameter> parameters = kinds_.value(kind);
  return {parameters.keyValueBegin(), parameters.keyValueEnd()};
}

int Parameters::write(const QString& kind, int identifier, const QString& value) {
  Parameter* const parameter = find(kind, identifier);
  if (parameter == nullptr)
    return Missing;
  if (parameter->locked || !fits(kind, *parameter, value))
    return Refused;
  if (value.isEmpty() && kind == QLatin1StringView("number"))
    return Done;
  // A date comes with its year, which recurs.
  parameter->value = kind == QLatin1StringView("date") ? value.left(4) : value;
  return Done;
}

QStringList Parameters::dump() const {
  QStringList lines;
  for (auto kind = kinds_.begin(); kind != kinds_.end(); ++kind) {
    for (auto parameter = kind->begin(); parameter != kind->end(); ++parameter)
      lines += QStringLiteral("%1 %2: %3").arg(kind.key()).arg(parameter.key(), 5).arg(parameter->value);
  }
  lines.sort();
  return lines;
}

Keys::Keys(std::vector<KeyGroup> groups, int departments) : groups_(std::move(groups)) {
  int last = 0;
  for (const KeyGroup& group : groups_)
    last = std::max(last, group.first + group.count - 1);
  for (std::size_t side = 0; side < 2; ++side) {
    layers_[State][side] = QString(last, u'2');
    layers_[Function][side] = QString(widths[Function] * last, u'0');
    layers_[Level][side] = QString(last, u'3');
  }
  std::array functions{factoryKeys(1, departments), factoryKeys(2, departments)};
  const auto take = [&functions](std::size_t side) {
    const QString function = functions[side].leftJustified(widths[Function], u'0', true);
    functions[side].remove(0, widths[Function]);
    return function;
  };
  for (const KeyGroup& group : groups_) {
    for (int key = group.first; key < group.first + group.count; ++key) {
      if (std::ranges::count(group.missing, key) != 0)
        continue;
      const QString normal = take(0);
      const bool fixed = isNumberKey(normal);
      for (const int layer : {1, 2}) {
        write(State, layer, key, 1, fixed ? "0" : "1");
        write(Function, layer, key, 1, layer == 1 || fixed ? normal : take(1));
        write(Level, layer, key, 1, fixed ? "3" : "2");
      }
    }
  }
}

void Keys::removeGroup(int number) {
  std::erase_if(groups_, [number](const KeyGroup& group) { return group.number == number; });
}

bool Keys::hasGroup(int number) const {
  return std::any_of(groups_.begin(), groups_.end(),
                     [number](const KeyGroup& group) { return group.number == number; });
}

int Keys::read(Aspect aspect, int layer, int first, int count, QString& data) const {
  if (!has(layer, first, count))
    return Missing;
  const int width = widths[aspect];
  data = layers_[aspect][static_cast<std::size_t>(layer - 1)].mid(width * (first - 1), width * count);
  return Done;
}

int Keys::write(Aspect aspect, int layer, int first, int count, const QString& data) {
  if (!has(layer, first, count))
    return Missing;
  const int width = widths[aspect];
  if (data.size() < width * count)
    return Refused;
  layers_[aspect][static_cast<std::size_t>(layer - 1)].replace(width * (first - 1), width * count,
                                                               data.left(width * count));
  return Done;
}

QStringList Keys::dump() const {
  QStringList lines;
  for (const QString& layer : layers_[Function])
    lines += "key functions: " + layer;
  for (const QString& layer : layers_[Level])
    lines += "key levels: " + layer;
  return lines;
}

bool Keys::has(int layer, int first, int count) const {
  const auto covers = [=](const KeyGroup& group) {
    return first >= group.first && count <= group.first + group.count - first;
  };
  return (layer == 1 || layer == 2) && count > 0 && std::any_of(groups_.begin(), groups_.end(), covers);
}

Memory::Memory(const QString& modelName) : profile(findProfile(modelName)), model(*common::findMachine(modelName)) {
  addresses.install(modelName, identity);
  createDatabases();
  for (const FactoryRecord& record : factoryRecords())
    fill(record);
  for (const FactoryParameter& range : factoryParameters(profile)) {
    if (range.traits != 0 && (model.traits & range.traits) == 0)
      continue;
    const QStringList values = QString::fromLatin1(range.value).split(u'|');
    for (int identifier = range.first; identifier <= range.last; ++identifier)
      parameters.set(QString::fromLatin1(range.kind), identifier,
                     {values[(identifier - range.first) % values.size()], range.minimum, range.maximum, range.locked});
  }
}

Database* Memory::database(int number) {
  const auto found = databases.find(number);
  return found == databases.end() ? nullptr : &found->second;
}

Database* Memory::databaseOfItem(int formatItem) {
  for (auto& [number, database] : databases) {
    if (formatItem > 0 && database.layout().formatItem == formatItem)
      return &database;
  }
  return nullptr;
}

void Memory::reformat() {
  for (auto& [number, database] : databases) {
    if (!database.layout().byCode)
      database.reformat();
  }
}

void Memory::restoreFormat() {
  std::erase_if(databases, [](const auto& entry) { return !entry.second.layout().byCode; });
  createDatabases();
}

QStringList Memory::dump() const {
  QStringList lines;
  for (const auto& [number, database] : databases)
    lines += database.dump();
  return lines + parameters.dump() + keys.dump();
}

void Memory::createDatabases() {
  for (Layout& layout : layouts(profile, model)) {
    if (!layout.records.empty() && layout.records.front() > 0)
      databases.try_emplace(layout.database, std::move(layout));
  }
}

void Memory::fill(const FactoryRecord& row) {
  Database* const database = this->database(row.database);
  if (database == nullptr)
    return;
  constexpr int shortNames = 8;
  const bool isBrief = row.brief != nullptr && database->format(database->layout().fields.front().limit) <= shortNames;
  const char* const full = model.has(common::International) ? row.english : row.italian;
  const QString name = QString::fromLatin1(isBrief ? row.brief : full);
  const auto texts = [&](int number) {
    return QString::fromLatin1(row.fields).replace(u'*', name).replace(u'#', QString::number(number)).split(u';');
  };
  if (database->layout().byCode) {
    database->insert(row.type, texts(0).first(), texts(0).mid(1));
    return;
  }
  const int types = static_cast<int>(database->layout().records.size());
  for (int type = 1; type <= types; ++type) {
    for (int number = 1; number <= database->records(type); ++number) {
      if ((row.type == 0 || row.type == type) && (row.number == 0 || row.number == number))
        fillRecord(*database, type, QString::number(number), texts(number));
    }
  }
}

}  // namespace simulator
