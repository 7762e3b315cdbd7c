#include "simulator/answers/families.h"

namespace simulator {
namespace {

// The last two digits of a database's commands tell the operation.
enum Operation {
  Probe = 0,
  ReadFormat = 2,
  WriteFormat = 4,
  Insert = 12,
  Read = 13,
  Delete = 16,
  Store = 19,
  Update = 20,
  Clear = 21
};

Response readFormatPart(const Database& database, int partNumber) {
  const int totalsGroupCount = static_cast<int>(database.layout().totalSetSizes.size());
  constexpr int firstTotalSetPart = 3;
  if (partNumber == 1)
    return {Done, {database.formatName()}};
  if (partNumber == 2) {
    std::vector<int> numbers{0};
    for (const FormatNumber& number : database.layout().format)
      numbers.push_back(number.value);
    return {Done, numbersAsTexts(numbers)};
  }
  if (partNumber >= firstTotalSetPart && partNumber < firstTotalSetPart + totalsGroupCount)
    return {Done, numbersAsTexts(database.lengthsOfTotals(static_cast<std::size_t>(partNumber - firstTotalSetPart)))};
  if (partNumber == firstTotalSetPart + totalsGroupCount)
    return {Done, numbersAsTexts(database.reportedRecordCounts())};
  if (partNumber == 7 && database.layout().hasCodes)
    return {Done, numbersAsTexts({database.capacityInBytes(), database.capacityInBytes() - database.usedBytes()})};
  return {Missing};
}

// Clears the whole database, whichever part the command names. Programs usually clear one part after the other, so the
// result is the same in the end.
Response clearDatabase(Database& database, int partNumber) {
  if (partNumber < 1 || partNumber > 5)
    return {Refused};
  database.clear();
  return {};
}

// Reads the fields of a record or, with part 4, the values that the register itself keeps up to date for the record,
// such as the balance of a customer account.
Response readRecord(Database& database, int type, const QString& key, int part) {
  const QStringList* const record = database.find(type, key);
  if (record == nullptr)
    return {database.layout().hasCodes ? CodeMissing : Refused};
  const auto fieldCount = static_cast<qsizetype>(database.layout().fields.size());
  constexpr int statePart = 4;
  return {Done, part == statePart ? record->mid(fieldCount) : record->first(fieldCount)};
}

Response readNextRecord(Database& database) {
  int type = 0;
  QString code;
  if (!database.nextKey(type, code))
    return {CodeMissing};
  Response response = readRecord(database, type, code, 1);
  response.data = QStringList{"0", QString::number(type), code, "1", "1"} + response.data;
  return response;
}

// `call` has the name of the call, the database, the operation, the type, the record's number, two numbers that the
// simulator ignores, and the record's texts. If the records of the database have codes, the code is the first text, and
// the record's number is ignored.
Response executeRequest(Database& database, const QStringList& call) {
  const int operation = call.value(2).toInt() % 100;
  const int type = call.value(3).toInt();
  const bool hasCodes = database.layout().hasCodes;
  const QStringList texts = call.mid(hasCodes ? 8 : 7);
  const QString key = hasCodes ? call.value(7) : call.value(4);
  if (operation == Read) {
    Response response = readRecord(database, type, key, 1);
    response.data = response.data.mid(0, database.layout().transferFieldCount);
    return response;
  }
  return operation == Update   ? Response{database.update(type, key, texts)}
         : operation == Delete ? Response{database.remove(type, key)}
                               : Response{Missing};
}

}  // namespace

Response executeDatabaseCommand(Database& database, int operation, const QStringList& fields) {
  const int type = fields.value(1).toInt();
  const QString key = fields.value(2);
  switch (operation) {
    case Probe:
      return {};
    case ReadFormat:
      return readFormatPart(database, fields.value(0).toInt());
    case WriteFormat:
      return {database.setFormatPart(type, fields.mid(2))};
    case Clear:
      return clearDatabase(database, type);
    case Read:
      return fields.isEmpty() ? readNextRecord(database) : readRecord(database, type, key, fields.value(3).toInt());
    case Update:
      return {database.update(type, key, fields.mid(3))};
    case Delete:
      return {database.remove(type, key)};
    case Store:
      if (database.find(type, key) != nullptr)
        return {database.update(type, key, fields.mid(3))};
      [[fallthrough]];
    case Insert:
      return {database.insert(type, key, fields.mid(3))};
    default:
      return {Missing};
  }
}

Response executeDatabaseCall(Memory& memory, const QStringList& call) {
  Database* const database = memory.database(call.value(1).toInt());
  if (database == nullptr || database->layout().transferFieldCount == 0)
    return {Missing};
  const QString& method = call.first();
  if (method == QLatin1StringView("Request"))
    return executeRequest(*database, call);
  if (method == QLatin1StringView("Info"))
    return {Done, numbersAsTexts(database->informationRecord())};
  if (method == QLatin1StringView("Description"))
    return {Done, {database->formatName()}};
  return method == QLatin1StringView("Clear") ? clearDatabase(*database, call.value(2).toInt()) : Response{Missing};
}

}  // namespace simulator
