#include "configurator/configurations/modelnames.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/messages.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/desk.h"
#include "configurator/transfer/tests/registerdata.h"
#include "configurator/transfer/upgrade.h"
#include "platform/disk.h"
#include "platform/recordfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using platform::Record;
using platform::RecordFile;

constexpr auto fileMissingFromConfiguration = Text{830};
constexpr auto configurationIncomplete = Text{831};
constexpr auto dataOfAnotherModel = Text{832};
constexpr auto fileReplaced = Text{836};
constexpr auto fileNotUpgraded = Text{1334};

// What checkAndUpgradeFiles() returns for a file at fault.
constexpr int departmentsAtFault = 1001, barCodePluAtFault = 1003, formatsAtFault = 1013, levelsAtFault = 1101;

// In the header of a data file: "01" is an older layout, "02" the present one.
constexpr qsizetype versionAt = 44;

QString textAt(const RecordFile& file, qsizetype place, qsizetype width) {
  return file.at(place, width).paddedText(0, width);
}

// Saves the file with its checksum, and lists it in ConfInfo.DAT with its stamp.
void putIntoConfiguration(const Session& session, const DataFile& description, RecordFile& file) {
  const qsizetype stampOffset = description.stampOffset(session);
  updateChecksum(file, stampOffset);
  file.save();
  writeValidityEntry(session.configurationFolder, description.validityRecord, stampOf(file, stampOffset));
}

// A file has the name that the register reports, such as "KRV 2090" for a Velmora 240.
TEST(ModelNames, TakeDataThatTheSameModelHasUnderAnotherName) {
  const struct {
    const char* model;
    const char* nameInFile;
    bool taken;
    const char* reason;
  } cases[] = {
      {"Velmora 240", "krv 2090", true, "its reported name, in any letter case"},
      {"Velmora Dart", "KRV 2090 EJ B  ", true, "one of its two reported names, padded"},
      {"Velmora 310", "KRV 2090 EJ", true, "its reported name"},
      {"Velmora 240", "KRV 2090 EJ", false, "the reported name of a Velmora 310"},
      {"QLP60F", "QLP60FX", true, "the same printer, sold under two names"},
      {"QLP60FX", "QLP60F", true, "the same printer, sold under two names"},
      {"VELMORA 4200", "VTAP", true, "a VELMORA 4200 has all that a VTAP has"},
      {"VTAP", "VELMORA 4200", false, "a VTAP lacks much of what a VELMORA 4200 has"},
      {"VELMORA 4200I", "VELMORA 4200", false, "the models for Italy and abroad differ"},
      {"VELMORA 240", "", false, "a file without a model"},
  };
  for (const auto& [model, nameInFile, taken, reason] : cases)
    EXPECT_EQ(acceptsDataOf(model, nameInFile), taken) << model << " / " << nameInFile << ": " << reason;
}

// A configuration that has just been downloaded from the linked register.
class ConfigurationCheckTest : public ::testing::Test {
 protected:
  ConfigurationCheckTest() {
    desk.openNewConfiguration("ROSSI");
    Report report;
    EXPECT_EQ(downloadFromRegister(desk.session, databases, report), 0);
  }

  // The check must return this result, and show a box with the reason and the file's name.
  void expectCheckToFail(const QString& fileName, Text reason, int result) {
    expectBox(desk.session.texts[reason]);
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), result);
    EXPECT_TRUE(platform::testing::shownBoxes().last().contains(fileName));
  }
  void listInConfInfoWithStamp(const DataFile& file, double stamp) {
    writeValidityEntry(desk.session.configurationFolder, file.validityRecord, stamp);
  }
  // Version 02 of the payments' file has four lengths of totals that version 01 lacks.
  static constexpr qsizetype furtherLengthsAt = 408;
  std::array<qint16, 4> furtherLengthsInPayments() const {
    const RecordFile file = RecordFile::load(desk.file(datafiles::payments));
    EXPECT_EQ(textAt(file, versionAt, 2), "02");
    const Record lengths = file.at(furtherLengthsAt, 8);
    return {lengths.word(0), lengths.word(2), lengths.word(4), lengths.word(6)};
  }

  LinkedDesk desk{"VELMORA 420"};
};

// The configuration has just been downloaded. Then one byte of its departments' file changes.
TEST_F(ConfigurationCheckTest, NamesAFileThatIsDamaged) {
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0) << "nothing is damaged yet";
  constexpr qsizetype withinFirstDepartment = 450;
  const QString path = desk.file(datafiles::departments);
  platform::writeFile(path, platform::readFile(path).replace(withinFirstDepartment, 1, "X"));
  expectCheckToFail("Reparti", words::fileDamaged, departmentsAtFault);
}

