#include "configurator/core/link.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/presetfile.h"
#include "configurator/settings/tests/parameters.h"
#include "configurator/settings/workingfiles.h"
#include "configurator/shell/tests/desk.h"
#include "devices/calls.h"
#include "platform/files.h"

namespace configurator::testing {
namespace {

using Kind = ParameterKind;
using Fault = simulator::Register::Fault;
using parameters::cash;
using parameters::shopName;
using platform::RunTimeError;

QByteArray padded(const QByteArray& text, int width) {
  return text.leftJustified(width, ' ');
}

// A number as it lies in the files: two bytes, the lower one first.
QByteArray word(int number) {
  return QByteArray(1, char(number & 0xff)) + QByteArray(1, char((number >> 8) & 0xff));
}

// The fields of a record, each with its width in bytes:
// - flag: value 1
// - date: value 8, code 2
// - text: value 74, two zero bytes, code 2, greatest length 2
// - number: value 8 and 6 blanks, code 2, minimum 2, maximum 2
// - totalizer: value 8 as a double and 6 blanks, code 2, minimum 2, maximum 2
// The code is what the register answered. Limits are binary, but digits in a totalizer.
TEST(SettingsFiles, KeepEachKindInItsOwnRecord) {
  constexpr qsizetype header = 80;
  const QString longestText(74, u'x');
  const QByteArray half("\0\0\0\0\0\0\xe0\x3f", 8);  // 0.5 as a double
  const struct {
    const char* name;
    Kind kind;
    Parameter parameter;
    QByteArray record;
  } cases[] = {
      {"flag", Kind::Flag, {.value = "1", .code = 0}, "1"},
      {"date", Kind::Date, {.value = "2512", .code = 5}, padded("2512", 8) + "5 "},
      {"text",
       Kind::Text,
       {.value = longestText, .code = 0, .maximum = 24},
       longestText.toLatin1() + word(0) + "0 " + word(24)},
      {"number",
       Kind::Number,
       {.value = "-1", .code = 0, .minimum = -5, .maximum = 32767},
       padded("-1", 14) + "0 " + word(-5) + word(32767)},
      {"totalizer",
       Kind::Totalizer,
       {.value = "0,5", .code = 12, .minimum = 34, .maximum = 8},
       half + padded("", 6) + "12" + "34" + "8 "},
  };
  for (const auto& [name, kind, parameter, record] : cases) {
    SCOPED_TRACE(name);
    constexpr int id = 3;  // two empty records lie before it
    ParameterFile file(kind, platform::RecordFile::createInMemory({}));
    file.replaceRecord(id, parameter);
    EXPECT_EQ(file.recordFile().content().mid(header + (id - 1) * record.size()), record);
    EXPECT_EQ(file.read(id).value, parameter.value);
    EXPECT_EQ(file.read(id).code, parameter.code);
  }
}

// A record has room for 74 characters of a text, for a limit up to 32767, and for two digits of a totalizer's limit.
TEST(SettingsFiles, CutOffWhatTheirRecordsHaveNoRoomFor) {
  const auto recordOf = [](Kind kind, const Parameter& parameter) {
    return settingsFileLayout(kind).makeRecord(parameter).bytes();
  };
  EXPECT_EQ(recordOf(Kind::Text, {.value = QString(75, u'x'), .maximum = 24}),
            recordOf(Kind::Text, {.value = QString(74, u'x'), .maximum = 24}));
  EXPECT_EQ(recordOf(Kind::Number, {.value = "1", .maximum = 65535}),
            recordOf(Kind::Number, {.value = "1", .maximum = 32767}));
  EXPECT_EQ(recordOf(Kind::Totalizer, {.value = "1", .minimum = 123}),
            recordOf(Kind::Totalizer, {.value = "1", .minimum = 12}));
}

TEST(SettingsFiles, HaveNoRecordBeforeTheFirstOrBehindTheLast) {
  for (const SettingsFileLayout& layout : settingsFileLayouts()) {
    SCOPED_TRACE(layout.dataFile.fileName().toStdString());
    ParameterFile file(layout.kind, platform::RecordFile::createInMemory({}));
    file.replaceRecord(3, {.value = "1", .code = 0});  // now the file has three records
    EXPECT_EQ(file.read(4).code, Parameter::Missing);
    EXPECT_THROW(file.setValue(0, "1"), RunTimeError);
  }
}

// Each kind of file has a fixed number of items. The header of a file counts them, and may count fewer than the file
// has: somebody may want no others to be loaded.
TEST(SettingsFiles, AreWholeWhenTheyEndBehindTheirLastItem) {
  constexpr int fewerThanAll = 3;
  for (const SettingsFileLayout& layout : settingsFileLayouts()) {
    SCOPED_TRACE(layout.dataFile.fileName().toStdString());
    ParameterFile file(layout.kind, platform::RecordFile::createInMemory({}));
    file.replaceRecord(layout.itemCount, {.value = "1", .code = 0});
    for (const int counted : {layout.itemCount, fewerThanAll}) {
      file.setRecordCountInHeader(counted);
      EXPECT_TRUE(file.isComplete()) << "the header counts " << counted << " items";
    }
    file.replaceRecord(layout.itemCount + 1, {.value = "1", .code = 0});
    EXPECT_FALSE(file.isComplete()) << "the file has one item too many";
  }
}

// A date begins with two digits for the day and two for the month. The result has the third and the fourth digit, then
// the first two.
TEST(StoredDates, SwapDayAndMonthAndLoseTheYear) {
  EXPECT_EQ(swapDayAndMonth("25122026"), "1225");
  EXPECT_EQ(swapDayAndMonth("123"), "312") << "a date that lacks its fourth digit";
}

// The text for payments in cash has 18 characters at most on this register.
TEST(RegisterParameters, AreReadWithTheirLimits) {
  Desk desk;
  desk.ecr.setParameter("text", cash, "CONTANTI");
  ASSERT_TRUE(desk.session().link().open({}).isLinked);
  const Parameter found = openParameterStore(desk.session())->read(Kind::Text, cash);
  EXPECT_EQ(found.value, "CONTANTI");
  EXPECT_EQ(found.maximum, 18);
}

TEST(RegisterParameters, AreMissingWhereTheRegisterHasNone) {
  constexpr int absentNumber = 699;
  Desk desk;
  desk.ecr.removeParameter("number", absentNumber);
  ASSERT_TRUE(desk.session().link().open({}).isLinked);
  EXPECT_EQ(openParameterStore(desk.session())->read(Kind::Number, absentNumber).code, Parameter::Missing);
}

// A register that refuses answers with a code. It is asked once more, and so is a silent register. What it does then
// counts.
TEST(RegisterParameters, TellRefusalFromSilence) {
  Desk desk;
  ASSERT_TRUE(desk.session().link().open({}).isLinked);
  const auto store = openParameterStore(desk.session());
  const QByteArray read = devices::encodeCall({"APP", "ReadText"});
  desk.session().link().parameters.setTimeout(400);
  constexpr int refusal = 12;
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = read, .value = refusal, .times = 1});
  EXPECT_TRUE(store->read(Kind::Text, cash).isEditable()) << "the register told the value the second time";
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = read, .value = refusal, .times = 2});
  EXPECT_EQ(store->read(Kind::Text, cash).code, refusal);
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = read, .times = 1});
  EXPECT_TRUE(store->read(Kind::Text, cash).isEditable()) << "the register answered the second time";
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = read, .times = 2});
  EXPECT_THROW(store->read(Kind::Text, cash), ParameterLinkError);
}

