#include "configurator/keyboard/touch/storage.h"

#include "configurator/core/commandwords.h"
#include "configurator/core/datawords.h"
#include "configurator/databases/keys/keytransfers.h"
#include "configurator/keyboard/touch/tests/touchdesk.h"
#include "platform/errors.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using namespace configurator::touch;

QByteArray filled(std::initializer_list<std::pair<QByteArray, int>> fields) {
  QByteArray bytes;
  for (const auto& [text, width] : fields)
    bytes += text.leftJustified(width);
  return bytes;
}

TEST(TouchFile, HoldsAKeyAndItsFontByTheRelease) {
  const struct {
    const char* model;
    const char* release;
    const char* size;  // as the register tells it
    const char* wide;
    bool hasFonts;
  } cases[] = {{"VELMORA 4200", "R1.1.0", "11", "9", true},
               {"VELMORA 4200", "R1.0.9", "3", "1", false},
               {"VELMORA 1800", "", "3", "1", false},
               {"VELMORA 1800", "R2.0.0", "11", "9", true},
               {"VELMORA 1800I", "R2.0.0", "11", "9", false}};
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    TouchDesk desk(one.model, QByteArray(one.model).endsWith('I') ? Language::English : Language::Italian);
    desk.session.facts.extendedIdentity = one.release;
    desk.setKey(2, QString("8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;4;Gruppo;%1;2;A;B;C").arg(one.size));
    desk.take(TouchDesk::Files);
    Keyboard keyboard = storageOf(desk.session)->read();
    EXPECT_EQ(keyboard.hasFonts, one.hasFonts);
    Key key = keyboard.key(2);
    key.sizeCode = "1";
    key.font = "2";
    keyboard.apply(2, key);
    keyboard.assign(6, "AF_HomeBtn");
    storageOf(desk.session)->save(keyboard);
    EXPECT_EQ(desk.stored().mid(1680, 240), filled({{"8 AF_ScontoBtn\xb4", 62},
                                                    {"Sconto", 36},
                                                    {"1", 6},
                                                    {"3", 5},
                                                    {"FF0000", 12},
                                                    {"0000FF", 12},
                                                    {"9", 5},
                                                    {"255", 4},
                                                    {"4", 3},
                                                    {"Gruppo", 38},
                                                    {one.wide, 4},
                                                    {"2", 10},
                                                    {QByteArray(43, 0), 43}}));
    EXPECT_EQ(desk.stored().mid(480, 38), filled({{"AF_HomeBtn", 38}}));
    EXPECT_TRUE(desk.lines("Storico.txt").last().contains(desk.text(words::edit) + "DB " + desk.text(words::keyboard)));
  }
}

// An empty field leaves a register's value as it is.
TEST(TouchFile, TakesAwayOnTheRegisterWhatWasTakenAway) {
  TouchDesk desk;
  desk.setKey(3, "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;4;Gruppo;0");
  desk.take(TouchDesk::Files);
  Keyboard keyboard = storageOf(desk.session)->read();
  keyboard.remove(2);
  Key key = keyboard.key(3);
  key.code = "AF_HomeBtn";
  keyboard.apply(3, key);
  keyboard.assign(0, {});
  storageOf(desk.session)->save(keyboard);
  Report report;
  ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
  desk.take(TouchDesk::Files);
  keyboard = storageOf(desk.session)->read();
  EXPECT_EQ(keyboard.firstFreeSlot(), 2);
  EXPECT_EQ(keyboard.additionalFunctions[0], "");
  EXPECT_EQ(desk.keyOnRegister(3), "8;AF_HomeBtn;Sconto;1;3;FF0000;0000FF;9;255;0;;0");
}

TEST(TouchFile, LeavesOnTheRegisterAKeyThatItRefusedToTell) {
  for (const char* release : {"R1.0.9", "R1.1.0"}) {
    TouchDesk desk;
    desk.session.facts.release = desk.session.facts.extendedIdentity = release;
    const QString key = "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;4;Gruppo;3";
    desk.setKey(2, key);
    desk.ecr.inject({Fault::Kind::Refuse, "$4413!0 !2"});
    Report report;
    touchKeysMover.download(desk.session, report);
    storageOf(desk.session)->save(storageOf(desk.session)->read());
    ASSERT_EQ(touchKeysMover.upload(desk.session, report).kind, Outcome::Kind::Done);
    EXPECT_EQ(desk.keyOnRegister(2), key) << release;
  }
}

TEST(TouchStorage, ChangesNothingAfterTheFirstSave) {
  for (const auto storage : {TouchDesk::Files, TouchDesk::PenDrive}) {
    TouchDesk desk;
    desk.setKey(20, "8;AF_DivRomanaBtn;Romana;1;3;FF;F;40;255;0;;5");
    desk.take(storage);
    std::set<QByteArray> results;
    for (int time = 0; time < 3; ++time) {
      storageOf(desk.session)->save(storageOf(desk.session)->read());
      if (storage == TouchDesk::PenDrive) {
        results.insert(desk.stored() + platform::readFile(desk.path("UDMQDescriptorsPresetFile.csv")));
        continue;
      }
      EXPECT_EQ(checkConfiguration(desk.session), 0);
      results.insert(desk.stored().remove(189, 12).remove(38, 6));
    }
    EXPECT_EQ(results.size(), 1U);
  }
}