// ConfInfo.DAT lists the files of a configuration with their time stamps. A file with another stamp has taken the place
// of the one that is listed.
TEST_F(ConfigurationCheckTest, NamesAFileThatHasBeenReplaced) {
  constexpr double stampOfAnotherFile = 1;
  listInConfInfoWithStamp(datafiles::departments, stampOfAnotherFile);
  expectCheckToFail("Reparti", fileReplaced, departmentsAtFault);
}

// ConfInfo.DAT lists the files of a configuration. The departments' file has been deleted since.
TEST_F(ConfigurationCheckTest, NamesAFileThatIsMissing) {
  platform::deleteFile(desk.file(datafiles::departments));
  expectCheckToFail("Reparti", configurationIncomplete, departmentsAtFault);
  const QString endOfLine = ".     \n";
  const QString firstLine = desk.session.texts[fileMissingFromConfiguration] + "REPARTI" + endOfLine;
  EXPECT_TRUE(platform::testing::shownBoxes().last().startsWith(firstLine));
}

// ConfInfo.DAT lists the files of a configuration. It lists bar-code PLUs too, which this configuration never had.
TEST_F(ConfigurationCheckTest, NamesAFileThatIsListedButWasNeverThere) {
  constexpr double anyStamp = 1;
  listInConfInfoWithStamp(datafiles::barCodePlu, anyStamp);
  expectCheckToFail("PLU BCR", configurationIncomplete, barCodePluAtFault);
}

// The formats are the sizes that an upload gives the register's databases, so they must come from a register of the
// linked model. Without a link, the program's own model counts. Here both the formats and the program are for a VELMORA
// 420, but the linked register is another model.
TEST_F(ConfigurationCheckTest, RefusesFormatsOfAnotherModelThanTheLinkedRegisters) {
  Session& session = desk.session;
  session.registerFacts.linkedModel = "Velmora 180";
  expectCheckToFail("Formattazione", dataOfAnotherModel, formatsAtFault);
  session.link().close();
  EXPECT_EQ(checkAndUpgradeFiles(session), 0);
}

// The session's limits are the sizes of the databases. While a register is linked, they are the register's, and the
// check leaves them alone. Otherwise it takes them from the configuration, which was downloaded from the register
// desk.ecr.
TEST_F(ConfigurationCheckTest, TakesTheSizesOfTheConfigurationOnlyWhenNoRegisterIsLinked) {
  Limits& limits = desk.session.limits;
  limits = {};
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0);
  EXPECT_EQ(limits.sizes.departmentCount, 0) << "taken from the file in spite of the linked register";
  EXPECT_EQ(limits.promotions.typeCount, 0) << "taken from the file in spite of the linked register";

  desk.session.link().close();
  ASSERT_EQ(checkAndUpgradeFiles(desk.session), 0);
  EXPECT_EQ(limits.sizes.departmentCount, recordCount(desk.ecr, departments));
  EXPECT_EQ(limits.sizes.vatRateCount, recordCount(desk.ecr, vatRates) - 1);  // the last rate is the register's own
  constexpr int typesOfANewRegister = 3;
  EXPECT_EQ(limits.promotions.typeCount, typesOfANewRegister);
  EXPECT_EQ(limits.promotions.counts[2], recordCount(desk.ecr, promotions, 2)) << "promotions of type 2";
}

// A file without its checksum counts as damaged. But the check does not open the files of the tables and modifiers.
TEST_F(ConfigurationCheckTest, LooksAtThePermissionLevelsButNotAtTablesOrModifiers) {
  for (const DataFile* const file : {&datafiles::tables, &datafiles::modifiers})
    platform::writeFile(file->path(desk.session), "no checksum");
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  platform::writeFile(datafiles::levels.path(desk.session), "no checksum");
  expectCheckToFail(desk.session.texts.trimmed(datafiles::levels.name), words::fileDamaged, levelsAtFault);
}

