#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/classic/tests/keydesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using classic::Normal;
using classic::Shift;
using Kind = Fault::Kind;

constexpr auto keysLeftOut = Text{1420};
constexpr auto levelsLeftOut = Text{1304};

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
    EXPECT_EQ(desk.storedKey(Shift, placeOfLastKey - 1), unusualKey);
  }
}

// Some registers tell a number for the layout of their keyboard, here 4. The layout of a printer is 03 with both of its
// keyboards, which have 24 and 60 keys, and 01 with the first one alone.
TEST(KeyDownload, WritesAHeaderAboutTheRegisterAndItsKeyboard) {
  constexpr int layoutNumber = 195, validityRecord = 20;
  constexpr qsizetype nameWidth = 16;
  const struct {
    const char* model;
    int keyCount;
    const char* layout;
    bool isMissingAKeyboard = false;
  } cases[] = {{"VELMORA 240", 96, "  "},  {"VELMORA 310", 96, "04"},   {"VELMORA 360", 96, "04"},
               {"VELMORA 420", 96, "  "},  {"VELMORA 150", 42, "  "},   {"VELMORA 180", 42, "  "},
               {"VELMORA DART", 48, "  "}, {"VELMORA 120", 42, "  "},   {"QLP60F", 24 + 60, "03"},
               {"QLP60FX", 24 + 60, "03"}, {"QLP120FX", 24 + 60, "03"}, {"QLP120FX", 24, "01", true}};
  for (const auto& [model, keyCount, layout, isMissingAKeyboard] : cases) {
    SCOPED_TRACE(QString("%1, %2 keys").arg(model).arg(keyCount).toStdString());
    KeyDesk desk(model);
    desk.ecr.setParameter("number", layoutNumber, "4");
    if (isMissingAKeyboard)
      desk.ecr.unplugKeyboard();  // the one with 60 keys
    ASSERT_EQ(desk.download(), Outcome::done());
    const auto file = platform::RecordFile::open(desk.file("Descr.TAS"));
    const platform::Record header = file.at(0, headerLength);
    EXPECT_EQ(header.paddedText(modelOffset, nameWidth).trimmed(), desk.session.facts.linkedModel);
    EXPECT_EQ(header.paddedText(identityOffset, nameWidth).trimmed(), desk.session.facts.identity);
    EXPECT_EQ(header.paddedText(versionOffset, 2), "01");
    EXPECT_EQ(header.word(keyCountOffset), keyCount);
    EXPECT_EQ(header.bytes().mid(layoutOffset, 20), layout + QByteArray(18, ' '));
    EXPECT_TRUE(isIntact(file, stampOffset));
    EXPECT_EQ(readValidityEntry(desk.session.configurationFolder, validityRecord).stamp, header.real(stampOffset))
        << "ConfInfo.DAT has the stamps of all files that belong to the configuration";
  }
}

// The counter counts the keys of one keyboard. The last keyboard of a printer has 60 keys, numbered 281 to 340.
TEST(KeyUpload, BringsTheKeysOfEachModelToAnotherRegister) {
  const struct {
    const char* model;
    int lastKey, lastCount;        // the last key's number on the register, and what the counter shows at the end
    bool leavesOutLevels = false;  // the file has them, and the model is not sent any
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
    EXPECT_TRUE(outcome.isComplete());
    EXPECT_EQ(outcome.hasLeftOut, each.leavesOutLevels);
    EXPECT_EQ(desk.report.says(desk.session.texts[levelsLeftOut]), each.leavesOutLevels);
    EXPECT_EQ(desk.report.counted, each.lastCount);
    EXPECT_EQ(other.dump().filter("key "), desk.ecr.dump().filter("key "));
    desk.session.link().closeLocally();
  }
}

TEST(KeyDownload, MovesOnlyTheThreeFunctionKeysOfTheSmallRegister) {
  KeyDesk desk("VELMORA 120");
  desk.download();
  EXPECT_EQ(desk.takeCommands(), QStringList{"read shift functions 37-39"});
  EXPECT_EQ(desk.record(9), "0000 0000 ");   // key 1: no function on the normal layer, none on the shift layer
  EXPECT_EQ(desk.record(45), "0000 007A ");  // key 37
  desk.upload();
  EXPECT_EQ(desk.takeCommands(), QStringList{"write shift functions 37-39"});
}

// The 24 keys have the numbers 221 to 244, the 60 keys 281 to 340. The levels of all keyboards are asked for all the
// same: a refusal leaves out those of its keyboard.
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
  desk.ecr.unplugKeyboard();  // the one with 60 keys
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.takeCommands(), askForThe60Keys + readThe24Keys + askForThe60Keys + readAllLevels);
  EXPECT_TRUE(desk.trace().contains("*La tastiera a 60 tasti"));
}