TEST(TouchFile, WritesThePrinterFlagOnlyAbroadAndWhenItChanged) {
  for (const Language language : {Language::Italian, Language::French}) {
    TouchDesk desk(language == Language::Italian ? "VELMORA 4200" : "VELMORA 4200I", language);
    desk.take(TouchDesk::Files);
    const auto save = [&desk](const char* function) {
      Keyboard keyboard = storageOf(desk.session)->read();
      keyboard.assign(10, function);
      storageOf(desk.session)->save(keyboard);
    };
    writeSealed(desk.session, datafiles::flags, QByteArray(580, '0'));
    const QByteArray before = platform::readFile(desk.file("Descr.FLG"));
    save("AF_ScontoBtn");
    EXPECT_EQ(platform::readFile(desk.file("Descr.FLG")), before);
    save("AF_PrinterOnOffBtn");
    const auto flags = platform::RecordFile::open(desk.file("Descr.FLG"));
    EXPECT_EQ(flags.content().mid(213, 3), language == Language::Italian ? "000" : "010");
    EXPECT_TRUE(isIntact(flags, 68));
  }
}

TEST(TouchPenDrive, KnowsAParameterByItsFirstFieldAndKeepsAllOthers) {
  TouchDesk desk;
  desk.take(TouchDesk::PenDrive);
  QStringList others{"a remark", "110105;10106;32;", "10201;1;10158;0;10160;"};
  for (int id = 11000; id < 11600; ++id)
    others += QString::number(id) + ";x;32;";
  const auto write = [&](const char* name, const QStringList& own) {
    platform::writeLines(desk.path(name), own + others);
  };
  write("UDMQDescriptorsPresetFile.csv",
        {"10106; AF_HomeBtn ;38;", "", "10107;AF_HomeBtn;38;", "10117;AF_ScontoBtn;38;"});
  write("UDMQNumbersPresetFile.csv", {"10158;0;1;0;3;", "10158;0;2;0;3;"});

  const auto storage = storageOf(desk.session);
  Keyboard keyboard = storage->read();
  EXPECT_EQ(keyboard.additionalFunctions.join(u'|'), "|AF_HomeBtn|AF_HomeBtn||||||||");
  keyboard.remove(1);
  keyboard.assign(2, "AF_ScontoBtn");
  keyboard.assign(3, "AF_ScontoBtn");
  storage->save(keyboard);
  const QStringList own{"10106; AF_HomeBtn ;38;", "", "10107;AF_ScontoBtn;38;", "10117;AF_ScontoBtn;38;"};
  EXPECT_EQ(desk.lines("UDMQDescriptorsPresetFile.csv"), own + others + QStringList("10108;AF_ScontoBtn;32;"));
  EXPECT_EQ(desk.lines("DBKeybDesc.csv").first(), "0;;;0;0;000000;000000;0;0;;;0;");
  EXPECT_TRUE(desk.session.filesChanged);

  EXPECT_EQ(storage->readAppearance().kind, 0);
  EXPECT_EQ(storage->readAppearance().theme, 2);
  storage->saveAppearance({14, 3});
  EXPECT_EQ(desk.lines("UDMQNumbersPresetFile.csv"), others << "10158;1;3;0;65535;"
                                                            << "10160;1;14;0;65535;");
  EXPECT_TRUE(desk.session.keysChanged);
}

TEST(TouchStorage, TakesUntoldKeysButNoDamagedOnes) {
  TouchDesk desk;
  desk.ecr.inject({Fault::Kind::Refuse, "$4413!0 !2"});
  Report report;
  touchKeysMover.download(desk.session, report);
  EXPECT_EQ(storageOf(desk.session)->read().firstFreeSlot(), 19) << "the register may have a key in the second slot";
  platform::writeFile(desk.keyFile(), desk.stored().replace(1440 + 133, 1, "x"));
  EXPECT_THROW(storageOf(desk.session)->read(), platform::RunTimeError);

  desk.take(TouchDesk::PenDrive);
  QStringList lines = desk.lines("DBKeybDesc.csv");
  const QString whole = "8;AF_ScontoBtn;Sconto;1;3;FF0000;0000FF;9;255;;;11;";
  const auto readWithout = [&](int lost) {
    lines.last() = whole.chopped(lost);
    platform::writeFile(desk.keyFile(), lines.join("\r\n").toLatin1());
    return storageOf(desk.session)->read();
  };
  EXPECT_EQ(readWithout(0).keys.back().font, "2");
  for (const int lost : {2, 3, 12})
    EXPECT_THROW(readWithout(lost), platform::RunTimeError) << lost;
}

}  // namespace