// A download leaves the payments' file in the older layout, which the check upgrades. Here the disk refuses the change.
// The configuration can be used all the same, because the records can be read as they are. The main window's list says
// what went wrong.
TEST_F(ConfigurationCheckTest, PassesPaymentsThatCannotBeUpgradedAndListsTheError) {
  constexpr int permissionDenied = 70;
  const auto before = desk.files();
  QStringList listed;
  const QObject list;
  QObject::connect(&desk.session.log, &Log::lineAdded, &list, [&listed](const QString& line) { listed += line; });
  bool isFirstChange = true;  // that of the payments' file; the next is one of the trace file
  platform::setTestHook([&isFirstChange] {
    if (std::exchange(isFirstChange, false))
      throw platform::RunTimeError(platform::ErrorNumber::PermissionDenied);
  });
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  platform::setTestHook({});
  EXPECT_EQ(desk.files(), before);
  ASSERT_GE(listed.size(), 2);
  const QString failedRoutine = "AllineaDataBaseVecchi";
  const QString error = desk.session.texts[words::errorOccurred] + ' ' + QString::number(permissionDenied);
  EXPECT_TRUE(listed[0].endsWith(error + "  (" + failedRoutine + ')')) << listed[0].toStdString();
  EXPECT_TRUE(listed[1].endsWith("    " + platform::runTimeErrorDescription(permissionDenied)))
      << listed[1].toStdString();
}

// A download writes the payments' file in version 01. The check makes it version 02, which has four further lengths of
// totals.
TEST_F(ConfigurationCheckTest, GivesPaymentsTheUsualLengthsThatTheirVersionLacks) {
  constexpr qsizetype recordsAt = 440;
  const QString path = desk.file(datafiles::payments);
  const QByteArray records = platform::readFile(path).mid(recordsAt);
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  constexpr std::array<qint16, 4> usual{12, 4, 12, 4};
  EXPECT_EQ(furtherLengthsInPayments(), usual);
  EXPECT_EQ(platform::readFile(path).mid(recordsAt), records);
}

// The check makes the payments' file version 02, which has four further lengths of totals. A register may have reported
// them to the download in spite of the file's older version. If it has reported any, all four stay as they are.
TEST_F(ConfigurationCheckTest, KeepsTheLengthsOfPaymentsThatTheRegisterHasReported) {
  constexpr std::array<qint16, 4> reported{0, 9, 0, 0};
  RecordFile file = RecordFile::load(desk.file(datafiles::payments));
  Record secondLength(2);
  secondLength.setWord(0, reported[1]);
  file.setAt(furtherLengthsAt + 2, secondLength);
  updateChecksum(file, datafiles::payments.defaultStampOffset);
  file.save();
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
  EXPECT_EQ(furtherLengthsInPayments(), reported);
}

// The check brings data files of an older layout up to date.
class UpgradeTest : public ::testing::Test {
 protected:
  static constexpr double stamp = 101241530;

  UpgradeTest() {
    desk.session.link().close();
    desk.openNewConfiguration("ROSSI");
  }

  // A file of blanks in the older layout.
  RecordFile olderFile(const DataFile& description, qsizetype size) const {
    RecordFile file = RecordFile::createInMemory(desk.file(description.fileName()));
    file.setAt(0, Record(size, ' '));
    Record version(2);
    version.setText(0, 2, u"01");
    file.setAt(versionAt, version);
    Record time(stampLength);
    time.setReal(0, stamp);
    file.setAt(description.stampOffset(desk.session), time);
    return file;
  }

  // The file as the check leaves it: in the present layout, and with its former stamp.
  RecordFile upgraded(const DataFile& description, RecordFile file) {
    putIntoConfiguration(desk.session, description, file);
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), 0);
    file = RecordFile::load(desk.file(description.fileName()));
    EXPECT_EQ(textAt(file, versionAt, 2), "02");
    EXPECT_TRUE(isIntact(file, description.stampOffset(desk.session)));
    EXPECT_EQ(stampOf(file, description.stampOffset(desk.session)), stamp);
    return file;
  }

  static constexpr qsizetype settingsHeader = 80;
  LinkedDesk desk;
};

// An older file of the numbers ends with number 500. The check adds the others as 0, with a code which says that the
// register lacks them.
TEST_F(UpgradeTest, AddsTheNumbersFrom501To700AsNotOnTheRegister) {
  constexpr qsizetype recordLength = 20, itemCountAt = 46;
  const RecordFile file = upgraded(datafiles::numericParameters,
                                   olderFile(datafiles::numericParameters, settingsHeader + 500 * recordLength));
  EXPECT_EQ(file.sizeInBytes(), settingsHeader + 700 * recordLength);
  EXPECT_EQ(file.at(itemCountAt, 2).word(0), 700);
  const QString zero = QString("0").leftJustified(14), notOnRegister = "3 ";
  EXPECT_EQ(textAt(file, settingsHeader + 599 * recordLength, 16), zero + notOnRegister) << "number 600";
}

