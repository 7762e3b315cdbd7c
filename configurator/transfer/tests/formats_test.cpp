#include "configurator/transfer/formats.h"

#include "configurator/configurations/seal.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "platform/recordfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::RecordFile;

// The file has a header and a record for each item, which is a database's. A number in it has an identifier, its value,
// the lowest and the highest, of 2, 4, 2 and 4 characters.
constexpr qsizetype recordLength = 300;
constexpr qsizetype stampOffset = 54;
constexpr int items = 20, departmentsItem = 1;

const QByteArray readSeventhItem = command::readFormatItem + QByteArray("!7");
const QByteArray sendThirdItem = command::sendFormatItem + QByteArray("!3");

constexpr auto brokenOffAfterClearing = Text{1223};

constexpr int notReady = 5;  // the register's code for a command that it cannot carry out now

platform::Record itemOf(const RecordFile& file, int item) {
  return file.record(1 + item, recordLength);
}

bool hasRightChecksum(const RecordFile& file) {
  return isIntact(file, stampOffset);  // the checksum follows the file's time stamp
}

void setDepartmentCount(const QString& path, const QString& count) {
  RecordFile file = RecordFile::load(path);
  platform::Record record = itemOf(file, departmentsItem);
  record.setText(4, 4, count);
  file.setRecord(1 + departmentsItem, record);
  updateChecksum(file, stampOffset);
  file.save();
}

class FormatsTest : public ::testing::Test {
 protected:
  FormatsTest() { desk.openNewConfiguration("ROSSI"); }

  LinkedDesk desk{"VELMORA 4200"};
  ClearingTracker clearingWatch{desk.session};
  Report report;
};

// The file has a header, which names the register's model, and a record for each item of the register's formats.
TEST_F(FormatsTest, AreDownloadedIntoAWholeFileThatNamesTheModel) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const RecordFile file = RecordFile::load(desk.file(datafiles::formats));
  EXPECT_EQ(file.sizeInBytes(), (1 + items) * recordLength) << "not a header and all items";
  EXPECT_TRUE(hasRightChecksum(file));
  const QString modelInHeader = file.at(0, 20).paddedText(0, 20).trimmed();
  EXPECT_EQ(modelInHeader, "VELMORA 4200");
}

// The file has an item for each database, which begins with "11". Then come the numbers of the database, each with its
// identifier, its value, the lowest and the highest value. A new VELMORA 4200 has 250 departments with 4 prices. Both
// can be chosen from 1 on, and are at their highest.
TEST_F(FormatsTest, AreDownloadedWithTheLimitsOfEachNumber) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const QString departmentCount = "1 250 1 250 ", pricesOfDepartments = "2 4   1 4   ";
  EXPECT_EQ(itemOf(RecordFile::load(desk.file(datafiles::formats)), departmentsItem).paddedText(0, 26),
            "11" + departmentCount + pricesOfDepartments);
}

// The file has 20 items, more than the register has databases. An item with the numbers of a database begins with "11",
// any other with "01" and dashes in place of the numbers.
TEST_F(FormatsTest, HaveDashesInAnItemWithoutADatabase) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  constexpr int itemWithoutDatabase = 19;
  EXPECT_EQ(itemOf(RecordFile::load(desk.file(datafiles::formats)), itemWithoutDatabase).paddedText(0, 14),
            "01------------");
}

// The session has read from the register how short a description may be in each database. loadMinDescriptionLengths()
// must find the same in the configuration's file of formats.
TEST_F(FormatsTest, GiveTheLeastLengthsOfDescriptionsAsTheRegisterDoes) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const auto fromRegister = desk.session.limits.minDescriptionLengths;
  EXPECT_FALSE(fromRegister.empty());
  desk.session.limits.minDescriptionLengths.clear();
  loadMinDescriptionLengths(desk.session);
  EXPECT_EQ(desk.session.limits.minDescriptionLengths, fromRegister);
}

