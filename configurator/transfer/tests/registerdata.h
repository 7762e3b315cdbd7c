#pragma once

#include "configurator/databases/engine/format.h"
#include "simulator/memory/memory.h"
#include "simulator/register.h"

// What a simulated register holds, by the program's own names. Only payments, discounts and promotions have types.
namespace configurator::testing {

// How commands begin, as a fault names them.
namespace command {
inline constexpr auto aboutFormats = "$1092";
inline constexpr auto readFormatItem = "$1092!0!1";
inline constexpr auto sendFormatItem = "$1092!0!2";
inline constexpr auto formatDatabases = "$1092!0!3";  // empties them
inline constexpr auto restoreFormats = "$1092!0!4";
inline constexpr auto clearAndFormatBarCodePlu = "$3104";  // in four parts
inline constexpr auto clearBarCodePlu = "$3104!0!4";       // the last of them
inline constexpr auto loadBarCodePlu = "$3119";
inline constexpr auto readNextBarCodePlu = "$3113";
inline constexpr auto clearDatabase = "#NDB%Clear";
inline constexpr auto clearOperators = "$3821";
inline constexpr auto findDepartments = "$3200";  // asks whether the register has any
inline constexpr auto readDepartment = "$3213";
inline constexpr auto writeInternalPlu = "3020";  // also within a database transfer
inline constexpr auto readAccount = "$3913";
}  // namespace command

// Among the register's texts. Italian registers have the shop's tax number in the last header line.
inline constexpr int shopNameLine = 82, lastHeaderLine = 96;

inline simulator::Database& databaseOnRegister(simulator::Register& ecr, const Database& database) {
  return *ecr.memory().database(database.protocol.number);
}

inline int recordCount(const simulator::Register& ecr, const Database& database, int type = 0) {
  return ecr.recordCount(database.protocol.number, type);
}
inline void setRecordCount(simulator::Register& ecr, const Database& database, int count) {
  ecr.setRecordCount(database.protocol.number, 0, count);
}

inline QStringList recordOnRegister(const simulator::Register& ecr, const Database& database, int number,
                                    int type = 0) {
  return ecr.record(database.protocol.number, type, number);
}
// Fields that are left out stay.
inline void setRecordOnRegister(simulator::Register& ecr, const Database& database, int number,
                                const QStringList& fields, int type = 0) {
  ecr.setRecord(database.protocol.number, type, number, fields);
}

// The databases' lines in Register::dump().
inline QStringList recordsOnRegister(const simulator::Register& ecr, std::initializer_list<const Database*> wanted) {
  QStringList lines = ecr.dump();
  lines.removeIf([&](const QString& line) {
    return std::ranges::none_of(wanted, [&](const Database* each) {
      return line.startsWith(each->dataFile.abbreviation + QStringLiteral(" "));
    });
  });
  return lines;
}

// What a customer owes stands behind the fields that a configuration gives the account.
inline void setBalance(simulator::Register& ecr, int customer, const QString& amount) {
  simulator::Database& accounts = databaseOnRegister(ecr, customerAccounts);
  (*accounts.find(1, QString::number(customer)))[std::ssize(accounts.layout().fields)] = amount;
}

// The places of format numbers in the register's own order; the second is that of departments and articles.
inline constexpr int decimalsPlace = 1, priceListsPlace = 2;
inline int descriptionLengthPlace(const Database& database) {
  return database.formatTable.numbers[std::size_t(descriptionField(database).availability.positionInFormat - 1)]
      .position;
}
inline void setFormatNumber(simulator::Register& ecr, const Database& database, int place, int value) {
  ecr.setFormatNumberAt(database.protocol.number, place, value);
}
inline void setDescriptionLength(simulator::Register& ecr, const Database& database, int length) {
  setFormatNumber(ecr, database, descriptionLengthPlace(database), length);
}

}  // namespace configurator::testing