// Descr.TAS has a record for each of the 24 keys, then for each of the 60 keys, then six that are never used. The
// levels of the 24 keys follow: three records for each layer.
TEST(KeyDownload, LeavesAGapForAKeyboardThatThePrinterLacks) {
  constexpr qsizetype gap = headerLength + 24 * recordLength, gapLength = (60 + 6) * recordLength;
  KeyDesk desk("QLP120FX");
  desk.ecr.unplugKeyboard();  // the one with 60 keys
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.stored().mid(gap, gapLength), QByteArray(gapLength, '\0'));
  const QByteArray levels = desk.stored().mid(gap + gapLength);
  EXPECT_EQ(levels.size(), (3 + 3) * recordLength);
  EXPECT_TRUE(levels.endsWith("2222      ")) << "the last four of the 24 keys, on the shift layer";
}

TEST(KeyUpload, SendsNothingForTheGapOfAKeyboardThatThePrinterLacked) {
  KeyDesk desk("QLP120FX");
  desk.ecr.unplugKeyboard();  // the one with 60 keys
  ASSERT_EQ(desk.download(), Outcome::done());
  Register complete("QLP120FX");
  desk.linkTo(complete);
  EXPECT_TRUE(desk.upload().isComplete());
  EXPECT_EQ(complete.commands().size(), 3u) << "selects the 24 keys, then writes their two layers";
  desk.session.link().closeLocally();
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
       Outcome::brokenOff(noAnswer)},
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
  desk.ecr.inject({Kind::Refuse, commandTo("read normal levels")});
  EXPECT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.takeCommands().last(), "read shift levels 1-96") << "the other layer's levels are asked for as well";
  EXPECT_EQ(desk.stored().size(), endOfKeys);
}

const QStringList uploadOf42Keys{"write normal functions 1-21", "write shift functions 1-21",
                                 "write normal functions 22-42", "write shift functions 22-42"};
constexpr qsizetype endOf42Keys = headerLength + 42 * recordLength;

TEST(KeyUpload, SendsTheLevelsOf42KeysAsTheyStandInTheFile) {
  KeyDesk desk("VELMORA 180");
  desk.download();
  const QByteArray padding(8, ' ');
  const QByteArray normalLevels = QByteArray(42, '0') + padding, shiftLevels = QByteArray(42, '1') + padding;
  desk.store(desk.stored().left(endOf42Keys) + normalLevels + shiftLevels);
  desk.ecr.forgetCommands();
  EXPECT_EQ(desk.upload(), Outcome::done());
  EXPECT_EQ(desk.takeCommands(), (uploadOf42Keys + QStringList{"write normal levels 1-42 " + normalLevels,
                                                               "write shift levels 1-42 " + shiftLevels}));
}

TEST(KeyUpload, SendsTheLevelsOfTheOtherLayerAfterARefusal) {
  KeyDesk desk("VELMORA 180");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, commandTo("write normal levels")});
  EXPECT_EQ(desk.upload().refused, 1);
  EXPECT_TRUE(desk.takeCommands().last().startsWith("write shift levels"));
  EXPECT_TRUE(desk.trace().contains(" (N) (TransdaFile_TAS).")) << "the normal layer, refused in an upload";
}

TEST(KeyUpload, SendsNoLevelsThatTheFileLacks) {
  KeyDesk desk("VELMORA 180");
  desk.download();
  desk.ecr.forgetCommands();
  const QByteArray withoutLevels = desk.stored().left(endOf42Keys);
  for (const QByteArray& inTheirPlace : {QByteArray(), QByteArray(100, ' '), QByteArray(100, '\0')}) {
    desk.store(withoutLevels + inTheirPlace);
    EXPECT_EQ(desk.upload(), Outcome::done());
    EXPECT_EQ(desk.takeCommands(), uploadOf42Keys);
  }
}

TEST(KeyUpload, SendsNoLevelsToTheLargeRegister) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  desk.ecr.forgetCommands();
  desk.upload();
  EXPECT_EQ(desk.takeCommands().filter("levels"), QStringList());
}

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
    desk.session.facts.identity = firmware;
    EXPECT_EQ(desk.upload(), (Outcome{.hasLeftOut = isCleared}));
    EXPECT_EQ(desk.report.says("tasto lasciato vuoto : Prog. P.IVA"), isCleared);
    EXPECT_EQ(desk.keysOnRegister(Shift, 1, 2), isCleared ? firstCleared : bothKeys);
    EXPECT_EQ(desk.storedKey(Shift, 0), "0309") << "the file keeps the function";
  }
}