// A pen drive's preset files have a line for each parameter: "identifier;reserve;value;minimum;maximum;" for a number,
// "identifier;value;longest;" for a text, else "identifier;value;".
class PenDrivePresets : public ::testing::Test {
 protected:
  PenDrivePresets() {
    session.workplace = Workplace::PenDrive;
    write(presets::numbers, "3;0;1;0;9;\r\n");
    write(presets::texts, "82;BAR;24;\r\n");
    write(presets::flags, "57;1;\r\n");
    write(presets::dates, "2;2512    ;\r\n");
  }
  QString path(const QString& name) const { return session.workFolder + '/' + name; }
  void write(const Preset& preset, const QByteArray& text) { platform::writeFile(path(preset.fileName), text); }
  QByteArray read(const Preset& preset) { return platform::readFile(path(preset.fileName)); }

  Desk desk{"VELMORA 4200"};
  Session& session = desk.session();
};

int numberAt(const QByteArray& record, qsizetype place) {
  return uchar(record[place]) + 256 * uchar(record[place + 1]);
}
QByteArray fieldsOfNumber(const QByteArray& record) {
  return "value " + record.mid(0, 8) + ", reserve " + record.mid(8, 6) + ", code " + record.mid(14, 2) + ", minimum " +
         QByteArray::number(numberAt(record, 16)) + ", maximum " + QByteArray::number(numberAt(record, 18));
}
QByteArray fieldsOfText(const QByteArray& record) {
  return "value and reserve " + record.mid(0, 76) + ", code " + record.mid(76, 2) + ", longest " +
         QByteArray::number(numberAt(record, 78));
}

