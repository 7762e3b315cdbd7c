#include "simulator/answers/families.h"

namespace simulator {
namespace {

Outcome reportChoosableSizes(const Database& database) {
  Outcome outcome;
  int identifier = 0;
  for (const FormatNumber& number : database.choosableSizes())
    outcome.data += numbersAsTexts({++identifier, number.value, number.minimum, number.maximum});
  return outcome;
}

// The identifier 99 ends the list.
Outcome chooseSizesForReformat(Database& database, const QStringList& idsAndValues) {
  for (qsizetype index = 0; index + 1 < idsAndValues.size() && idsAndValues[index] != QLatin1StringView("99");
       index += 2) {
    const int result = database.chooseForReformat(idsAndValues[index].toInt(), idsAndValues[index + 1].toInt());
    if (result != Done)
      return {result};
  }
  return {};
}

}  // namespace

Outcome executeFormatCommand(Memory& memory, const QStringList& fields) {
  if (!memory.model.has(common::Trait::FormatQuery))
    return {Missing};
  Database* const database = memory.databaseOfItem(fields.value(2).toInt());
  switch (fields.value(1).toInt()) {
    case 1:
      return database == nullptr ? Outcome{Missing} : reportChoosableSizes(*database);
    case 2:
      return database == nullptr ? Outcome{Missing} : chooseSizesForReformat(*database, fields.mid(3));
    case 3:
      memory.reformatAllButBarCodePlus();
      return {};
    case 4:
      memory.resetDatabasesButBarCodePlus();
      return {};
    default:
      return {Missing};
  }
}

}  // namespace simulator
