#include "simulator/pendrive.h"

#include <numeric>

#include "common/fields.h"
#include "platform/ansi.h"
#include "platform/files.h"
#include "platform/testing/testing.h"
#include "platform/textfile.h"
#include "simulator/register.h"
#include "simulator/tests/databases.h"

namespace {

class PenDrive : public ::testing::Test {
 protected:
  QStringList lines(const QString& name) const { return platform::readLines(folder + '/' + name); }
  // The numbers in a line of a database's structure file, from the first field to the last. Lines count from 1, fields
  // from 0.
  std::vector<int> numbersIn(const QString& database, int line, int first, int last) const {
    const QString text = lines("DB" + database + "Struct.txt").at(line - 1);
    const common::Fields fields = common::parseAnswer(platform::toAnsi(text));
    std::vector<int> numbers;
    for (int field = first; field <= last; ++field)
      numbers.push_back(fields.integer(field));
    return numbers;
  }

  const QTemporaryDir drive;
  simulator::Register machine{"VELMORA 4200"};
  const QString folder = machine.writePenDrive(drive.path());
};

// The folder is named for the model's board.
TEST_F(PenDrive, HoldsTheWholeSetInTheFolderOfItsModel) {
  EXPECT_EQ(folder, drive.path() + "/krv4100/presetting_files");
  EXPECT_EQ(platform::fileNamesIn(folder).size(), 41);
  EXPECT_EQ(simulator::Register("VELMORA 1800").writePenDrive(drive.path()),
            drive.path() + "/krv1800/presetting_files");
}

// A line of a database's structure file tells how many records there are, each type in a field of its own. Without
// types it is the first field, with the number 0.
TEST_F(PenDrive, TellsAsManyRecordsAsItsFilesHaveLines) {
  const struct {
    const char* database;
    int countLine, firstType, lastType;
  } counts[] = {{"Department", 4, 0, 0},      {"Group", 4, 0, 0},
                {"Hourly", 4, 0, 0},          {"Operator", 4, 0, 0},
                {"Payment", 4, 1, 10},        {"DiscountMarkUp", 4, 1, 4},
                {"Promotions", 4, 1, 5},      {"InternalClientAccount", 5, 0, 0},
                {"InternalPluLink", 2, 0, 0}, {"Keyb", 2, 0, 0}};
  for (const auto& [database, countLine, firstType, lastType] : counts) {
    const std::vector<int> reported = numbersIn(database, countLine, firstType, lastType);
    EXPECT_EQ(lines(QStringLiteral("DB%1Desc.csv").arg(database)).size(), std::reduce(reported.begin(), reported.end()))
        << database;
  }
}

// The records have a file for each kind of document, such as the invoice, and one structure file for all of them.
TEST_F(PenDrive, TellsAsManyVatRatesAsEachOfTheirFilesHasLines) {
  constexpr int countLine = 4, countField = 1;
  const int reported = numbersIn("Vat", countLine, countField, countField).front();
  for (const char* file : {"DBVatTicketDesc.csv", "DBVatReceiptDesc.csv", "DBVatInvoiceDesc.csv"})
    EXPECT_EQ(lines(file).size(), reported) << file;
}

TEST_F(PenDrive, TellsTicketsAsCompaniesWithSoManyEach) {
  constexpr int countLine = 4;
  constexpr int companies = 0, ticketsOfEach = 1;  // fields of that line
  const std::vector<int> reported = numbersIn("Tickets", countLine, companies, ticketsOfEach);
  EXPECT_EQ(lines("DBTicketsDesc.csv").size(), reported[companies] * reported[ticketsOfEach]);
}

TEST_F(PenDrive, WritesWhatTheRegisterHoldsNow) {
  machine.setRecord(simulator::databases::departments, 0, 2, {"CAFFÈ", "1,10"});
  machine.setParameter("flag", 56, "1");
  machine.writePenDrive(drive.path());
  EXPECT_TRUE(lines("DBDepartmentDesc.csv").at(1).startsWith("CAFFÈ;1,10;"));
  EXPECT_TRUE(lines("FlagsPresetFile.csv").contains("56;1;"));
}

TEST_F(PenDrive, HasAllFieldsOfARecordInALine) {
  const auto fieldsOfTheFirst = [this](const char* file) { return lines(file).first().count(u';'); };
  EXPECT_EQ(fieldsOfTheFirst("DBDepartmentDesc.csv"), 15);
  EXPECT_EQ(fieldsOfTheFirst("DBPluDesc.csv"), 16);
  EXPECT_EQ(fieldsOfTheFirst("DBKeybDesc.csv"), 12) << "a key's font and its size are one field";
  EXPECT_TRUE(lines("DBPluDesc.csv").first().startsWith("1;8000000000019;SPAGHETTI 500 G;1,15;"))
      << "in front of a PLU stand the kind of its code and the code";
}

TEST_F(PenDrive, HasTheBalanceBehindACustomersAccount) {
  const QString account = lines("DBInternalClientAccountDesc.csv").first();
  EXPECT_TRUE(lines("DBInternalClientAccountReg.csv").first().startsWith(account + "12,50;020124;"));
}

TEST_F(PenDrive, TellsTheSizesThatCanBeChosen) {
  // Of the departments: the first of their sizes is 250, and may be 1 to 250.
  EXPECT_TRUE(lines("FormatDB.csv").first().startsWith("1;1;250;1;250;"));
}

TEST_F(PenDrive, CanBeGivenTheLanguageOfAnotherCountry) {
  // The register's language is number 10161. Its greatest value tells an Italian register from others.
  const char* const italian = "10161;0;1;0;65535;";
  const char* const german = "10161;0;3;0;4;";
  const QStringList before = lines("UDMQNumbersPresetFile.csv");
  EXPECT_TRUE(before.contains(italian));
  simulator::setPenDriveLanguage(machine.registerFolderOnDrive(drive.path()), 3);
  EXPECT_TRUE(lines("UDMQNumbersPresetFile.csv").contains(german));
  EXPECT_EQ(lines("UDMQNumbersPresetFile.csv").size(), before.size());
}

}  // namespace
