#include "simulator/answers/families.h"

namespace simulator {
namespace {

// The last two digits of a database's commands tell the operation.
enum Operation {
  Probe = 0,
  Information = 2,
  FormatPart = 4,
  Insert = 12,
  Read = 13,
  Delete = 16,
  Store = 19,
  Write = 20,
  Clear = 21
};

Outcome readFormatPart(const Database& database, int partNumber) {
  const int sets = static_cast<int>(database.layout().totalSets.size());
  constexpr int firstSet = 3;
  if (partNumber == 1)
    return {Done, {database.formatName()}};
  if (partNumber == 2) {
    std::vector<int> numbers{0};
    for (const FormatNumber& number : database.layout().format)
      numbers.push_back(number.value);
    return {Done, numbersAsTexts(numbers)};
  }
  if (partNumber >= firstSet && partNumber < firstSet + sets)
    return {Done, numbersAsTexts(database.lengthsOfTotals(static_cast<std::size_t>(partNumber - firstSet)))};
  if (partNumber == firstSet + sets)
    return {Done, numbersAsTexts(database.typeCountAndRecordCounts())};
  if (partNumber == 7 && database.layout().byCode)
    return {Done, numbersAsTexts(
                      {database.capacityInBytes(), database.capacityInBytes() - database.bytesOfRecordsWithCode()})};
  return {Missing};
}

// Clears the whole database, whichever part the command names. Programs usually clear one part after the other, so the
// result is the same in the end.
Outcome clearWholeDatabase(Database& database, int partNumber) {
  if (partNumber < 1 || partNumber > 5)
    return {Refused};
  database.clear();
  return {};
}

// Reads the fields of a record or, with part 4, the values that the register itself keeps up to date for the record,
// such as the balance of a customer account.
Outcome read(Database& database, int type, const QString& key, int part) {
  const QStringList* const record = database.find(type, key);
  if (record == nullptr)
    return {database.layout().byCode ? CodeMissing : Refused};
  const auto fields = static_cast<qsizetype>(database.layout().fields.size());
  constexpr int state = 4;
  return {Done, part == state ? record->mid(fields) : record->first(fields)};
}

Outcome readNext(Database& database) {
  int type = 0;
  QString code;
  if (!database.keyAfterLastFound(type, code))
    return {CodeMissing};
  Outcome outcome = read(database, type, code, 1);
  outcome.data = QStringList{"0", QString::number(type), code, "1", "1"} + outcome.data;
  return outcome;
}

// `call` has the function's name, the database, the operation, the type, the record's number, two numbers that are not
// needed here, and the texts. If the database finds its records by a code, the code is the first text, and the record's
// number is ignored.
Outcome executeRequest(Database& database, const QStringList& call) {
  const int operation = call.value(2).toInt() % 100;
  const int type = call.value(3).toInt();
  const bool byCode = database.layout().byCode;
  const QStringList texts = call.mid(byCode ? 8 : 7);
  const QString key = byCode ? call.value(7) : call.value(4);
  if (operation == Read) {
    Outcome outcome = read(database, type, key, 1);
    outcome.data = outcome.data.mid(0, database.layout().transferred);
    return outcome;
  }
  return operation == Write    ? Outcome{database.update(type, key, texts)}
         : operation == Delete ? Outcome{database.remove(type, key)}
                               : Outcome{Missing};
}

}  // namespace

Outcome executeDatabaseCommand(Database& database, int operation, const QStringList& fields) {
  const int type = fields.value(1).toInt();
  const QString key = fields.value(2);
  switch (operation) {
    case Probe:
      return {};
    case Information:
      return readFormatPart(database, fields.value(0).toInt());
    case FormatPart:
      return {database.setFormatPart(type, fields.mid(2))};
    case Clear:
      return clearWholeDatabase(database, type);
    case Read:
      return fields.isEmpty() ? readNext(database) : read(database, type, key, fields.value(3).toInt());
    case Write:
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

Outcome callDatabaseControl(Memory& memory, const QStringList& call) {
  Database* const database = memory.database(call.value(1).toInt());
  if (database == nullptr || database->layout().transferred == 0)
    return {Missing};
  const QString& member = call.first();
  if (member == QLatin1StringView("Request"))
    return executeRequest(*database, call);
  if (member == QLatin1StringView("Info"))
    return {Done, numbersAsTexts(database->informationRecord())};
  if (member == QLatin1StringView("Description"))
    return {Done, {database->formatName()}};
  return member == QLatin1StringView("Clear") ? clearWholeDatabase(*database, call.value(2).toInt()) : Outcome{Missing};
}

}  // namespace simulator