// While the drive is open, its numbers lie in the working file File.AAA and its texts in File.BBB, one record for
// each identifier. Parameters that the drive lacks, such as the last number and the last text, have records too, with
// the code 3 and limits that are always the same.
TEST_F(PenDrivePresets, LieInWorkingFilesWhileTheDriveIsOpen) {
  write(presets::numbers, "12;A1;0150;0;999;\r\n");  // number 12 with the reserve A1, the value 0150 and its limits
  const auto store = openParameterStore(session);
  constexpr qsizetype header = 80, numberLength = 20, textLength = 80;
  const QByteArray numbers = platform::readFile(path("File.AAA")), texts = platform::readFile(path("File.BBB"));
  const QByteArray number12 = numbers.mid(header + 11 * numberLength, numberLength);
  const QByteArray lastNumber = numbers.right(numberLength), lastText = texts.right(textLength);
  EXPECT_EQ(fieldsOfNumber(number12), "value 0150    , reserve A1    , code 0 , minimum 0, maximum 999");
  EXPECT_EQ(fieldsOfNumber(lastNumber), "value 0       , reserve       , code 3 , minimum 1, maximum 1");
  EXPECT_EQ(fieldsOfText(lastText), "value and reserve " + QByteArray(76, ' ') + ", code 3 , longest 24");
}

// While a pen drive is open, its parameters lie in working files, which always have the same size: that of 31000
// records for the numbers, File.AAA, and of 1000 for the texts, File.BBB. A header takes the place of the first
// records.
TEST_F(PenDrivePresets, LieInWorkingFilesOfAFixedSize) {
  constexpr int numberLength = 20, textLength = 80;
  ASSERT_TRUE(convertToWorkingFiles(session));
  EXPECT_EQ(platform::readFile(path("File.AAA")).size(), 31000 * numberLength);
  EXPECT_EQ(platform::readFile(path("File.BBB")).size(), 1000 * textLength);
}

// While a pen drive is open, its numbers lie in the working file File.AAA. The file begins with a header of 80
// bytes: a name, and at byte 46 the number of records that the file has room for.
TEST_F(PenDrivePresets, LieBehindAHeaderThatCountsTheRecords) {
  ASSERT_TRUE(convertToWorkingFiles(session));
  const QByteArray header = platform::readFile(path("File.AAA")).left(80);
  EXPECT_EQ(header.left(16), "DB Transizione  ");
  EXPECT_EQ(header.mid(16, 30), QByteArray(30, '\0'));
  EXPECT_EQ(numberAt(header, 46), 31000);
  EXPECT_EQ(header.mid(48), QByteArray(32, '\0'));
}

// The program edits numbers in a working file, and then writes them back to their preset file. They follow there
// behind the lines that it could not read or does not edit, which stay as they are. Only an empty line goes.
TEST_F(PenDrivePresets, ReturnToTheirFileBehindTheLinesThatCannotBeEdited) {
  write(presets::numbers,
        "3;0;1;0;9;\r\n"
        "701;0;5;0;9;\r\n"  // only numbers up to 700 can be edited
        "\r\n"
        "4;0;1;0;65535;\r\n"  // the limit is too high
        "x;y;\r\n");          // no parameter
  ASSERT_TRUE(convertToWorkingFiles(session));
  ASSERT_TRUE(updatePresetFiles(session));
  EXPECT_EQ(read(presets::numbers),
            "701;0;5;0;9;\r\n"
            "4;0;1;0;65535;\r\n"
            "x;y;\r\n"
            "3;0;1;0;9;\r\n");
}

