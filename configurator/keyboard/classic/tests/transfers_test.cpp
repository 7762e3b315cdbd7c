#include "configurator/configurations/archive.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/classic/tests/keydesk.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using classic::Normal;
using classic::Shift;
using Kind = Fault::Kind;

constexpr auto keysLeftOut = Text{1420};
constexpr auto levelsLeftOut = Text{1304};
constexpr auto accessoryKeysKept = Text{2120};
constexpr auto levelsNotRead = Text{2121};

// In the header of Descr.TAS.
constexpr qsizetype modelOffset = 0, identityOffset = 16, versionOffset = 44, keyCountOffset = 46, layoutOffset = 48,
                    stampOffset = 68;

constexpr auto unusualKey = "0C07";  // parameter and function of a key that no new register has

// The file has a record for each key, then the permission levels, ten to a record. A printer has 84 keys, and numbers
// the last one 340. Of the VELMORA 120's keys, the download reads only 37 to 39.
TEST(KeyDownload, WritesAllKeysOfEachModel) {
  const struct {
    const char* model;
    int keyRecords, levelRecords;  // a printer has gaps between the levels of its keyboards
    int lastKey;                   // its number on the register
    int placeOfLastKey;            // in the file, from 1
  } cases[] = {
      {"VELMORA 240", 96, 0, 96, 96},  {"VELMORA 310", 96, 0, 96, 96},  {"VELMORA 360", 96, 0, 96, 96},
      {"VELMORA 420", 96, 20, 96, 96}, {"VELMORA 150", 42, 10, 42, 42}, {"VELMORA 180", 42, 10, 42, 42},
      {"VELMORA DART", 48, 0, 48, 48}, {"VELMORA 120", 42, 0, 39, 39},  {"QLP60F", 84, 0, 340, 84},
      {"QLP60FX", 84, 0, 340, 84},     {"QLP120FX", 84, 50, 340, 84},
  };
  for (const auto& [model, keyRecords, levelRecords, lastKey, placeOfLastKey] : cases) {
    SCOPED_TRACE(model);
    KeyDesk desk(model);
    desk.setKeysOnRegister(Shift, lastKey, unusualKey);
    ASSERT_EQ(desk.download(), Outcome::done());
    EXPECT_EQ(desk.stored().size(), headerLength + (keyRecords + levelRecords) * recordLength);
    EXPECT_EQ(desk.storedKey(Shift, placeOfLastKey - 1), unusualKey) << "the function of the last key";
  }
}

// Calls check() after a download from each model that has push buttons, and from a printer without its 60 keys.
void checkDownloadFromEachModel(const std::function<void(const KeyDesk& desk)>& check) {
  const struct {
    const char* model;
    bool lacks60Keys = false;
  } cases[] = {{"VELMORA 240"}, {"VELMORA 310"}, {"VELMORA 360"},  {"VELMORA 420"},
               {"VELMORA 150"}, {"VELMORA 180"}, {"VELMORA DART"}, {"VELMORA 120"},
               {"QLP60F"},      {"QLP60FX"},     {"QLP120FX"},     {"QLP120FX", true}};
  for (const auto& [model, lacks60Keys] : cases) {
    SCOPED_TRACE(model + std::string(lacks60Keys ? " without its 60 keys" : ""));
    KeyDesk desk(model);
    if (lacks60Keys)
      desk.ecr.unplug60KeyKeyboard();
    ASSERT_EQ(desk.download(), Outcome::done());
    check(desk);
  }
}

TEST(KeyDownload, NamesTheRegisterInTheHeaderOfTheFile) {
  constexpr qsizetype nameWidth = 16, versionWidth = 2;
  checkDownloadFromEachModel([](const KeyDesk& desk) {
    const platform::Record header(desk.stored().left(headerLength));
    EXPECT_EQ(header.paddedText(modelOffset, nameWidth).trimmed(), desk.session.registerFacts.linkedModel);
    EXPECT_EQ(header.paddedText(identityOffset, nameWidth).trimmed(), desk.session.registerFacts.firmwareVersion);
    EXPECT_EQ(header.paddedText(versionOffset, versionWidth), "01") << "the version of the file's layout";
  });
}

