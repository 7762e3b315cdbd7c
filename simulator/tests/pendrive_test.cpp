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
  int numberIn(const QString& database, int line, int field) const {
    return numbersIn(database, line, field, field).front();
  }

  const QTemporaryDir drive;
  simulator::Register machine{"VELMORA 4200"};
  const QString folder = machine.writePenDrive(drive.path());
};

// Each database has a file for its structure and one for its records. The VAT rates have three files of records, the
// customer accounts also one with the balances.
TEST_F(PenDrive, HoldsTheWholeSetOfFiles) {
  QStringList expected{"DBVatStruct.txt",
                       "DBVatTicketDesc.csv",
                       "DBVatReceiptDesc.csv",
                       "DBVatInvoiceDesc.csv",
                       "DBInternalClientAccountReg.csv",
                       "FormatDB.csv"};
  for (const QString database : {"Department", "Plu", "Payment", "DiscountMarkUp", "Hourly", "Group", "Operator",
                                 "InternalClientAccount", "Promotions", "Tickets", "InternalPluLink", "Keyb"})
    expected << "DB" + database + "Struct.txt"
             << "DB" + database + "Desc.csv";
  for (const QString settings :
       {"Flags", "Numbers", "Registers", "Descriptors", "Date", "UDMQNumbers", "UDMQDescriptors"})
    expected << settings + "PresetFile.csv";
  // No program reads these four, but a register writes them too.
  expected << "DBOperatorPaymentStruct.txt"
           << "DBOperatorPaymentDesc.csv"
           << "LogoFile.txt"
           << "presetting";

  QStringList found = platform::fileNamesIn(folder);
  for (const QString& name : expected)
    EXPECT_TRUE(found.removeOne(name)) << "missing: " << name.toStdString();
  EXPECT_EQ(found, QStringList()) << "there are no other files";
}

// Programs and users know a model by its name, such as VELMORA 4200. Its folder has the name of its board.
TEST_F(PenDrive, HasAFolderForTheBoardOfTheModel) {
  for (const auto& [model, board] : {std::pair("VELMORA 4200", "krv4100"), std::pair("VELMORA 1800", "krv1800")})
    EXPECT_EQ(simulator::Register(model).writePenDrive(drive.path()), drive.path() + '/' + board + "/presetting_files");
}

// A line of a database's structure file tells how many records there are, each type in a field of its own. Without
// types it is the first field, with the number 0. The line stands behind one for the format and one for each set of
// totals: most databases have two sets, customer accounts three, the links and keys of the touch screen none.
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

// The records have a file for each kind of document, such as the invoice, and one structure file for all of them. The
// fourth line of the structure file tells how many rates there are.
TEST_F(PenDrive, TellsAsManyVatRatesAsEachOfTheirFilesHasLines) {
  constexpr int countLine = 4, countField = 1;
  const int reported = numberIn("Vat", countLine, countField);
  for (const char* file : {"DBVatTicketDesc.csv", "DBVatReceiptDesc.csv", "DBVatInvoiceDesc.csv"})
    EXPECT_EQ(lines(file).size(), reported) << file;
}

// The fourth line of the structure file has two numbers: how many companies issue tickets, and how many each of them
// has.
TEST_F(PenDrive, TellsTicketsAsCompaniesWithSoManyEach) {
  constexpr int countLine = 4;
  constexpr int companies = 0, ticketsOfEach = 1;  // fields of that line
  const std::vector<int> reported = numbersIn("Tickets", countLine, companies, ticketsOfEach);
  EXPECT_EQ(lines("DBTicketsDesc.csv").size(), reported[companies] * reported[ticketsOfEach]);
}

// The drive was written before. Then the second department and flag 56 are changed on the register, and the drive is
// written again.
TEST_F(PenDrive, WritesWhatTheRegisterHoldsNow) {
  constexpr int noType = 0, secondDepartment = 2;
  machine.setRecord(simulator::databases::departments, noType, secondDepartment, {"CAFFÈ", "1,10"});
  machine.setParameter("flag", 56, "1");
  machine.writePenDrive(drive.path());
  EXPECT_TRUE(lines("DBDepartmentDesc.csv").at(secondDepartment - 1).startsWith("CAFFÈ;1,10;"));
  EXPECT_TRUE(lines("FlagsPresetFile.csv").contains("56;1;"));
}

// Touch registers write 15 fields of a department, 14 of a PLU and 12 of a key. A semicolon ends each field.
TEST_F(PenDrive, HasAllFieldsOfARecordInALine) {
  const auto fieldsOfTheFirst = [this](const char* file) { return lines(file).first().count(u';'); };
  constexpr int kindAndCode = 2;  // stand in front of a PLU's fields
  EXPECT_EQ(fieldsOfTheFirst("DBDepartmentDesc.csv"), 15);
  EXPECT_EQ(fieldsOfTheFirst("DBPluDesc.csv"), kindAndCode + 14);
  EXPECT_EQ(fieldsOfTheFirst("DBKeybDesc.csv"), 12) << "a key's font and its size are one field";
}

// The first PLU of a new register is "SPAGHETTI 500 G", which costs 1,15.
TEST_F(PenDrive, HasTheKindOfItsCodeAndTheCodeInFrontOfAPlu) {
  const QString ean13 = "1;", code = "8000000000019;";
  EXPECT_TRUE(lines("DBPluDesc.csv").first().startsWith(ean13 + code + "SPAGHETTI 500 G;1,15;"));
}

// The first customer of a new register has a credit of 12,50 and an account since 2 January 2024. The file Desc.csv has
// the accounts alone, Reg.csv the same with their balances.
TEST_F(PenDrive, HasTheBalanceBehindACustomersAccount) {
  const QString account = lines("DBInternalClientAccountDesc.csv").first();
  const QString credit = "12,50;", openedOn = "020124;";
  EXPECT_TRUE(lines("DBInternalClientAccountReg.csv").first().startsWith(account + credit + openedOn));
}

// The line of a database begins with its number, which is 1 for the departments. Then comes the first of their sizes:
// its number, the size itself, and its limits. There are 250 departments, and there may be 1 to 250.
TEST_F(PenDrive, TellsTheSizesThatCanBeChosen) {
  EXPECT_TRUE(lines("FormatDB.csv").first().startsWith("1;1;250;1;250;"));
}

// A register's language is its number 10161. The line has that identifier, a 0, the language, and the least and
// greatest value. The greatest value is 65535 on Italian registers and 4 on others.
TEST_F(PenDrive, CanBeGivenTheLanguageOfAnotherCountry) {
  constexpr int germanLanguage = 3;
  const char* const italian = "10161;0;1;0;65535;";
  const char* const german = "10161;0;3;0;4;";
  const QStringList before = lines("UDMQNumbersPresetFile.csv");
  EXPECT_TRUE(before.contains(italian));
  simulator::setPenDriveLanguage(machine.registerFolderOnDrive(drive.path()), germanLanguage);
  EXPECT_TRUE(lines("UDMQNumbersPresetFile.csv").contains(german));
  EXPECT_EQ(lines("UDMQNumbersPresetFile.csv").size(), before.size()) << "no line comes or goes";
}

}  // namespace
