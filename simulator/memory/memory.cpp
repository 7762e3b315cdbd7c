#include "simulator/memory/memory.h"

#include "platform/errors.h"
#include "simulator/factory/settings.h"

namespace simulator {
namespace {

void fillRecord(Database& database, int type, const QString& number, const QStringList& texts) {
  const auto fieldCount = static_cast<qsizetype>(database.layout().fields.size());
  if (database.update(type, number, texts.mid(0, fieldCount)) != Done)
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  QStringList& record = *database.find(type, number);
  for (qsizetype index = fieldCount; index < texts.size(); ++index)
    record[index] = texts[index];
}

}  // namespace

Memory::Memory(const QString& modelName) : profile(findProfile(modelName)), model(*common::findModel(modelName)) {
  addressSpace.fillWithFactoryValues(modelName, firmwareVersion);
  createDatabases();
  for (const FactoryRecord& record : factoryRecords())
    fillMatchingRecords(record);
  for (const FactoryParameter& parameter : factoryParameters(profile)) {
    if (parameter.traits != 0 && (model.traits & parameter.traits) == 0)
      continue;
    const QStringList values = QString::fromLatin1(parameter.value).split(u'|');
    for (int identifier = parameter.firstIdentifier; identifier <= parameter.lastIdentifier; ++identifier)
      parameters.set(QString::fromLatin1(parameter.kind), identifier,
                     {values[(identifier - parameter.firstIdentifier) % values.size()], parameter.minimum,
                      parameter.maximum, parameter.isReadOnly});
  }
}

Database* Memory::database(int number) {
  const auto it = databases.find(number);
  return it == databases.end() ? nullptr : &it->second;
}

Database* Memory::databaseByFormatItem(int formatItem) {
  for (auto& [number, database] : databases) {
    if (formatItem > 0 && database.layout().formatItem == formatItem)
      return &database;
  }
  return nullptr;
}

void Memory::reformatDatabases() {
  for (auto& [number, database] : databases) {
    if (!database.layout().hasCodes)
      database.reformat();
  }
}

void Memory::resetDatabases() {
  std::erase_if(databases, [](const auto& entry) { return !entry.second.layout().hasCodes; });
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
      databases.try_emplace(layout.databaseNumber, std::move(layout));
  }
}

void Memory::fillMatchingRecords(const FactoryRecord& row) {
  Database* const database = this->database(row.databaseNumber);
  if (database == nullptr)
    return;
  constexpr int shortNameLength = 8;
  const bool usesShortName =
      row.shortName != nullptr &&
      database->formatNumberAt(database->layout().fields.front().lengthPosition) <= shortNameLength;
  const char* const fullName = model.has(common::International) ? row.english : row.italian;
  const QString name = QString::fromLatin1(usesShortName ? row.shortName : fullName);
  const auto textsFor = [&](int number) {
    return QString::fromLatin1(row.fields).replace(u'*', name).replace(u'#', QString::number(number)).split(u';');
  };
  if (database->layout().hasCodes) {
    database->insert(row.type, textsFor(0).first(), textsFor(0).mid(1));
    return;
  }
  const int typeCount = static_cast<int>(database->layout().recordCounts.size());
  for (int type = 1; type <= typeCount; ++type) {
    for (int number = 1; number <= database->recordCount(type); ++number) {
      if ((row.type == 0 || row.type == type) && (row.number == 0 || row.number == number))
        fillRecord(*database, type, QString::number(number), textsFor(number));
    }
  }
}

}  // namespace simulator