// The stamp in the header of a data file is the time at which the file was made. A checksum of the file follows it.
// ConfInfo.DAT lists the stamps of all files that belong to the configuration.
TEST(KeyDownload, GivesTheFileAChecksumAndEntersItsStampInConfInfo) {
  constexpr int recordOfTheKeyboard = 20;
  checkDownloadFromEachModel([](const KeyDesk& desk) {
    const auto file = platform::RecordFile::load(desk.file("Descr.TAS"));
    EXPECT_TRUE(isIntact(file, stampOffset)) << "the checksum behind the stamp is wrong";
    EXPECT_EQ(readValidityEntry(desk.session.configurationFolder, recordOfTheKeyboard).stamp,
              file.at(0, headerLength).real(stampOffset));
  });
}

// Some registers tell a number for the layout of their keyboard, here 4. The layout of a printer is 03 with both of its
// keyboards, which have 24 and 60 keys, and 01 with the first one alone. For all others it stays blank.
TEST(KeyDownload, WritesTheNumberOfKeysAndTheirLayoutIntoTheHeader) {
  constexpr int layoutParameter = 195;
  constexpr qsizetype layoutWidth = 20;  // padded with blanks
  const struct {
    const char* model;
    int keyCount;
    const char* layout;
    bool lacks60Keys = false;
  } cases[] = {{"VELMORA 240", 96, ""},    {"VELMORA 310", 96, "04"},   {"VELMORA 360", 96, "04"},
               {"VELMORA 420", 96, ""},    {"VELMORA 150", 42, ""},     {"VELMORA 180", 42, ""},
               {"VELMORA DART", 48, ""},   {"VELMORA 120", 42, ""},     {"QLP60F", 24 + 60, "03"},
               {"QLP60FX", 24 + 60, "03"}, {"QLP120FX", 24 + 60, "03"}, {"QLP120FX", 24, "01", true}};
  for (const auto& [model, keyCount, layout, lacks60Keys] : cases) {
    SCOPED_TRACE(QString("%1, %2 keys").arg(model).arg(keyCount).toStdString());
    KeyDesk desk(model);
    desk.ecr.setParameter("number", layoutParameter, "4");
    if (lacks60Keys)
      desk.ecr.unplug60KeyKeyboard();
    ASSERT_EQ(desk.download(), Outcome::done());
    const platform::Record header(desk.stored().left(headerLength));
    EXPECT_EQ(header.word(keyCountOffset), keyCount);
    EXPECT_EQ(header.bytes().mid(layoutOffset, layoutWidth), QByteArray(layout).leftJustified(layoutWidth));
  }
}

// Two models have permission levels, which say who may use a key, in their file, but are not sent them. The outcome and
// the log tell that these were left out. During the upload a counter shows the keys of one keyboard. The last keyboard
// of a printer has 60 keys, numbered 281 to 340.
TEST(KeyUpload, BringsTheKeysOfEachModelToAnotherRegister) {
  const struct {
    const char* model;
    int lastKey, lastCount;  // the last key's number on the register, and what the counter shows at the end
    bool leavesOutLevels = false;
  } cases[] = {
      {"VELMORA 240", 96, 96}, {"VELMORA 310", 96, 96}, {"VELMORA 360", 96, 96},     {"VELMORA 420", 96, 96, true},
      {"VELMORA 150", 42, 42}, {"VELMORA 180", 42, 42}, {"VELMORA DART", 48, 48},    {"VELMORA 120", 39, 39},
      {"QLP60F", 340, 60},     {"QLP60FX", 340, 60},    {"QLP120FX", 340, 60, true},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.model);
    KeyDesk desk(each.model);
    desk.setKeysOnRegister(Shift, each.lastKey, unusualKey);  // so that it differs from a new register
    ASSERT_EQ(desk.download(), Outcome::done());

    Register other(each.model);
    desk.linkTo(other);
    const Outcome outcome = desk.upload();
    EXPECT_TRUE(outcome.isDoneOrAbsent());
    EXPECT_EQ(other.dump().filter("key "), desk.ecr.dump().filter("key "));
    EXPECT_EQ(desk.report.recordCount, each.lastCount);
    EXPECT_EQ(outcome.isIncomplete, each.leavesOutLevels);
    EXPECT_EQ(desk.report.says(desk.session.texts[levelsLeftOut]), each.leavesOutLevels);
    desk.session.link().abort();
  }
}

