#include "simulator/pendrive.h"

#include <QDir>
#include <numeric>

#include "common/fields.h"
#include "platform/ansi.h"
#include "platform/files.h"
#include "platform/textfile.h"
#include "simulator/memory/memory.h"

namespace simulator {
namespace {

constexpr int paymentsDatabase = 33;
constexpr int ticketsDatabase = 41;

// A database and the name that its files on a pen drive contain. If `name` is "Group", DBGroupStruct.txt has the sizes
// of the database, and DBGroupDesc.csv has its records.
struct ExchangeFiles {
  int databaseNumber;
  const char* name;
  int formatNumberCount;
  int totalLengthCount;  // how many numbers of each set of totals the files have, at most
  int fieldCount;
  std::vector<const char*> infixes = {""};  // one file of records for each, with this text between name and "Desc"
};

// clang-format off
const std::vector<ExchangeFiles> exchangeFiles = {
    //   name                     format totals fields
    {32, "Department",            14,    28,    15},
    {31, "Plu",                   13,     8,    14},
    {33, "Payment",               12,    25,    12},
    {34, "Vat",                    6,     9,     3, {"Ticket", "Receipt", "Invoice"}},
    {35, "DiscountMarkUp",         6,     4,     5},
    {36, "Hourly",                 4,     2,     3},
    {37, "Group",                  4,     1,     3},
    {38, "Operator",               9,    54,     8},
    {39, "InternalClientAccount", 15,    26,    11},
    {40, "Promotions",             8,    10,    15},
    {41, "Tickets",                9,    28,     8},
    {43, "InternalPluLink",       13,     0,    13},
    {44, "Keyb",                  13,     0,    12},
};
// clang-format on

QString structureLine(const QStringList& texts) {
  QByteArray line;
  for (const QString& text : texts)
    line += common::encodeField(text);
  return platform::fromAnsi(line);
}

QStringList numbersAsTexts(const std::vector<int>& numbers) {
  QStringList texts;
  for (const int number : numbers)
    texts += QString::number(number);
  return texts;
}

QString recordLine(const QStringList& texts) {
  return texts.join(u';') + u';';
}

// Returns the record counts for the database's file on a pen drive. For tickets, the file has the number of companies
// and the number of denominations of each company instead.
std::vector<int> recordCountsForFile(Memory& memory, const Database& database) {
  if (database.layout().databaseNumber != ticketsDatabase)
    return database.reportedRecordCounts();
  constexpr int ticketPaymentType = 6;
  const int companyCount =
      std::gcd(memory.database(paymentsDatabase)->recordCount(ticketPaymentType), database.recordCount(1));
  return {companyCount, database.recordCount(1) / companyCount};
}

QStringList structureLines(Memory& memory, const Database& database, const ExchangeFiles& files) {
  QStringList format{database.formatName()};
  for (int number = 1; number <= files.formatNumberCount; ++number)
    format += QString::number(database.formatNumberAt(number));
  QStringList lines{structureLine(format)};
  for (std::size_t set = 0; files.totalLengthCount > 0 && set < database.layout().totalSetSizes.size(); ++set)
    lines += structureLine(numbersAsTexts(database.lengthsOfTotals(set)).mid(0, files.totalLengthCount));
  if (!database.layout().hasCodes)
    lines += structureLine(numbersAsTexts(recordCountsForFile(memory, database)));
  return lines;
}

// Returns a line for each record, sorted by type. With `includeState`, each line ends with the values that the register
// itself keeps up to date for the record, such as the balance of a customer account.
QStringList recordLines(Database& database, const ExchangeFiles& files, bool includeState = false) {
  const Layout& layout = database.layout();
  constexpr int codeTypeCount = 15;
  const int typeCount = layout.hasCodes ? codeTypeCount : static_cast<int>(layout.recordCounts.size());
  QStringList lines;
  for (int type = 1; type <= typeCount; ++type) {
    const QStringList codes = database.codes(type);
    for (int number = 1, count = database.recordCount(type); number <= count; ++number) {
      const QString key = layout.hasCodes ? codes[number - 1] : QString::number(number);
      const QStringList& record = *database.find(type, key);
      QStringList texts = layout.hasCodes ? QStringList{QString::number(type), key} : QStringList{};
      texts += record.first(files.fieldCount);
      if (includeState)
        texts += record.mid(std::ssize(layout.fields));
      lines += recordLine(texts);
    }
  }
  return lines;
}

void writeDatabases(Memory& memory, const QString& folder) {
  for (const ExchangeFiles& files : exchangeFiles) {
    Database* const database = memory.database(files.databaseNumber);
    if (database == nullptr)
      continue;
    const QString path = folder + "/DB" + files.name;
    platform::writeLines(path + "Struct.txt", structureLines(memory, *database, files));
    for (const char* infix : files.infixes)
      platform::writeLines(path + infix + "Desc.csv", recordLines(*database, files));
    if (!database->layout().stateFields.empty())
      platform::writeLines(path + "Reg.csv", recordLines(*database, files, true));
  }
}

// Returns the lines of FormatDB.csv, which lists the sizes that can be chosen for each database. A real register writes
// two lines for each database, and so does this function. The first line has the sizes with their limits; programs do
// not read the second line.
QStringList databaseSizeLines(Memory& memory) {
  constexpr int itemCount = 12;
  QStringList lines;
  for (int item = 1; item <= itemCount; ++item) {
    const Database* const database = memory.databaseByFormatItem(item);
    if (database == nullptr)
      continue;
    std::vector<int> numbers{item};
    int identifier = 0;
    for (const FormatNumber& number : database->choosableSizes())
      numbers.insert(numbers.end(), {++identifier, number.value, number.minimum, number.maximum});
    lines += {recordLine(numbersAsTexts(numbers)), recordLine(numbersAsTexts({item}))};
  }
  return lines;
}

using Parameter = Parameters::Parameter;
using FieldEncoder = QStringList (*)(const Parameter&);  // makes the fields of a line that follow the identifier

QStringList valueFields(const Parameter& parameter) {
  return {parameter.value};
}

QStringList numberFields(const Parameter& parameter) {
  return QStringList{"0", parameter.value} + numbersAsTexts({parameter.minimum, parameter.maximum});
}

QStringList textFields(const Parameter& parameter) {
  return {parameter.value, QString::number(parameter.maximum)};
}

// From this identifier on, the parameters belong to the screen and the restaurant, and have files of their own.
constexpr int firstScreenIdentifier = 10000;
constexpr struct Preset {
  const char* file;
  const char* kind;
  bool isForScreen;
  FieldEncoder encode;
} presets[] = {
    {"FlagsPresetFile.csv", "flag", false, valueFields},
    {"NumbersPresetFile.csv", "number", false, numberFields},
    {"RegistersPresetFile.csv", "register", false, valueFields},
    {"DescriptorsPresetFile.csv", "text", false, textFields},
    {"DatePresetFile.csv", "date", false, valueFields},
    {"UDMQNumbersPresetFile.csv", "number", true, numberFields},
    {"UDMQDescriptorsPresetFile.csv", "text", true, textFields},
};

constexpr int languageIdentifier = 10161;
constexpr int italianMaximum = 65535;  // the limit of the language on an Italian register

void writePresets(Memory& memory, const QString& folder) {
  for (const Preset& preset : presets) {
    QStringList lines;
    for (auto [identifier, parameter] : memory.parameters.all(preset.kind)) {
      if (identifier == languageIdentifier && !memory.model.has(common::International))
        parameter.maximum = italianMaximum;
      if ((identifier >= firstScreenIdentifier) == preset.isForScreen)
        lines += recordLine(QStringList{QString::number(identifier)} + preset.encode(parameter));
    }
    platform::writeLines(folder + '/' + preset.file, lines);
  }
}

}  // namespace

QString registerFolderOnDrive(const Memory& memory, const QString& drive) {
  return drive + '/' + memory.reportedName.toLower() + "/presetting_files";
}

void writePenDrive(Memory& memory, const QString& drive) {
  const QString folder = registerFolderOnDrive(memory, drive);
  QDir().mkpath(folder);
  writeDatabases(memory, folder);
  writePresets(memory, folder);
  platform::writeLines(folder + "/FormatDB.csv", databaseSizeLines(memory));
  for (const char* emptyFile :
       {"DBOperatorPaymentStruct.txt", "DBOperatorPaymentDesc.csv", "LogoFile.txt", "presetting"})
    platform::writeLines(folder + '/' + emptyFile, {});
}

void setPenDriveLanguage(const QString& folder, int languageNumber) {
  constexpr int italian = 1;
  const QString path = folder + "/UDMQNumbersPresetFile.csv";
  if (!platform::fileExists(path))
    return;
  const Parameter parameter{.value = QString::number(languageNumber),
                            .maximum = languageNumber == italian ? italianMaximum : 4};
  QStringList lines = platform::readLines(path);
  for (QString& line : lines)
    if (const QString identifier = QString::number(languageIdentifier); line.startsWith(identifier + ';'))
      line = recordLine(QStringList{identifier} + numberFields(parameter));
  platform::writeLines(path, lines);
}

}  // namespace simulator