// A line has the identifier, the reserve, the value and the limits of a number. The lines return in the order of their
// identifiers, and each value in its shortest form.
TEST_F(PenDrivePresets, ReturnToTheirFileWithTheirNewValues) {
  constexpr int edited = 3, missingOnDrive = 5;
  write(presets::numbers,
        "12;A1;0150;0;999;\r\n"
        "3;0;1;0;9;\r\n");
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Number, edited, "7"), 0);
  EXPECT_EQ(store->write(Kind::Number, missingOnDrive, "7"), 0);  // gets no line
  store->saveChangedFiles();
  EXPECT_EQ(openParameterStore(session)->read(Kind::Number, edited).value, "7");

  ASSERT_TRUE(updatePresetFiles(session));
  EXPECT_EQ(read(presets::numbers),
            "3;0;7;0;9;\r\n"
            "12;A1;150;0;999;\r\n");
}

// While a pen drive is open, the program edits its parameters in working files, whose names begin with "File.". From
// there they return to the preset files, which are copies of those on the drive. session.filesChanged notes that the
// copies must be written back to it.
TEST_F(PenDrivePresets, LeaveNoWorkingFilesBehindWhenTheyReturn) {
  ASSERT_TRUE(convertToWorkingFiles(session));
  ASSERT_TRUE(updatePresetFiles(session));
  EXPECT_TRUE(platform::fileNamesIn(session.workFolder, "File.*").isEmpty());
  EXPECT_TRUE(session.filesChanged);
}

// The program edits texts and flags in working files, and then writes them back to their preset files. Lines that it
// cannot read or does not edit stay as they are, in front of the others.
TEST_F(PenDrivePresets, KeepWhatTheProgramCannotReadInTheirFiles) {
  const QByteArray tooLong = "84;" + QByteArray(75, 'X') + ";80;\r\n";  // the working file has room for 74 characters
  write(presets::texts,
        "82;  BAR;24;\r\n"
        "0;NONE;24;\r\n"  // identifiers begin with 1
        "83;VIA\r\n" +    // broken off
            tooLong);
  write(presets::flags,
        "57;1;\r\n"
        "56;1\r\n"      // broken off
        "501;1;\r\n");  // only flags up to 500 can be edited
  ASSERT_TRUE(convertToWorkingFiles(session));
  ASSERT_TRUE(updatePresetFiles(session));
  EXPECT_EQ(read(presets::texts),
            "0;NONE;24;\r\n"
            "83;VIA\r\n" +
                tooLong + "82;  BAR;24;\r\n");
  EXPECT_EQ(read(presets::flags),
            "56;1\r\n"
            "501;1;\r\n"
            "57;1;\r\n");
}

// A flag is one digit. The program edits flags in a working file, which has room for no more, and then writes them
// back to their preset file.
TEST_F(PenDrivePresets, LoseWhatIsNoFlag) {
  write(presets::flags,
        "57;10;\r\n"  // loses its second digit
        "58;;\r\n");  // has no value, so its line goes
  ASSERT_TRUE(convertToWorkingFiles(session));
  ASSERT_TRUE(updatePresetFiles(session));
  EXPECT_EQ(read(presets::flags), "57;1;\r\n");
}

// A line has the identifier and the value of a flag, or the identifier, the text and its greatest length. The lines are
// in the order of their identifiers.
TEST_F(PenDrivePresets, GetALineForAFlagOrATextThatTheDriveLacked) {
  constexpr int newFlag = 2, newText = 83, newLongText = 84;
  write(presets::flags, "57;1;\r\n");
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Flag, newFlag, "1"), 0);
  EXPECT_EQ(store->write(Kind::Text, newText, "VIA ROMA"), 0);
  EXPECT_EQ(store->write(Kind::Text, newLongText, "20121 MILANO, TEL. 02 123456"), 0);
  store->saveChangedFiles();
  ASSERT_TRUE(updatePresetFiles(session));
  EXPECT_EQ(read(presets::flags),
            "2;1;\r\n"
            "57;1;\r\n");
  EXPECT_EQ(read(presets::texts),
            "82;BAR;24;\r\n"
            "83;VIA ROMA;24;\r\n"
            "84;20121 MILANO, TEL. 02 123456;28;\r\n");
}