// This register has 42 keys. Only 37 to 39 can be programmed, and only on the shift layer.
TEST(KeyDownload, MovesOnlyTheThreeFunctionKeysOfTheSmallRegister) {
  constexpr int functionKey = 37, recordOfKey1 = 9, recordOfFunctionKey = recordOfKey1 + functionKey - 1;
  constexpr auto discount = "007A";  // the code of the function, in hexadecimal
  KeyDesk desk("VELMORA 120");
  desk.setKeysOnRegister(Shift, functionKey, discount);
  desk.ecr.forgetCommands();
  desk.download();
  EXPECT_EQ(desk.takeCommands(), QStringList{"read shift functions 37-39"});
  EXPECT_EQ(desk.record(recordOfKey1), "0000 0000 ") << "no function on the normal layer, none on the shift layer";
  EXPECT_EQ(desk.record(recordOfFunctionKey), QByteArray("0000 ") + discount + ' ')
      << "the discount on the shift layer";
  desk.upload();
  EXPECT_EQ(desk.takeCommands(), QStringList{"write shift functions 37-39"});
}

// The 24 keys have the numbers 221 to 244, the 60 keys 281 to 340. The program selects the 60 keys to find out whether
// the printer has them: before it reads any key, and once more when it is their turn, after the 24 keys. The permission
// levels of all keyboards are asked for all the same.
TEST(KeyDownload, ReadsNoFunctionsOfAKeyboardThatThePrinterLacks) {
  const QStringList askForThe60Keys{"select 60 keys"};
  const QStringList readThe24Keys{"select 24 keys",
                                  "read normal states 221-244",
                                  "read shift states 221-244",
                                  "read normal functions 221-232",
                                  "read normal functions 233-244",
                                  "read shift functions 221-232",
                                  "read shift functions 233-244"};
  const QStringList readAllLevels{
      "select 24 keys",     "read normal levels 221-244", "select 24 keys",     "read shift levels 221-244",
      "select 60 keys",     "read normal levels 281-340", "select 60 keys",     "read shift levels 281-340",
      "select PC keyboard", "read normal levels 1-105",   "select PC keyboard", "read shift levels 1-105"};
  KeyDesk desk("QLP120FX");
  desk.ecr.unplug60KeyKeyboard();
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.takeCommands(), askForThe60Keys + readThe24Keys + askForThe60Keys + readAllLevels);
  EXPECT_TRUE(desk.trace().contains("*La tastiera a 60 tasti")) << "the trace file tells that the keyboard is missing";
}

// Descr.TAS has a record for each of the 24 keys, then for each of the 60 keys, then six that are never used. The
// levels of the 24 keys follow, ten to a record: three records for each layer.
TEST(KeyDownload, LeavesAGapForAKeyboardThatThePrinterLacks) {
  constexpr qsizetype gap = headerLength + 24 * recordLength, gapLength = (60 + 6) * recordLength;
  constexpr qsizetype levelsOfALayer = 3 * recordLength;
  constexpr int firstOf24Keys = 221, shiftLayer = 2;  // on the register
  constexpr auto shiftLevels = "012012012012012012012222";
  KeyDesk desk("QLP120FX");
  desk.ecr.memory().keys.write(simulator::Keys::Level, shiftLayer, firstOf24Keys, 24, shiftLevels);
  desk.ecr.unplug60KeyKeyboard();
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.stored().mid(gap, gapLength), QByteArray(gapLength, '\0'));
  const QByteArray levels = desk.stored().mid(gap + gapLength, 2 * levelsOfALayer);
  EXPECT_EQ(levels.last(levelsOfALayer), QByteArray(shiftLevels).leftJustified(levelsOfALayer));
}

