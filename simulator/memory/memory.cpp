#include "simulator/memory/memory.h"

#include "platform/errors.h"
#include "simulator/factory/settings.h"

namespace simulator {
namespace {

void fillRecord(Database& database, int type, const QString& number, const QStringList& texts) {
  const auto fields = static_cast<qsizetype>(database.layout().fields.size());
  if (database.update(type, number, texts.mid(0, fields)) != Done)
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  QStringList& record = *database.find(type, number);
  for (qsizetype index = fields; index < texts.size(); ++index)
    record[index] = texts[index];
}

}  // namespace

Memory::Memory(const QString& modelName) : profile(findProfile(modelName)), model(*common::findModel(modelName)) {
  addresses.fillWithFactoryValues(modelName, firmwareVersion);
  createDatabases();
  for (const FactoryRecord& record : factoryRecords())
    fillMatchingRecords(record);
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

void Memory::reformatAllButBarCodePlus() {
  for (auto& [number, database] : databases) {
    if (!database.layout().byCode)
      database.reformat();
  }
}

void Memory::resetDatabasesButBarCodePlus() {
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
  for (Layout& layout : databaseLayouts(profile, model)) {
    if (!layout.recordCounts.empty() && layout.recordCounts.front() > 0)
      databases.try_emplace(layout.database, std::move(layout));
  }
}

void Memory::fillMatchingRecords(const FactoryRecord& row) {
  Database* const database = this->database(row.database);
  if (database == nullptr)
    return;
  constexpr int shortNames = 8;
  const bool isBrief =
      row.brief != nullptr && database->formatValue(database->layout().fields.front().limit) <= shortNames;
  const char* const full = model.has(common::International) ? row.english : row.italian;
  const QString name = QString::fromLatin1(isBrief ? row.brief : full);
  const auto texts = [&](int number) {
    return QString::fromLatin1(row.fields).replace(u'*', name).replace(u'#', QString::number(number)).split(u';');
  };
  if (database->layout().byCode) {
    database->insert(row.type, texts(0).first(), texts(0).mid(1));
    return;
  }
  const int types = static_cast<int>(database->layout().recordCounts.size());
  for (int type = 1; type <= types; ++type) {
    for (int number = 1; number <= database->recordCount(type); ++number) {
      if ((row.type == 0 || row.type == type) && (row.number == 0 || row.number == number))
        fillRecord(*database, type, QString::number(number), texts(number));
    }
  }
}

}  // namespace simulator
