#include "simulator/answers/families.h"

namespace simulator {
namespace {

Response reportChoosableSizes(const Database& database) {
  Response response;
  int identifier = 0;
  for (const FormatNumber& number : database.choosableSizes())
    response.data += numbersAsTexts({++identifier, number.value, number.minimum, number.maximum});
  return response;
}

// Stores the sizes that a program has chosen for a database. The list has the identifier and the value of each size;
// the identifier 99 ends the list.
Response chooseSizes(Database& database, const QStringList& idsAndValues) {
  for (qsizetype index = 0; index + 1 < idsAndValues.size() && idsAndValues[index] != QLatin1StringView("99");
       index += 2) {
    const int result = database.chooseSize(idsAndValues[index].toInt(), idsAndValues[index + 1].toInt());
    if (result != Done)
      return {result};
  }
  return {};
}

}  // namespace

Response executeFormatCommand(Memory& memory, const QStringList& fields) {
  if (!memory.model.has(common::Trait::FormatQuery))
    return {Missing};
  Database* const database = memory.databaseByFormatItem(fields.value(2).toInt());
  switch (fields.value(1).toInt()) {
    case 1:
      return database == nullptr ? Response{Missing} : reportChoosableSizes(*database);
    case 2:
      return database == nullptr ? Response{Missing} : chooseSizes(*database, fields.mid(3));
    case 3:
      memory.reformatDatabases();
      return {};
    case 4:
      memory.resetDatabases();
      return {};
    default:
      return {Missing};
  }
}

}  // namespace simulator