// The configuration has the keys of an earlier download. Now the 60-key keyboard is unplugged. Its keys stay in the
// configuration, unless this belongs to another shop.
TEST(KeyDownload, KeepsTheKeysOfAnUnpluggedKeyboard) {
  constexpr int lastKey = 340, indexOfLastKey = 83;
  for (const char* model : {"QLP60F", "QLP60FX", "QLP120FX"}) {
    for (const bool isOtherShop : {false, true}) {
      SCOPED_TRACE(model + std::string(isOtherShop ? ", another shop" : ""));
      KeyDesk desk(model);
      const int taxNumber = desk.session.registerFacts.shopTaxNumberParameterId();
      desk.ecr.setParameter("text", taxNumber, "P.IVA 11111111111");
      desk.setKeysOnRegister(Shift, lastKey, unusualKey);
      ASSERT_EQ(downloadFromRegister(desk.session, {Group::Settings, Group::Keyboard}, desk.report), 0);
      const QByteArray keys = desk.stored().mid(headerLength);
      const QByteArray header = desk.stored().left(stampOffset);
      desk.ecr.unplug60KeyKeyboard();
      if (isOtherShop)
        desk.ecr.setParameter("text", taxNumber, "P.IVA 22222222222");
      desk.linkTo(desk.ecr);
      ASSERT_EQ(downloadFromRegister(desk.session, {Group::Keyboard}, desk.report), 0);
      EXPECT_EQ(desk.stored().mid(headerLength) == keys, !isOtherShop);
      EXPECT_EQ(desk.stored().left(stampOffset) == header, !isOtherShop);
      EXPECT_EQ(desk.storedKey(Shift, indexOfLastKey) == unusualKey, !isOtherShop);
      EXPECT_EQ(desk.report.says(desk.session.texts[accessoryKeysKept]), !isOtherShop);
    }
  }
}

// A new configuration has the keys of the default one, also those of the 60-key keyboard. They stay in it, so that the
// keyboard can be prepared before the shop has it. Most printers have no such keyboard, and their users must not be
// told of it at every transfer.
TEST(KeyTransfers, KeepTheDefaultKeysOfAKeyboardThatThePrinterLacksAndDoNotMentionThem) {
  for (const char* model : {"QLP60F", "QLP60FX", "QLP120FX"}) {
    SCOPED_TRACE(model);
    KeyDesk desk(model);
    ASSERT_EQ(desk.download(), Outcome::done());
    const QString defaultFolder = configurationFolder(defaultConfigurationName(desk.session));
    QDir().mkpath(defaultFolder);
    platform::writeFile(defaultFolder + "/Descr.TAS", desk.stored());
    const QByteArray defaultKeys = desk.stored().mid(headerLength);
    desk.ecr.unplug60KeyKeyboard();
    EXPECT_EQ(desk.download(), Outcome::done());
    EXPECT_EQ(desk.stored().mid(headerLength), defaultKeys);
    EXPECT_EQ(uploadToRegister(desk.session, {Group::Keyboard}, desk.report), 0);
    for (const Text notice : {keysLeftOut, accessoryKeysKept})
      EXPECT_FALSE(desk.report.says(desk.session.texts[notice]));
  }
}