// An older file of the flags ends with flag 200. The check adds those up to 500 as blanks.
TEST_F(UpgradeTest, AddsTheFlagsFrom201To500BehindTheOthers) {
  constexpr qsizetype flag200 = settingsHeader + 199;  // each takes a byte
  RecordFile older = olderFile(datafiles::flags, settingsHeader + 200);
  older.setAt(flag200, Record(QByteArray("1")));
  const RecordFile file = upgraded(datafiles::flags, older);
  EXPECT_EQ(file.sizeInBytes(), settingsHeader + 500);
  EXPECT_EQ(textAt(file, flag200 - 1, 4), " 1  ") << "flags 199 to 202, of which only 200 was set";
}

// Behind the text of each text parameter stand a code of four characters and a number, which the check must keep.
TEST_F(UpgradeTest, WidensTheTextParametersFrom34To74Characters) {
  constexpr qsizetype narrowText = 34, wideText = 74, codeWidth = 4, numberWidth = 2;
  constexpr qsizetype narrow = narrowText + codeWidth + numberWidth, wide = wideText + codeWidth + numberWidth;
  constexpr int textParameters = 250;
  const QString code = "A 0 ";
  RecordFile older = olderFile(datafiles::textParameters, settingsHeader + textParameters * narrow);
  for (int number = 1; number <= textParameters; ++number) {
    Record record(narrow);
    record.setText(0, narrowText, "text " + QString::number(number));
    record.setText(narrowText, codeWidth, code);
    record.setWord(narrowText + codeWidth, qint16(number));
    older.setAt(settingsHeader + (number - 1) * narrow, record);
  }
  const RecordFile file = upgraded(datafiles::textParameters, older);
  EXPECT_EQ(file.sizeInBytes(), settingsHeader + textParameters * wide);
  for (const int number : {1, 2, 125, textParameters}) {
    const Record record = file.at(settingsHeader + (number - 1) * wide, wide);
    const QString text = "text " + QString::number(number);
    EXPECT_EQ(record.paddedText(0, wideText + codeWidth), text.leftJustified(wideText) + code);
    EXPECT_EQ(record.word(wideText + codeWidth), number);
  }
}

// The record of an indirect-access key keeps its length of 240 bytes. So the ten bytes that its description gets are
// taken from bytes 223 to 232, and what lies between moves towards the end.
TEST_F(UpgradeTest, WidensTheDescriptionsOfKeysFrom60To70Characters) {
  constexpr qsizetype recordLength = 240, keyCountAt = 46;
  constexpr int keys = 1200;
  RecordFile older = olderFile(datafiles::indirectAccess, recordLength * (1 + keys));
  Record count(5);
  count.setText(0, 5, QString::number(keys));
  older.setAt(keyCountAt, count);
  const QString description(60, u'K');
  Record key(recordLength, ' ');
  key.setText(0, 2, u"1");
  key.setText(2, 60, description);
  key.setText(62, 36, u"next");
  key.setText(213, 10, u"last kept");
  key.setText(223, 10, u"dropped");
  key.setText(233, 7, u"end");
  for (int number = 1; number <= keys; ++number)
    older.setRecord(1 + number, key);
  const RecordFile file = upgraded(datafiles::indirectAccess, older);
  for (const int number : {1, 1001, keys}) {
    const Record wide = file.record(1 + number, recordLength);
    EXPECT_EQ(wide.paddedText(2, 74), description + QString(10, u' ') + "next");
    EXPECT_EQ(wide.paddedText(223, 17), "last kept end    ");
  }
}

// The check brings files of an older layout up to date, which fills them up to their new length. An older file that was
// cut short would pass for whole afterwards, so the check must fail.
TEST_F(UpgradeTest, FailsTheCheckWhenTheFileIsCutShort) {
  constexpr qsizetype headerAndLittleMore = 120;
  for (const DataFile* const description :
       {&datafiles::numericParameters, &datafiles::flags, &datafiles::textParameters}) {
    SCOPED_TRACE(description->abbreviation);
    desk.openNewConfiguration("BIANCHI " + QString(description->abbreviation));
    RecordFile file = olderFile(*description, headerAndLittleMore);
    putIntoConfiguration(desk.session, *description, file);
    expectBox(desk.session.texts[fileNotUpgraded]);
    const int placeInConfInfo = description->validityRecord, thisFileAtFault = 1000 + placeInConfInfo;
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), thisFileAtFault);
  }
}

}  // namespace