// The holidays have the dates 1 to 18. The drive has a value for date 2, and the user sets date 1. All 18 dates get a
// line, those without a value an empty one. Other dates are not edited, so their lines stay in front as they are.
TEST_F(PenDrivePresets, TellTheRegisterEveryDateOfAHolidayAlsoTheEmptyOnes) {
  write(presets::dates,
        "2;2512    ;\r\n"
        "19;0101    ;\r\n");
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Date, 1, "0605"), 0);
  store->saveChangedFiles();
  ASSERT_TRUE(updatePresetFiles(session));
  QByteArray expected =
      "19;0101    ;\r\n"
      "1;0605    ;\r\n"
      "2;2512    ;\r\n";
  for (int emptyDate = 3; emptyDate <= 18; ++emptyDate)
    expected += QByteArray::number(emptyDate) + ";    ;\r\n";
  EXPECT_EQ(read(presets::dates), expected);
}

// ';' ends each field of a line in the drive's files.
TEST_F(PenDrivePresets, TakeNoTextWithTheSeparatorOfTheirLines) {
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Text, shopName, "A,B"), 0);
  EXPECT_THROW((void)store->write(Kind::Text, shopName, "A;B"), RunTimeError);
}

// While a drive is open, its parameters lie in working files, from which they return to the preset files. Without
// the preset file of the dates, none of them returns, and session.filesChanged notes no change to write back to the
// drive.
TEST_F(PenDrivePresets, StayAsTheyWereWhenTheyCannotAllBeConvertedBack) {
  const QByteArray numbers = read(presets::numbers);
  ASSERT_TRUE(convertToWorkingFiles(session));
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(updatePresetFiles(session));
  EXPECT_EQ(read(presets::numbers), numbers);
  EXPECT_TRUE(hasAllWorkingFiles(session));
  EXPECT_FALSE(session.filesChanged);
}

// A pen drive's parameters are edited in working files, which the program makes from all preset files together.
TEST_F(PenDrivePresets, LeaveATracedErrorAndNoWorkingFilesWhenOneOfThemIsMissing) {
  constexpr auto fileNotFoundInTrace = " 53 in routine CONVERTIFILEPERSCUSB (R_LAYOUTSC).";
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(convertToWorkingFiles(session));
  EXPECT_TRUE(platform::fileNamesIn(session.workFolder, "File.*").isEmpty());
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(fileNotFoundInTrace));
}

// A line has the identifier, the reserve, the value and the limits of a number.
TEST_F(PenDrivePresets, AreFoundByTheirIdentifiers) {
  write(presets::numericTableSettings,
        "10171;0;3;0;65535;\r\n"
        "\r\n"
        "note\r\n"
        "10158;1;10171;0;65535;\r\n"  // has the number 10171 as its value
        "10172;0;4\r\n");             // broken off behind its value
  const PresetFile file = PresetFile::open(session, presets::numericTableSettings);
  EXPECT_EQ(file.findLine(10171)->value, "3");
  EXPECT_EQ(file.findLine(10171)->maximum, 65535);
  EXPECT_EQ(file.findLine(10172)->value, "4");
  EXPECT_FALSE(file.findLine(10173)) << "there is no such line";
}

// The parameters from 10171 to 10270 are removed, and one of them is added again with another value. An empty line
// goes, too; all other lines stay.
TEST_F(PenDrivePresets, ReplaceOnlyTheLinesOfTheirOwnParameters) {
  write(presets::numericTableSettings,
        "10171;0;3;0;65535;\r\n"
        "\r\n"
        "note\r\n"
        "10158;1;10171;0;65535;\r\n"  // has such a number only as its value
        "10172;0;4\r\n");
  PresetFile file = PresetFile::open(session, presets::numericTableSettings);
  file.removeIdRange(10171, 10270);
  file.append({.id = 10171, .value = "7", .maximum = 65535});
  file.save();
  EXPECT_EQ(read(presets::numericTableSettings),
            "note\r\n"
            "10158;1;10171;0;65535;\r\n"
            "10171;0;7;0;65535;\r\n");
}

}  // namespace
}  // namespace configurator::testing