// The register refuses to tell the permission levels of the 24 keys. The configuration keeps those that it has, and
// gets the new levels of the other keyboards.
TEST(KeyDownload, KeepsOnlyTheLevelsThatTheRegisterRefuses) {
  constexpr int firstOf24Keys = 221, firstOf60Keys = 281, normalLayer = 1;
  constexpr int levelsOf24Keys = 99, levelsOf60Keys = 106;  // records
  KeyDesk desk("QLP120FX");
  const auto setLevels = [&desk](char level) {
    simulator::Keys& keys = desk.ecr.memory().keys;
    keys.write(simulator::Keys::Level, normalLayer, firstOf24Keys, 24, QString(24, QLatin1Char(level)));
    keys.write(simulator::Keys::Level, normalLayer, firstOf60Keys, 60, QString(60, QLatin1Char(level)));
  };
  setLevels('1');
  ASSERT_EQ(downloadFromRegister(desk.session, {Group::Keyboard}, desk.report), 0);
  setLevels('2');
  desk.ecr.inject({.command = commandTo("read normal levels", firstOf24Keys), .times = 2});  // it is asked twice
  EXPECT_EQ(downloadFromRegister(desk.session, {Group::Keyboard}, desk.report), RecordsMissing);
  EXPECT_EQ(desk.record(levelsOf24Keys), QByteArray(recordLength, '1'));
  EXPECT_EQ(desk.record(levelsOf60Keys), QByteArray(recordLength, '2'));
}

// This printer has two keyboards, of 24 and of 60 keys. The file comes from a printer without the second one, so it has
// only the 24 keys, and a gap in place of the 60.
TEST(KeyUpload, SendsNothingForTheGapOfAKeyboardThatThePrinterLacked) {
  KeyDesk desk("QLP120FX");
  desk.ecr.unplug60KeyKeyboard();
  ASSERT_EQ(desk.download(), Outcome::done());
  Register complete("QLP120FX");
  desk.linkTo(complete);
  EXPECT_TRUE(desk.upload().isDoneOrAbsent());
  EXPECT_EQ(complete.commands().size(), 3u) << "selects the 24 keys, then writes their two layers";
  desk.session.link().abort();  // before the linked register, `complete`, is destroyed
}

TEST(KeyDownload, KeepsTheOldFileUnlessAllKeysWereRead) {
  constexpr int done = 0, noAnswer = 998;  // result codes
  const struct {
    const char* what;
    Fault fault;
    Outcome outcome;
  } cases[] = {
      {"the states are refused", {Kind::Refuse, commandTo("read shift states"), 7}, Outcome::failed(7)},
      {"the second half of the functions is refused",
       {Kind::Refuse, commandTo("read shift functions", 49), 7},
       Outcome::failed(7)},
      {"the answer is that all went well, but has no keys",
       {Kind::Refuse, commandTo("read normal functions"), done},
       Outcome::failed(noAnswer)},
      {"the answer cannot be read, nor can that to the repeated command",
       {.kind = Kind::Garble, .command = commandTo("read normal levels"), .times = 2},
       Outcome::aborted(noAnswer)},
  };
  KeyDesk desk("VELMORA 420");
  desk.store("old");
  for (const auto& [what, fault, outcome] : cases) {
    desk.ecr.inject(fault);
    EXPECT_EQ(desk.download(), outcome) << what;
    EXPECT_EQ(desk.stored(), "old") << what;
  }
}

// Levels are written only if those of both layers were read.
TEST(KeyDownload, WritesTheKeysWithoutLevelsIfTheRegisterRefusesThoseOfOneLayer) {
  constexpr qsizetype endOfKeys = headerLength + 96 * recordLength;
  KeyDesk desk("VELMORA 420");
  desk.ecr.inject({Kind::Refuse, commandTo("read normal levels"), 7});
  EXPECT_EQ(desk.download(), (Outcome{.kind = Outcome::Kind::Partial, .code = 7, .refusedCount = 1}));
  EXPECT_EQ(desk.report.lines, QStringList{"    7 : " + desk.session.texts[levelsNotRead] + " (96 Tasti)"});
  EXPECT_EQ(desk.takeCommands().last(), "read shift levels 1-96") << "the other layer's levels are asked for as well";
  EXPECT_EQ(desk.stored().size(), endOfKeys);
}

const QStringList commandsWithoutLevels{"write normal functions 1-21", "write shift functions 1-21",
                                        "write normal functions 22-42", "write shift functions 22-42"};
constexpr qsizetype endOf42Keys = headerLength + 42 * recordLength;