TEST(KeyUpload, RepeatsARefusedBlockOnce) {
  constexpr int refusal = 5;  // a result code
  KeyDesk desk("VELMORA 240");
  desk.download();
  const QByteArray firstShiftBlock = commandTo("write shift functions", 1);
  desk.ecr.inject({Kind::Refuse, firstShiftBlock, refusal});
  EXPECT_EQ(desk.upload(), Outcome::done());
  EXPECT_TRUE(desk.report.lines.isEmpty());
  EXPECT_TRUE(desk.trace().contains(" 5 in scrittura record (1-48) pagina SHIFT"));

  desk.ecr.forgetCommands();
  desk.ecr.inject({.kind = Kind::Refuse, .command = firstShiftBlock, .value = refusal, .times = 2});
  EXPECT_EQ(desk.upload(), (Outcome{.kind = Outcome::Kind::Refused, .code = refusal, .refused = 1}));
  EXPECT_EQ(desk.report.lines,
            QStringList{"    5" + desk.session.texts[words::recordNotWritten] + "(1 -48) pagina SHIFT"});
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
    EXPECT_EQ(desk.upload().refused, isLogged) << model;
    const QString line = "    5" + desk.session.texts[words::recordNotWritten] + "(LAYOUT)";
    EXPECT_EQ(desk.report.lines, isLogged ? QStringList{line} : QStringList()) << model;
  }
}

TEST(KeyUpload, EndsTheProgramIfTheLineDropsWhileABlockIsRepeated) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  const QByteArray firstShiftBlock = commandTo("write shift functions", 1);
  desk.ecr.inject({Kind::Refuse, firstShiftBlock});
  desk.ecr.inject({Kind::DropLine, firstShiftBlock});
  desk.session.isTransferring = true;
  expectBox("");  // any message
  EXPECT_THROW(desk.upload(), platform::ProgramEnded);
}

TEST(KeyUpload, DoesNotRepeatABlockThatAPrinterRefuses) {
  constexpr int refusal = 5;  // a result code
  KeyDesk desk("QLP60F");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, commandTo("write normal functions", 311), refusal});
  EXPECT_EQ(desk.upload().refused, 1);
  EXPECT_EQ(desk.takeCommands(),
            (QStringList{"select 24 keys", "write normal functions 221-244", "write shift functions 221-244",
                         "select 60 keys", "write normal functions 281-310", "write shift functions 281-310",
                         "write normal functions 311-340", "write shift functions 311-340"}));
  EXPECT_EQ(desk.report.lines,
            QStringList{"   5" + desk.session.texts[words::recordNotWritten] + "(31-60) pagina NORM"})
      << "the result code, and the second half of the 60 keys";
}

TEST(KeyUpload, SendsNothingToAKeyboardThatThePrinterLacks) {
  KeyDesk desk("QLP60F");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.unplugKeyboard();  // the one with 60 keys
  EXPECT_EQ(desk.upload(), (Outcome{.hasLeftOut = true}));
  EXPECT_EQ(desk.report.lines.last(), "    " + desk.session.texts[keysLeftOut]);
  EXPECT_EQ(desk.takeCommands(), (QStringList{"select 24 keys", "write normal functions 221-244",
                                              "write shift functions 221-244", "select 60 keys"}))
      << "the printer refuses to select the 60 keys, so none is written";
}

TEST(KeyUpload, SendsNothingOfAFileThatIsMissingOrIncomplete) {
  constexpr qsizetype key38 = headerLength + 37 * recordLength;  // which each of the models has
  for (const char* model : {"VELMORA 240", "VELMORA 120", "QLP60F"}) {
    KeyDesk desk(model);
    EXPECT_FALSE(desk.upload().hasTransferredData());
    EXPECT_TRUE(desk.report.says(" 53  (TASTI)"));  // file not found
    desk.download();
    desk.ecr.forgetCommands();
    const QByteArray whole = desk.stored();
    EXPECT_TRUE(classic::keyboardMover.isFileComplete(desk.session));
    const QByteArray withoutLastRecord = whole.chopped(recordLength), onlyHeader = whole.left(headerLength);
    const QByteArray withBlankKey = QByteArray(whole).replace(key38, recordLength, QByteArray(recordLength, ' '));
    for (const QByteArray& damaged : {withoutLastRecord, onlyHeader, withBlankKey}) {
      desk.store(damaged);
      EXPECT_FALSE(classic::keyboardMover.isFileComplete(desk.session)) << model;
      EXPECT_FALSE(desk.upload().hasTransferredData()) << model;
    }
    EXPECT_EQ(desk.takeCommands(), QStringList());
  }
}

}  // namespace
