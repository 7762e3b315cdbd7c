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

// A record has the value, the register's code and the limits; that of a totalizer has a double and limits in digits.
TEST(SettingsFiles, KeepEachKindInItsOwnRecord) {
  constexpr qsizetype header = 80;
  const struct {
    Kind kind;
    Parameter parameter;
    qsizetype recordLength;
    QByteArray bytes;
  } cases[] = {
      {Kind::Flag, {.value = "1", .code = 0}, 1, "1"},
      {Kind::Date, {.value = "2512", .code = 5}, 10, "2512    5 "},
      {Kind::Text,
       {.value = QString(80, u'x'), .code = 0, .maximum = 24},
       80,
       QByteArray(74, 'x') + QByteArray("\0\0"
                                        "0 \x18\0",
                                        6)},
      {Kind::Number,
       {.value = "-1", .code = 0, .minimum = -5, .maximum = 65535},  // more than two bytes hold
       20,
       padded("-1", 14) + "0 \xfb\xff\xff\x7f"},
      {Kind::Register,
       {.value = "0,5", .code = 12, .minimum = 123, .maximum = 8},  // more than two digits hold
       20,
       QByteArray("\0\0\0\0\0\0\xe0\x3f", 8) + "      12128 "},
  };
  for (const auto& [kind, parameter, recordLength, bytes] : cases) {
    ParameterFile file(kind, platform::RecordFile::create({}));
    file.put(3, parameter);
    EXPECT_EQ(file.file().content().mid(header + 2 * recordLength), bytes);
    EXPECT_EQ(file.read(3).value, parameter.value.left(74));
    EXPECT_EQ(file.read(3).code, parameter.code);
    EXPECT_EQ(file.read(4).code, Parameter::Missing);
    EXPECT_THROW(file.setValue(0, "1"), RunTimeError);
  }
}

// The header of a file counts its items, and may count fewer than it has: somebody may want no others to be loaded.
TEST(SettingsFiles, AreWholeWhenTheyEndBehindTheirLastItem) {
  for (const SettingsFile& layout : settingsFiles()) {
    ParameterFile file(layout.kind, platform::RecordFile::create({}));
    file.put(layout.items, {.value = "1", .code = 0});
    for (const int counted : {layout.items, 3}) {
      file.setItemCount(counted);
      EXPECT_TRUE(file.isWhole());
    }
    file.put(layout.items + 1, {.value = "1", .code = 0});
    EXPECT_FALSE(file.isWhole());
  }
}

TEST(StoredDates, SwapDayAndMonthAndLoseTheYear) {
  EXPECT_EQ(dayMonthSwapped("25122026"), "1225");
  EXPECT_EQ(dayMonthSwapped("123"), "312") << "only the first two digits change their place";
}

TEST(RegisterParameters, AreReadWithTheirLimits) {
  Desk desk;
  ASSERT_TRUE(desk.session().link().open({}).accepted);
  const auto store = openParameters(desk.session());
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
  const auto store = openParameters(desk.session());
  const QByteArray read = devices::encodeCall({"APP", "ReadText"});
  desk.session().link().parameters.setTimeout(400);
  desk.ecr.inject({.kind = Fault::Kind::Refuse, .command = read, .value = 12});
  EXPECT_EQ(store->read(Kind::Text, cash).code, 12);
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = read, .times = 1});
  EXPECT_TRUE(store->read(Kind::Text, cash).isOffered());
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

// While the drive is open, its parameters lie in files with the records of a configuration's: the value, the reserve,
// the code and the limits. Code 3 stands where the drive has no such parameter.
TEST_F(PenDrivePresets, LieInTransitionFilesWhileTheDriveIsOpen) {
  write(presets::numbers, "12;A1;0150;0;999;\r\n");
  const auto store = openParameters(session);
  constexpr qsizetype records = 31000, numberLength = 20, textLength = 80;
  const QByteArray numbers = platform::readFile(path("File.AAA"));
  EXPECT_EQ(numbers.size(), records * numberLength);
  EXPECT_EQ(numbers.left(80), "DB Transizione  " + QByteArray(30, '\0') + "\x18\x79" + QByteArray(32, '\0'))
      << "the header counts the records in two bytes";
  EXPECT_EQ(numbers.mid(80 + 11 * numberLength, numberLength), QByteArray("0150    A1    0 \0\0\xe7\x03", 20));
  EXPECT_EQ(numbers.right(numberLength), padded("0", 14) + QByteArray("3 \1\0\1\0", 6));
  const QByteArray texts = platform::readFile(path("File.BBB"));
  EXPECT_EQ(texts.mid(999 * textLength), padded("", 76) + QByteArray("3 \x18\0", 4));
}