// The file has the levels of each layer in records of ten. With 42 keys, eight characters of the last record are blank.
TEST(KeyUpload, SendsTheLevelsOf42KeysAsTheyStandInTheFile) {
  KeyDesk desk("VELMORA 180");
  desk.download();
  const QByteArray padding(8, ' ');
  const QByteArray normalLevels = QByteArray(42, '0') + padding, shiftLevels = QByteArray(42, '1') + padding;
  desk.store(desk.stored().left(endOf42Keys) + normalLevels + shiftLevels);
  desk.ecr.forgetCommands();
  EXPECT_EQ(desk.upload(), Outcome::done());
  EXPECT_EQ(desk.takeCommands(), (commandsWithoutLevels + QStringList{"write normal levels 1-42 " + normalLevels,
                                                                      "write shift levels 1-42 " + shiftLevels}));
}

TEST(KeyUpload, SendsTheLevelsOfTheShiftLayerAfterThoseOfTheNormalLayerWereRefused) {
  KeyDesk desk("VELMORA 180");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, commandTo("write normal levels")});
  EXPECT_EQ(desk.upload().refusedCount, 1);
  EXPECT_TRUE(desk.takeCommands().last().startsWith("write shift levels"));
}

// The trace file names the layer, N or S, and the routine that uploads the keys.
TEST(KeyUpload, TracesWhichLevelsTheRegisterRefused) {
  constexpr auto normalLayerInUpload = " (N) (TransdaFile_TAS).";
  KeyDesk desk("VELMORA 180");
  desk.download();
  desk.ecr.inject({Kind::Refuse, commandTo("write normal levels")});
  desk.upload();
  EXPECT_TRUE(desk.trace().contains(normalLayerInUpload));
}

// The levels of the 42 keys take up 50 characters for each layer, behind the records of the keys.
TEST(KeyUpload, SendsNoLevelsThatTheFileLacks) {
  constexpr qsizetype levelsLength = 2 * 50;
  KeyDesk desk("VELMORA 180");
  desk.download();
  desk.ecr.forgetCommands();
  const QByteArray withoutLevels = desk.stored().left(endOf42Keys);
  for (const auto& [name, inPlaceOfLevels] : {std::pair{"nothing", QByteArray()},
                                              {"blanks", QByteArray(levelsLength, ' ')},
                                              {"zero bytes", QByteArray(levelsLength, '\0')}}) {
    SCOPED_TRACE(name);
    desk.store(withoutLevels + inPlaceOfLevels);
    EXPECT_EQ(desk.upload(), Outcome::done());
    EXPECT_EQ(desk.takeCommands(), commandsWithoutLevels);
  }
}

// The file has permission levels for the keys of this model, but an upload leaves them out.
TEST(KeyUpload, SendsNoLevelsToTheLargeRegister) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  desk.ecr.forgetCommands();
  desk.upload();
  EXPECT_EQ(desk.takeCommands().filter("levels"), QStringList());
}

// The firmware of the VELMORA 240 lacks the function that programs the VAT number up to release V1.20. A key with that
// function is left empty there.
TEST(KeyUpload, ClearsOnOldFirmwareTheKeyWhoseFunctionItLacks) {
  // Parameter and function of two keys. Function 09 programs the VAT number.
  constexpr auto bothKeys = "0309009A", firstCleared = "0300009A";
  for (const auto& [model, firmware, isCleared] : {std::tuple{"VELMORA 240", "V1.10", true},
                                                   {"VELMORA 240", "V1.20", true},
                                                   {"VELMORA 240", "V1.30", false},
                                                   {"VELMORA 360", "V1.20", false}}) {
    SCOPED_TRACE(QString("%1 %2").arg(model, firmware).toStdString());
    KeyDesk desk(model);
    desk.setKeysOnRegister(Shift, 1, bothKeys);
    desk.download();
    desk.session.registerFacts.firmwareVersion = firmware;
    EXPECT_EQ(desk.upload(), (Outcome{.isIncomplete = isCleared}));
    EXPECT_EQ(desk.report.says("tasto lasciato vuoto : Prog. P.IVA"), isCleared);
    EXPECT_EQ(desk.keysOnRegister(Shift, 1, 2), isCleared ? firstCleared : bothKeys);
    EXPECT_EQ(desk.storedKey(Shift, 0), "0309") << "the file keeps the function";
  }
}