// The register's departments have descriptions of 12 characters. After the download, the file gets another number of
// departments, and clearAndFormatDatabases() sends the file. The register must then have that number of departments,
// and descriptions as long as before.
TEST_F(FormatsTest, ChangeOnTheRegisterWhatWasChangedInTheFile) {
  constexpr int shortDescription = 12;
  setDescriptionLength(desk.ecr, departments, shortDescription);
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  setDepartmentCount(desk.file(datafiles::formats), "20");
  EXPECT_EQ(clearAndFormatDatabases(desk.session, clearingWatch, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordCount(desk.ecr, departments), 20);
  EXPECT_EQ(desk.ecr.formatNumberAt(departments.protocol.number, descriptionLengthPlace(departments)),
            shortDescription);
}

// Only the number of departments is changed in the file. The register is sent all numbers of the departments all the
// same: number 1 is how many there are, number 2 how many prices they have. Number 99 with the value 0 tells the
// register that no more follow. In the command, "!" stands before one character and a quotation mark before two.
TEST_F(FormatsTest, SendAllNumbersOfADatabaseOfWhichOneWasChanged) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  setDepartmentCount(desk.file(datafiles::formats), "20");
  EXPECT_EQ(clearAndFormatDatabases(desk.session, clearingWatch, report), 0) << report.lines.join('\n').toStdString();
  const QByteArray ofDepartments = "!1", theirCountIs20 = "!1\"20", theirPricesAre4 = "!2!4", end = "\"99!0";
  const QByteArray sent = report.formatCommands.first();
  EXPECT_TRUE(sent.startsWith(command::sendFormatItem + ofDepartments + theirCountIs20 + theirPricesAre4))
      << sent.toStdString();
  EXPECT_TRUE(sent.endsWith(end)) << "the end is missing: " << sent.toStdString();
}

// The file has four characters for the number of accounts. A longer number is left out, and the register keeps its own.
TEST_F(FormatsTest, LeaveANumberAloneThatIsTooLongForTheirFile) {
  constexpr int accounts = 10'001;
  setRecordCount(desk.ecr, customerAccounts, accounts);
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  EXPECT_EQ(plannedFormat(desk.session, customerAccounts, emptyFormat(customerAccounts)).counts, std::vector{accounts});
  EXPECT_EQ(clearAndFormatDatabases(desk.session, clearingWatch, report), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordCount(desk.ecr, customerAccounts), accounts);
}

// The configuration is new, so it has no file of formats yet.
TEST_F(FormatsTest, AreNotSentWithoutTheirFile) {
  ASSERT_FALSE(platform::fileExists(desk.file(datafiles::formats)));
  constexpr int fileIsMissing = -1;
  EXPECT_EQ(clearAndFormatDatabases(desk.session, clearingWatch, report), fileIsMissing);
}

// The register reports the formats in items, one for each database. The second download fails at the seventh item, so
// the file of the first must stay.
TEST_F(FormatsTest, KeepTheirOldFileWhenAnItemCannotBeRead) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  const auto before = desk.files();
  constexpr int brokenOff = -1;
  const struct {
    const char* what;
    Fault::Kind fault;
    int result;
  } cases[] = {{"the register refuses to report the item", Fault::Kind::Refuse, FormatsRefused},
               {"the register's answer cannot be read", Fault::Kind::Garble, brokenOff}};
  for (const auto& [what, fault, result] : cases) {
    SCOPED_TRACE(what);
    desk.ecr.inject({.kind = fault, .command = readSeventhItem, .value = notReady, .times = always});
    EXPECT_EQ(downloadFormats(desk.session, report), result);
    desk.ecr.clearFaults();
    EXPECT_EQ(desk.files(), before);
  }
}

// The register refuses to report the seventh item of its formats, with code 5.
TEST_F(FormatsTest, NameAnItemThatTheRegisterRefusesToReport) {
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = readSeventhItem, .value = notReady});
  EXPECT_EQ(downloadFormats(desk.session, report), FormatsRefused);
  EXPECT_TRUE(report.lines.contains("    Errore : 5  (su record 7)")) << report.lines.join('\n').toStdString();
}

