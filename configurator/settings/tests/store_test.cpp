#include "configurator/core/link.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/presetfile.h"
#include "configurator/settings/tests/parameters.h"
#include "configurator/settings/transitionfiles.h"
#include "configurator/shell/tests/desk.h"
#include "devices/calls.h"
#include "platform/files.h"

namespace configurator::testing {
namespace {

using Kind = ParameterKind;
using Fault = simulator::Register::Fault;
using parameters::cash;
using platform::RunTimeError;

QByteArray padded(const QByteArray& text, int width) {
  return text.leftJustified(width, ' ');
}

// A number as it lies in the files: two bytes, the lower one first.
QByteArray word(int number) {
  return QByteArray(1, char(number & 0xff)) + QByteArray(1, char((number >> 8) & 0xff));
}

// A record has the value, the register's code, and the limits as far as that kind has any.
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
       Kind::Register,
       {.value = "0,5", .code = 12, .minimum = 34, .maximum = 8},
       half + padded("", 6) + "12" + "34" + "8 "},
  };
  for (const auto& [name, kind, parameter, record] : cases) {
    SCOPED_TRACE(name);
    ParameterFile file(kind, platform::RecordFile::createInMemory({}));
    file.replaceRecord(3, parameter);
    EXPECT_EQ(file.file().content().mid(header + 2 * record.size()), record);
    EXPECT_EQ(file.read(3).value, parameter.value);
    EXPECT_EQ(file.read(3).code, parameter.code);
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
  EXPECT_EQ(recordOf(Kind::Register, {.value = "1", .minimum = 123}),
            recordOf(Kind::Register, {.value = "1", .minimum = 12}));
}

TEST(SettingsFiles, HaveNoRecordBeforeTheFirstOrBehindTheLast) {
  for (const SettingsFileLayout& layout : settingsFileLayouts()) {
    ParameterFile file(layout.kind, platform::RecordFile::createInMemory({}));
    file.replaceRecord(3, {.value = "1", .code = 0});  // now the file has three records
    EXPECT_EQ(file.read(4).code, Parameter::Missing);
    EXPECT_THROW(file.setValue(0, "1"), RunTimeError);
  }
}

// The header of a file counts its items, and may count fewer than it has: somebody may want no others to be loaded.
TEST(SettingsFiles, AreWholeWhenTheyEndBehindTheirLastItem) {
  for (const SettingsFileLayout& layout : settingsFileLayouts()) {
    ParameterFile file(layout.kind, platform::RecordFile::createInMemory({}));
    file.replaceRecord(layout.items, {.value = "1", .code = 0});
    for (const int counted : {layout.items, 3}) {
      file.setItemCount(counted);
      EXPECT_TRUE(file.isComplete());
    }
    file.replaceRecord(layout.items + 1, {.value = "1", .code = 0});
    EXPECT_FALSE(file.isComplete());
  }
}

TEST(StoredDates, SwapDayAndMonthAndLoseTheYear) {
  EXPECT_EQ(dayMonthSwapped("25122026"), "1225");
  EXPECT_EQ(dayMonthSwapped("123"), "312") << "only the first two digits change their place";
}

TEST(RegisterParameters, AreReadWithTheirLimits) {
  Desk desk;
  ASSERT_TRUE(desk.session().link().open({}).accepted);
  const auto store = openParameterStore(desk.session());
  const Parameter found = store->read(Kind::Text, cash);
  EXPECT_EQ(found.value, "CONTANTI");
  EXPECT_EQ(found.maximum, 18);
  constexpr int absentNumber = 699;
  EXPECT_EQ(store->read(Kind::Number, absentNumber).code, Parameter::Missing);
}