// The keys of a layer are sent in two blocks. The register refuses one block twice, and is not sent it a third time.
TEST(KeyUpload, RepeatsARefusedBlockOnce) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.inject({.kind = Kind::Refuse, .command = commandTo("write shift functions", 1), .times = 2});
  desk.upload();
  EXPECT_EQ(desk.takeCommands(),
            (QStringList{"write normal functions 1-48", "write shift functions 1-48", "write shift functions 1-48",
                         "write normal functions 49-96", "write shift functions 49-96"}));
}

// The file of a model that reports no layout code may have a meaningless one.
TEST(KeyUpload, LogsARefusedLayoutCodeOfAModelThatReportsIt) {
  constexpr int refusal = 5;  // a result code
  for (const auto& [model, isLogged] : {std::pair{"VELMORA 310", true}, {"VELMORA 240", false}}) {
    KeyDesk desk(model);
    desk.download();
    desk.store(desk.stored().replace(layoutOffset, 2, "04"));
    desk.ecr.inject({Kind::Refuse, devices::encodeCall({"APP", "WriteNumber", "195"}), refusal});
    EXPECT_EQ(desk.upload().refusedCount, isLogged) << model;
    const QString line = "    5" + desk.session.texts[words::recordNotWritten] + "(LAYOUT)";
    EXPECT_EQ(desk.report.lines, isLogged ? QStringList{line} : QStringList()) << model;
  }
  // The settings have the layout code too.
  for (const Groups& groups : {Groups{Group::Settings}, {Group::Settings, Group::Keyboard}, {Group::Keyboard}}) {
    KeyDesk desk("VELMORA 310");
    desk.ecr.setParameter("number", 195, "4");
    ASSERT_EQ(downloadFromRegister(desk.session, groups, desk.report), 0);
    desk.report.lines.clear();
    desk.ecr.inject({Kind::Refuse, devices::encodeCall({"APP", "WriteNumber", "195"}), refusal, always});
    EXPECT_EQ(uploadToRegister(desk.session, groups, desk.report), RecordsMissing);
    EXPECT_EQ(desk.report.lines.filter("    5 : ").size(), 1) << desk.report.lines.join(u'\n').toStdString();
  }
}

// A refused block is sent once more. The user only hears of it if the register refuses it again.
TEST(KeyUpload, ReportsABlockThatWasRefusedTwice) {
  constexpr int refusal = 5;  // a result code
  KeyDesk desk("VELMORA 240");
  desk.download();
  const QByteArray firstShiftBlock = commandTo("write shift functions", 1);
  desk.ecr.inject({.kind = Kind::Refuse, .command = firstShiftBlock, .value = refusal, .times = 1});
  EXPECT_EQ(desk.upload(), Outcome::done());
  EXPECT_EQ(desk.report.lines, QStringList());

  desk.ecr.inject({.kind = Kind::Refuse, .command = firstShiftBlock, .value = refusal, .times = 2});
  EXPECT_EQ(desk.upload(), (Outcome{.kind = Outcome::Kind::Partial, .code = refusal, .refusedCount = 1}));
  EXPECT_EQ(desk.report.lines,
            QStringList{"    5" + desk.session.texts[words::recordNotWritten] + "(1 -48) pagina SHIFT"});
}

// A refused block of keys is sent once more, and here the register takes it then. The trace file tells of the first
// attempt all the same.
TEST(KeyUpload, TracesABlockThatWasRefusedOnlyOnce) {
  constexpr int refusal = 5;  // a result code
  KeyDesk desk("VELMORA 240");
  desk.download();
  desk.ecr.inject({Kind::Refuse, commandTo("write shift functions", 1), refusal});
  desk.upload();
  EXPECT_TRUE(desk.trace().contains(" 5 in scrittura record (1-48) pagina SHIFT"));
}