// The register is sent the new formats of its databases, then the command to format itself. If it fails at that twice,
// it may have begun, and must restore its old formats. The upload then ends with an empty register, which the
// configuration's history must tell. In the other cases the register has changed nothing.
TEST_F(FormatsTest, AreRestoredOnlyIfTheRegisterFailsToFormatItself) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  constexpr int anyError = 7;
  const struct {
    const char* what;
    QByteArray refused;
    int code;
    int result;
    bool restores;
  } cases[] = {
      {"the register refuses the format of a database", sendThirdItem, anyError, FormatsRefused, false},
      {"the register is not ready to format itself", command::formatDatabases, notReady, NotReadyForFormatting, false},
      {"the register fails to format itself", command::formatDatabases, anyError, anyError, true},
  };
  for (const auto& [what, refused, code, result, restores] : cases) {
    SCOPED_TRACE(what);
    desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = refused, .value = code, .times = 2});
    const qsizetype linesBefore = readHistoryLines(desk.session.configurationFolder).size();
    {
      ClearingTracker untilTheUploadEnds(desk.session);
      EXPECT_EQ(clearAndFormatDatabases(desk.session, untilTheUploadEnds, report), result);
    }
    EXPECT_EQ(desk.ecr.commands().back() == command::restoreFormats, restores);
    const QString history = readHistoryLines(desk.session.configurationFolder).mid(linesBefore).join(u'|');
    EXPECT_EQ(history.contains(desk.session.texts[brokenOffAfterClearing]), restores)
        << "the history tells: " << history.toStdString();
    desk.ecr.clearFaults();
  }
}

// To restore the old formats empties the register, so a single refusal must not lead to it.
TEST_F(FormatsTest, AreTakenByARegisterThatFormatsItselfOnTheSecondCommand) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = command::formatDatabases, .value = 7});
  EXPECT_EQ(clearAndFormatDatabases(desk.session, clearingWatch, report), 0);
  EXPECT_EQ(desk.ecr.commands().back(), command::formatDatabases);
}

// An item of the file has the format of one database. The register refuses the third item with code 7, and the log must
// tell both numbers.
TEST_F(FormatsTest, NameAnItemThatTheRegisterRefusesToTake) {
  ASSERT_EQ(downloadFormats(desk.session, report), 0);
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = sendThirdItem, .value = 7});
  EXPECT_EQ(clearAndFormatDatabases(desk.session, clearingWatch, report), FormatsRefused);
  EXPECT_TRUE(report.lines.contains("    KO :  3  Ricevuto : 7")) << report.lines.join('\n').toStdString();
}

// A configuration of two databases, with more departments than a new register has room for.
class LargerConfigurationTest : public ::testing::Test {
 protected:
  LargerConfigurationTest() {
    setRecordCount(desk.ecr, departments, 60);
    setRecordOnRegister(desk.ecr, departments, 60, {"SESSANTA"});
    desk.openNewConfiguration("ROSSI");
    EXPECT_EQ(downloadFromRegister(desk.session, databases, report, steps), 0);
    desk.linkTo(smaller);
  }

  const std::vector<Step> steps{stepOf(datafiles::departments), stepOf(datafiles::hourBands)};
  LinkedDesk desk{"VELMORA 420"};
  Register smaller{"VELMORA 420"};
  Report report;
};

// The configuration has 60 departments, the last of which is named SESSANTA, and the register has room for fewer. So
// the upload first gives the register's databases the configuration's sizes.
TEST_F(LargerConfigurationTest, MakesRoomForItselfOnTheRegister) {
  ASSERT_EQ(uploadToRegister(desk.session, databases, report, steps), 0) << report.lines.join('\n').toStdString();
  EXPECT_EQ(recordOnRegister(smaller, departments, 60).value(0), "SESSANTA");
  EXPECT_EQ(desk.session.limits.sizes.departmentCount, 60);
}

// The configuration has 60 departments, and the register has room for fewer. To make room would also clear the
// register's hour bands. The configuration has no file to load them again, so the register keeps its sizes and takes no
// departments.
TEST_F(LargerConfigurationTest, IsRefusedWhenRoomForItWouldCostTheRegisterAnotherDatabase) {
  platform::deleteFile(desk.file(datafiles::hourBands));
  const QStringList before = smaller.dump();
  expectBox("DB Reparti su ECR non");
  constexpr int departmentsDoNotFit = 1001;
  EXPECT_EQ(uploadToRegister(desk.session, databases, report, steps), departmentsDoNotFit);
  EXPECT_EQ(smaller.dump(), before);
}

}  // namespace
