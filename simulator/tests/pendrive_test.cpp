#include "simulator/pendrive.h"

#include "common/fields.h"
#include "platform/ansi.h"
#include "platform/files.h"
#include "platform/testing/testing.h"
#include "platform/textfile.h"
#include "simulator/register.h"

namespace {

class PenDrive : public ::testing::Test {
 protected:
  QStringList lines(const QString& name) const { return platform::readLines(folder + '/' + name); }
  common::Fields structure(const QString& name, int line) const {
    return common::parseAnswer(platform::toAnsi(lines("DB" + name + "Struct.txt").at(line - 1)));
  }

  const QTemporaryDir drive;
  simulator::Register machine{"VELMORA 4200"};
  const QString folder = machine.writePenDrive(drive.path());
};

TEST_F(PenDrive, HoldsTheWholeSetInTheFolderOfItsModel) {
  EXPECT_EQ(folder, drive.path() + "/krv4100/presetting_files");
  EXPECT_EQ(platform::filesIn(folder).size(), 41);
  EXPECT_EQ(simulator::Register("VELMORA 1800").writePenDrive(drive.path()),
            drive.path() + "/krv1800/presetting_files");
}

TEST_F(PenDrive, TellsAsManyRecordsAsItsFilesHaveLines) {
  const struct {
    const char* name;
    int line, firstField, lastField;
  } counts[] = {{"Department", 4, 0, 0},      {"Group", 4, 0, 0},
                {"Hourly", 4, 0, 0},          {"Operator", 4, 0, 0},
                {"Payment", 4, 1, 10},        {"DiscountMarkUp", 4, 1, 4},
                {"Promotions", 4, 1, 5},      {"InternalClientAccount", 5, 0, 0},
                {"InternalPluLink", 2, 0, 0}, {"Keyb", 2, 0, 0}};
  for (const auto& [name, line, firstField, lastField] : counts) {
    int told = 0;
    for (int field = firstField; field <= lastField; ++field)
      told += structure(name, line).integer(field);
    EXPECT_EQ(lines(QStringLiteral("DB%1Desc.csv").arg(name)).size(), told) << name;
  }
  EXPECT_EQ(lines("DBVatInvoiceDesc.csv").size(), structure("Vat", 4).integer(1));
  EXPECT_EQ(lines("DBTicketsDesc.csv").size(), structure("Tickets", 4).integer(0) * structure("Tickets", 4).integer(1));
}

TEST_F(PenDrive, WritesWhatTheRegisterHoldsNow) {
  machine.setRecord(32, 0, 2, {"CAFFÈ", "1,10"});
  machine.setParameter("flag", 56, "1");
  machine.writePenDrive(drive.path());

  EXPECT_TRUE(lines("DBDepartmentDesc.csv").at(1).startsWith("CAFFÈ;1,10;"));
  EXPECT_EQ(lines("DBDepartmentDesc.csv").at(1).count(u';'), 15);
  EXPECT_TRUE(lines("DBPluDesc.csv").first().startsWith("1;8000000000019;SPAGHETTI 500 G;1,15;"));
  EXPECT_EQ(lines("DBPluDesc.csv").first().count(u';'), 16);
  EXPECT_EQ(lines("DBKeybDesc.csv").first().count(u';'), 12) << "the font stands with the size";
  EXPECT_TRUE(lines("DBInternalClientAccountReg.csv")
                  .first()
                  .startsWith(lines("DBInternalClientAccountDesc.csv").first() + "12,50;020124;"));
  EXPECT_TRUE(lines("FlagsPresetFile.csv").contains("56;1;"));
  EXPECT_TRUE(lines("UDMQNumbersPresetFile.csv").contains("10161;0;1;0;65535;"));
  EXPECT_TRUE(lines("FormatDB.csv").first().startsWith("1;1;250;1;250;"));

  const qsizetype numbers = lines("UDMQNumbersPresetFile.csv").size();
  simulator::setPenDriveLanguage(machine.penDriveFolder(drive.path()), 3);
  EXPECT_TRUE(lines("UDMQNumbersPresetFile.csv").contains("10161;0;3;0;4;"));
  EXPECT_EQ(lines("UDMQNumbersPresetFile.csv").size(), numbers);
}

}  // namespace