// The parameters that can be edited follow behind all other lines, each with its value now, unless that is empty.
TEST_F(PenDrivePresets, ReturnToTheirFilesBehindTheLinesOfOthers) {
  const struct {
    const Preset& preset;
    QByteArray before, after;
  } cases[] = {
      {presets::numbers, "12;A1;0150;0;999;\r\n701;0;5;0;9;\r\n3;0;1;0;9;\r\n\r\n4;0;1;0;65535;\r\nx;y;\r\n",
       "701;0;5;0;9;\r\n4;0;1;0;65535;\r\nx;y;\r\n3;0;7;0;9;\r\n12;A1;150;0;999;\r\n"},
      {presets::texts, "82;  BAR;24;\r\n0;NONE;24;\r\n83;VIA\r\n", "0;NONE;24;\r\n83;VIA\r\n82;  BAR;24;\r\n"},
      {presets::flags, "56;1\r\n57;10;\r\n58;;\r\n501;1;\r\n", "56;1\r\n501;1;\r\n2;1;\r\n57;1;\r\n"},
  };
  for (const auto& [preset, before, after] : cases)
    write(preset, before);
  const auto store = openParameters(session);
  EXPECT_EQ(store->write(Kind::Number, 3, "7"), 0);
  EXPECT_EQ(store->write(Kind::Number, 5, "7"), 0);  // which the drive does not have
  EXPECT_EQ(store->write(Kind::Flag, 2, "1"), 0);
  store->save();
  EXPECT_EQ(openParameters(session)->read(Kind::Number, 3).value, "7");

  ASSERT_TRUE(completePresets(session));
  for (const auto& [preset, before, after] : cases)
    EXPECT_EQ(read(preset), after);
  EXPECT_TRUE(session.filesChanged);
  EXPECT_TRUE(platform::filesIn(session.workFolder, "File.*").isEmpty());
}

TEST_F(PenDrivePresets, TellTheRegisterEveryDateOfAHolidayAlsoTheEmptyOnes) {
  write(presets::dates, "2;2512    ;\r\n19;0101    ;\r\n");  // the holidays' dates are 1 to 18
  const auto store = openParameters(session);
  EXPECT_EQ(store->write(Kind::Date, 1, "0605"), 0);
  store->save();
  ASSERT_TRUE(completePresets(session));
  EXPECT_TRUE(read(presets::dates).startsWith("19;0101    ;\r\n1;0605    ;\r\n2;2512    ;\r\n3;    ;\r\n"));
  EXPECT_TRUE(read(presets::dates).endsWith("\n18;    ;\r\n"));
}

TEST_F(PenDrivePresets, TakeNoTextWithTheSeparatorOfTheirLines) {
  EXPECT_THROW((void)openParameters(session)->write(Kind::Text, 82, "A;B"), RunTimeError);
}

TEST_F(PenDrivePresets, StayAsTheyWereWhenTheyCannotAllBeConvertedBack) {
  const QByteArray numbers = read(presets::numbers);
  ASSERT_TRUE(makeTransitionFiles(session));
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(completePresets(session));
  EXPECT_EQ(read(presets::numbers), numbers);
  EXPECT_TRUE(hasTransitionFiles(session));
  EXPECT_FALSE(session.filesChanged);
}

TEST_F(PenDrivePresets, LeaveNoTransitionFilesWhenOneOfThemIsMissing) {
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(makeTransitionFiles(session));
  EXPECT_TRUE(platform::filesIn(session.workFolder, "File.*").isEmpty());
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(" 53 in routine CONVERTIFILEPERSCUSB (R_LAYOUTSC)."));
}

// The parameters 10171 to 10270 are replaced. The line that begins with 10158 only has such a number as its value.
TEST_F(PenDrivePresets, ReplaceOnlyTheLinesOfTheirOwnParameters) {
  write(presets::tableNumbers, "10171;0;3;0;65535;\r\n\r\nnote\r\n10158;1;10171;0;65535;\r\n10172;0;4\r\n");
  PresetFile file = PresetFile::open(session, presets::tableNumbers);
  EXPECT_EQ(file.find(10171)->value, "3");
  EXPECT_EQ(file.find(10171)->maximum, 65535);
  EXPECT_EQ(file.find(10172)->value, "4");
  EXPECT_FALSE(file.find(10173));
  file.remove(10171, 10270);
  file.append({.id = 10171, .value = "7", .maximum = 65535});
  file.save();
  EXPECT_EQ(read(presets::tableNumbers), "note\r\n10158;1;10171;0;65535;\r\n10171;0;7;0;65535;\r\n");
}

}  // namespace
}  // namespace configurator::testing