// A silent register is asked once more.
TEST(RegisterParameters, TellRefusalFromSilence) {
  Desk desk;
  ASSERT_TRUE(desk.session().link().open({}).accepted);
  const auto store = openParameterStore(desk.session());
  const QByteArray read = devices::encodeCall({"APP", "ReadText"});
  desk.session().link().parameters.setTimeout(400);
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = read, .value = 12});
  EXPECT_EQ(store->read(Kind::Text, cash).code, 12);
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = read, .times = 1});
  EXPECT_TRUE(store->read(Kind::Text, cash).isEditable());
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = read, .times = 2});
  EXPECT_THROW(store->read(Kind::Text, cash), NoAnswer);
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

// While the drive is open, its numbers lie in the transition file File.AAA and its texts in File.BBB, with the records
// of a configuration's files: the value, the reserve, the code and the limits. Parameters that the drive lacks have
// records too, with the code 3 and limits that are always the same.
TEST_F(PenDrivePresets, LieInTransitionFilesWhileTheDriveIsOpen) {
  write(presets::numbers, "12;A1;0150;0;999;\r\n");
  const auto store = openParameterStore(session);
  constexpr qsizetype header = 80, numberLength = 20, textLength = 80;
  const QByteArray numbers = platform::readFile(path("File.AAA")), texts = platform::readFile(path("File.BBB"));
  const QByteArray number12 = numbers.mid(header + 11 * numberLength, numberLength);
  EXPECT_EQ(number12, padded("0150", 8) + padded("A1", 6) + "0 " + word(0) + word(999));
  const QByteArray missingNumber = padded("0", 14) + "3 " + word(1) + word(1);
  const QByteArray missingText = padded("", 76) + "3 " + word(24);
  EXPECT_EQ(numbers.right(numberLength), missingNumber);
  EXPECT_EQ(texts.right(textLength), missingText);
}

// While a pen drive is open, its parameters lie in transition files, which always have the same size: that of 31000
// records for the numbers, File.AAA, and of 1000 for the texts, File.BBB. A header with this number takes the place of
// the first records.
TEST_F(PenDrivePresets, LieInTransitionFilesOfAFixedSize) {
  constexpr int numberLength = 20, textLength = 80;
  ASSERT_TRUE(makeTransitionFiles(session));
  const QByteArray numbers = platform::readFile(path("File.AAA")), texts = platform::readFile(path("File.BBB"));
  EXPECT_EQ(numbers.size(), 31000 * numberLength);
  EXPECT_EQ(texts.size(), 1000 * textLength);
  EXPECT_EQ(numbers.left(80), "DB Transizione  " + QByteArray(30, '\0') + word(31000) + QByteArray(32, '\0'));
}

// The numbers that can be edited follow behind all other lines, each with its value now.
TEST_F(PenDrivePresets, ReturnToTheirFileBehindTheLinesOfOthers) {
  write(presets::numbers,
        "12;A1;0150;0;999;\r\n"
        "701;0;5;0;9;\r\n"  // only numbers up to 700 can be edited
        "3;0;1;0;9;\r\n"
        "\r\n"
        "4;0;1;0;65535;\r\n"  // the limit is too high
        "x;y;\r\n");          // no parameter
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Number, 3, "7"), 0);
  EXPECT_EQ(store->write(Kind::Number, 5, "7"), 0);  // which the drive does not have
  store->save();
  EXPECT_EQ(openParameterStore(session)->read(Kind::Number, 3).value, "7");

  ASSERT_TRUE(convertBackToPresetFiles(session));
  EXPECT_EQ(read(presets::numbers),
            "701;0;5;0;9;\r\n"
            "4;0;1;0;65535;\r\n"
            "x;y;\r\n"
            "3;0;7;0;9;\r\n"
            "12;A1;150;0;999;\r\n");
  EXPECT_TRUE(session.filesChanged);
  EXPECT_TRUE(platform::fileNamesIn(session.workFolder, "File.*").isEmpty()) << "the transition files are gone";
}