// Within a transfer, a line that drops ends the program: the register is half loaded.
TEST(KeyUpload, EndsTheProgramIfTheLineDropsWhileABlockIsRepeated) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  const QByteArray firstShiftBlock = commandTo("write shift functions", 1);
  desk.ecr.inject({Kind::Refuse, firstShiftBlock});
  desk.ecr.inject({Kind::DropLine, firstShiftBlock});
  desk.session.isTransferring = true;  // as in every upload that the user starts
  expectBox("");                       // any message
  EXPECT_THROW(desk.upload(), platform::ProgramEnded);
}

// The printer refuses the last but one command. Any other register would get that command once more.
TEST(KeyUpload, DoesNotRepeatABlockThatAPrinterRefuses) {
  constexpr int refusal = 5;  // a result code
  KeyDesk desk("QLP60F");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, commandTo("write normal functions", 311), refusal});
  EXPECT_EQ(desk.upload().refusedCount, 1);
  EXPECT_EQ(desk.takeCommands(),
            (QStringList{"select 24 keys", "write normal functions 221-244", "write shift functions 221-244",
                         "select 60 keys", "write normal functions 281-310", "write shift functions 281-310",
                         "write normal functions 311-340", "write shift functions 311-340"}));
  EXPECT_EQ(desk.report.lines,
            QStringList{"   5" + desk.session.texts[words::recordNotWritten] + "(31-60) pagina NORM"})
      << "the result code, and the second half of the 60 keys";
}

// The 60 keys were unplugged after the download. The outcome and the log tell that they were left out.
TEST(KeyUpload, SendsNothingToAKeyboardThatThePrinterLacks) {
  KeyDesk desk("QLP60F");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.unplug60KeyKeyboard();
  EXPECT_EQ(desk.upload(), (Outcome{.isIncomplete = true}));
  EXPECT_EQ(desk.report.lines.last(), "    " + desk.session.texts[keysLeftOut]);
  EXPECT_EQ(desk.takeCommands(), (QStringList{"select 24 keys", "write normal functions 221-244",
                                              "write shift functions 221-244", "select 60 keys"}))
      << "the printer refuses to select the 60 keys, so none is written";
}

// There was no download before the upload, so the configuration has no file with the keys.
TEST(KeyUpload, SendsNothingIfTheFileIsMissing) {
  constexpr auto fileNotFound = " 53  (TASTI)";
  for (const char* model : {"VELMORA 240", "VELMORA 120", "QLP60F"}) {
    SCOPED_TRACE(model);
    KeyDesk desk(model);
    EXPECT_FALSE(desk.upload().hasTransferredData());
    EXPECT_TRUE(desk.report.says(fileNotFound));
    EXPECT_EQ(desk.takeCommands(), QStringList());
  }
}

TEST(KeyUpload, SendsNothingOfAnIncompleteFile) {
  constexpr qsizetype key38 = headerLength + 37 * recordLength;  // which each of the models has
  for (const char* model : {"VELMORA 240", "VELMORA 120", "QLP60F"}) {
    KeyDesk desk(model);
    desk.download();
    desk.ecr.forgetCommands();
    EXPECT_TRUE(classic::keyboardMover.isFileComplete(desk.session)) << model;
    const QByteArray whole = desk.stored(), blankKey(recordLength, ' ');
    for (const auto& [damage, content] :
         {std::pair{"the last record is missing", whole.chopped(recordLength)},
          {"only the header is left", whole.left(headerLength)},
          {"a key is blank", QByteArray(whole).replace(key38, recordLength, blankKey)}}) {
      SCOPED_TRACE(QString("%1: %2").arg(model, damage).toStdString());
      desk.store(content);
      EXPECT_FALSE(classic::keyboardMover.isFileComplete(desk.session));
      EXPECT_FALSE(desk.upload().hasTransferredData());
      EXPECT_EQ(desk.takeCommands(), QStringList());
    }
  }
}

}  // namespace
