#include "configurator/core/link.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/presetfile.h"
#include "configurator/settings/transitionfiles.h"
#include "configurator/shell/tests/desk.h"
#include "devices/calls.h"
#include "platform/files.h"

namespace configurator::testing {
namespace {

using Kind = ParameterKind;
using Fault = simulator::Register::Fault;
using platform::RunTimeError;

QByteArray padded(const QByteArray& text, int width) {
  return text.leftJustified(width, ' ');
}

TEST(SettingsFiles, KeepEachKindInItsOwnRecord) {
  const struct {
    Kind kind;
    Parameter parameter;
    qsizetype placeOfThird;
    QByteArray bytes;
  } cases[] = {
      {Kind::Flag, {"1", 0}, 82, "1"},
      {Kind::Date, {"2512", 5}, 100, "2512    5 "},
      {Kind::Text,
       {QString(80, u'x'), 0, true, {}, 24},
       240,
       QByteArray(74, 'x') + QByteArray("\0\0"
                                        "0 \x18\0",
                                        6)},
      {Kind::Number, {"-1", 0, true, -5, 65535}, 120, padded("-1", 14) + "0 \xfb\xff\xff\x7f"},
      {Kind::Register, {"0,5", 12, true, 123, 8}, 120, QByteArray("\0\0\0\0\0\0\xe0\x3f", 8) + "      12128 "},
  };
  for (const auto& [kind, parameter, place, bytes] : cases) {
    ParameterFile file(kind, platform::RecordFile::create({}));
    file.put(3, parameter);
    EXPECT_EQ(file.file().content().mid(place), bytes);
    EXPECT_EQ(file.read(3).value, parameter.value.left(74));
    EXPECT_EQ(file.read(3).code, parameter.code);
    EXPECT_EQ(file.read(4).code, Parameter::Missing);
    EXPECT_THROW(file.setValue(0, "1"), RunTimeError);

    const int places = settingsFile(kind).items;
    file.put(places, parameter);
    for (const int counted : {places, 3}) {  // somebody may want no others to be loaded
      file.setItemCount(counted);
      EXPECT_TRUE(file.isWhole());
    }
    file.put(places + 1, parameter);
    EXPECT_FALSE(file.isWhole());
  }
  EXPECT_EQ(dayMonthSwapped("25122026"), "1225");
  EXPECT_EQ(dayMonthSwapped("123"), "312");
}

TEST(RegisterParameters, TellRefusalFromSilence) {
  Desk desk;
  ASSERT_TRUE(desk.session().link().open({}).accepted);
  const auto store = openParameters(desk.session());
  const Parameter cash = store->read(Kind::Text, 81);
  EXPECT_EQ(cash.value, "CONTANTI");
  EXPECT_EQ(cash.maximum, 18);
  EXPECT_EQ(store->read(Kind::Number, 699).code, Parameter::Missing);

  const QByteArray read = devices::encodeCall({"APP", "ReadText"});
  desk.session().link().parameters.setTimeout(400);
  desk.ecr.inject({Fault::Kind::Refuse, read, 12});
  EXPECT_EQ(store->read(Kind::Text, 81).code, 12);
  desk.ecr.inject({Fault::Kind::Silence, read});
  EXPECT_TRUE(store->read(Kind::Text, 81).isOffered());
  desk.ecr.inject({Fault::Kind::Silence, read, 0, 2});
  EXPECT_THROW(store->read(Kind::Text, 81), NoAnswer);
}

class PenDrivePresets : public ::testing::Test {
 protected:
  PenDrivePresets() {
    session.workplace = Workplace::PenDrive;
    write(presets::numbers, "12;A1;0150;0;999;\r\n701;0;5;0;9;\r\n3;0;1;0;9;\r\n\r\n4;0;1;0;65535;\r\nx;y;\r\n");
    write(presets::texts, "82;  BAR;24;\r\n0;NONE;24;\r\n83;VIA\r\n");
    write(presets::flags, "56;1\r\n57;10;\r\n58;;\r\n501;1;\r\n");
    write(presets::dates, "2;2512    ;\r\n19;0101    ;\r\n");
  }
  QString path(const QString& name) const { return session.workFolder + '/' + name; }
  void write(const Preset& preset, const QByteArray& text) { platform::writeFile(path(preset.fileName), text); }
  QByteArray read(const Preset& preset) { return platform::readFile(path(preset.fileName)); }

  Desk desk{"VELMORA 4200"};
  Session& session = desk.session();
};

TEST_F(PenDrivePresets, AreEditedInTransitionFilesAndLoseNoLine) {
  const auto store = openParameters(session);
  const QByteArray numbers = platform::readFile(path("File.AAA"));
  EXPECT_EQ(numbers.size(), 31000 * 20);
  EXPECT_EQ(numbers.left(80), "DB Transizione  " + QByteArray(30, '\0') + "\x18\x79" + QByteArray(32, '\0'));
  EXPECT_EQ(numbers.mid(15 * 20, 20), QByteArray("0150    A1    0 \0\0\xe7\x03", 20));
  EXPECT_EQ(numbers.right(20), padded("0", 14) + QByteArray("3 \1\0\1\0", 6));
  EXPECT_EQ(platform::readFile(path("File.BBB")).mid(999 * 80), padded("", 76) + QByteArray("3 \x18\0", 4));

  EXPECT_EQ(store->write(Kind::Number, 3, "7") + store->write(Kind::Number, 5, "7"), 0);
  EXPECT_EQ(store->write(Kind::Flag, 2, "1") + store->write(Kind::Date, 1, "0605"), 0);
  EXPECT_THROW((void)store->write(Kind::Text, 82, "A;B"), RunTimeError);
  store->save();
  EXPECT_EQ(openParameters(session)->read(Kind::Number, 3).value, "7");

  ASSERT_TRUE(completePresets(session));
  EXPECT_EQ(read(presets::numbers), "701;0;5;0;9;\r\n4;0;1;0;65535;\r\nx;y;\r\n3;0;7;0;9;\r\n12;A1;150;0;999;\r\n");
  EXPECT_EQ(read(presets::texts), "0;NONE;24;\r\n83;VIA\r\n82;  BAR;24;\r\n");
  EXPECT_EQ(read(presets::flags), "56;1\r\n501;1;\r\n2;1;\r\n57;1;\r\n");
  EXPECT_TRUE(read(presets::dates).startsWith("19;0101    ;\r\n1;0605    ;\r\n2;2512    ;\r\n3;    ;\r\n"));
  EXPECT_TRUE(read(presets::dates).endsWith("\n18;    ;\r\n"));
  EXPECT_TRUE(session.filesChanged);
  EXPECT_TRUE(platform::filesIn(session.workFolder, "File.*").isEmpty());
}

TEST_F(PenDrivePresets, StayAsTheyWereWhenAConversionFails) {
  const QByteArray numbers = read(presets::numbers);
  ASSERT_TRUE(makeTransitionFiles(session));
  platform::deleteFile(path(presets::dates.fileName));
  EXPECT_FALSE(completePresets(session));
  EXPECT_EQ(read(presets::numbers), numbers);
  EXPECT_TRUE(hasTransitionFiles(session));
  EXPECT_FALSE(session.filesChanged);

  platform::deleteFiles(session.workFolder, "File.*");
  EXPECT_FALSE(makeTransitionFiles(session));
  EXPECT_TRUE(platform::filesIn(session.workFolder, "File.*").isEmpty());
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt").contains(" 53 in routine CONVERTIFILEPERSCUSB (R_LAYOUTSC)."));
}

TEST_F(PenDrivePresets, KeepTheLinesOfOtherWriters) {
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