// Lines that are no text or flag stay in front as they are.
TEST_F(PenDrivePresets, KeepWhatTheProgramCannotReadInTheirFiles) {
  write(presets::texts,
        "82;  BAR;24;\r\n"
        "0;NONE;24;\r\n"  // identifiers begin with 1
        "83;VIA\r\n");    // broken off
  write(presets::flags,
        "56;1\r\n"      // broken off
        "57;10;\r\n"    // a flag has one digit, so the second one goes
        "58;;\r\n"      // a flag without a value goes
        "501;1;\r\n");  // only flags up to 500 can be edited
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Flag, 2, "1"), 0);
  store->save();
  ASSERT_TRUE(convertBackToPresetFiles(session));
  EXPECT_EQ(read(presets::texts),
            "0;NONE;24;\r\n"
            "83;VIA\r\n"
            "82;  BAR;24;\r\n");
  EXPECT_EQ(read(presets::flags),
            "56;1\r\n"
            "501;1;\r\n"
            "2;1;\r\n"
            "57;1;\r\n");
}

TEST_F(PenDrivePresets, TellTheRegisterEveryDateOfAHolidayAlsoTheEmptyOnes) {
  write(presets::dates, "2;2512    ;\r\n19;0101    ;\r\n");  // the holidays' dates are 1 to 18
  const auto store = openParameterStore(session);
  EXPECT_EQ(store->write(Kind::Date, 1, "0605"), 0);
  store->save();
  ASSERT_TRUE(convertBackToPresetFiles(session));
  EXPECT_TRUE(read(presets::dates).startsWith("19;0101    ;\r\n1;0605    ;\r\n2;2512    ;\r\n3;    ;\r\n"));
  EXPECT_TRUE(read(presets::dates).endsWith("\n18;    ;\r\n"));
}

TEST_F(PenDrivePresets, TakeNoTextWithTheSeparatorOfTheirLines) {
  EXPECT_THROW((void)openParameterStore(session)->write(Kind::Text, 82, "A;B"), RunTimeError);
}

// While a drive is open, its parameters lie in transition files, from which they return to the preset files.
TEST_F(PenDrivePresets, StayAsTheyWereWhenTheyCannotAllBeConvertedBack) {
  const QByteArray numbers = read(presets::numbers);
  ASSERT_TRUE(makeTransitionFiles(session));
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(convertBackToPresetFiles(session));
  EXPECT_EQ(read(presets::numbers), numbers);
  EXPECT_TRUE(hasTransitionFiles(session));
  EXPECT_FALSE(session.filesChanged);
}

// A pen drive's parameters are edited in transition files, which the program makes from all preset files together.
TEST_F(PenDrivePresets, LeaveNoTransitionFilesWhenOneOfThemIsMissing) {
  constexpr auto fileNotFoundInTrace = " 53 in routine CONVERTIFILEPERSCUSB (R_LAYOUTSC).";
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(makeTransitionFiles(session));
  EXPECT_TRUE(platform::fileNamesIn(session.workFolder, "File.*").isEmpty());
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(fileNotFoundInTrace));
}

// The parameters 10171 to 10270 are replaced. The line that begins with 10158 only has such a number as its value.
TEST_F(PenDrivePresets, ReplaceOnlyTheLinesOfTheirOwnParameters) {
  write(presets::tableNumbers, "10171;0;3;0;65535;\r\n\r\nnote\r\n10158;1;10171;0;65535;\r\n10172;0;4\r\n");
  PresetFile file = PresetFile::open(session, presets::tableNumbers);
  EXPECT_EQ(file.find(10171)->value, "3");
  EXPECT_EQ(file.find(10171)->maximum, 65535);
  EXPECT_EQ(file.find(10172)->value, "4");
  EXPECT_FALSE(file.find(10173));
  file.removeIds(10171, 10270);
  file.append({.id = 10171, .value = "7", .maximum = 65535});
  file.save();
  EXPECT_EQ(read(presets::tableNumbers), "note\r\n10158;1;10171;0;65535;\r\n10171;0;7;0;65535;\r\n");
}

}  // namespace
}  // namespace configurator::testing
