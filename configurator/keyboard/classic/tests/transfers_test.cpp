#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/messages.h"
#include "configurator/keyboard/classic/tests/keydesk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Fault::Kind;

TEST(KeyDownload, WritesEachModelsFileWhichBringsItsKeysToAnotherRegister) {
  const struct {
    const char* model;
    qsizetype length;
    int keyRecords;
    const char* layout;
    int lastKey, lastRecord, counted;
  } cases[] = {
      {"VELMORA 240", 1040, 96, "  ", 96, 104, 96}, {"VELMORA 310", 1040, 96, "04", 96, 104, 96},
      {"VELMORA 360", 1040, 96, "04", 96, 104, 96}, {"VELMORA 420", 1240, 96, "  ", 96, 104, 96},
      {"VELMORA 150", 600, 42, "  ", 42, 50, 42},   {"VELMORA 180", 600, 42, "  ", 42, 50, 42},
      {"VELMORA DART", 560, 48, "  ", 48, 56, 48},  {"VELMORA 120", 500, 42, "  ", 39, 47, 39},
      {"QLP60F", 920, 84, "03", 340, 92, 60},       {"QLP60FX", 920, 84, "03", 340, 92, 60},
      {"QLP120FX", 1420, 84, "03", 340, 92, 60},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.model);
    KeyDesk desk(each.model);
    desk.ecr.setParameter("number", 195, "4");
    desk.session.link().parameters.writeKeys(2, each.lastKey, 1, "0C07");
    ASSERT_EQ(desk.download(), Outcome::done());
    const auto file = platform::RecordFile::open(desk.file("Descr.TAS"));
    const platform::Record header = file.at(0, 80);
    EXPECT_EQ(file.size(), each.length);
    EXPECT_EQ(header.text(0, 16).trimmed(), desk.session.facts.linkedModel);
    EXPECT_EQ(header.text(16, 16).trimmed(), desk.session.facts.identity);
    EXPECT_EQ(header.text(44, 2), "01");
    EXPECT_EQ(header.word(46), each.keyRecords);
    EXPECT_EQ(header.bytes().mid(48, 20), each.layout + QByteArray(18, ' '));
    EXPECT_TRUE(isIntact(file, 68));
    EXPECT_EQ(readValidity(desk.session.configurationFolder, 20).stamp, header.real(68));
    EXPECT_EQ(desk.record(each.lastRecord).mid(5, 4), "0C07");

    Register other(each.model);
    desk.open(other);
    const Outcome outcome = desk.upload();
    EXPECT_TRUE(outcome.isComplete());
    const bool keepsLevels = QStringList{"VELMORA 420", "QLP120FX"}.contains(each.model);
    EXPECT_EQ(outcome.hasLeftOut, keepsLevels);
    EXPECT_EQ(desk.report.says(desk.session.texts[Text{1304}]), keepsLevels);
    EXPECT_EQ(desk.report.counted, each.counted);
    EXPECT_EQ(other.dump().filter("key "), desk.ecr.dump().filter("key "));
    desk.session.link().drop();
  }
}

TEST(KeyDownload, KeepsOnlyTheThreeKeysOfTheSmallRegister) {
  KeyDesk desk("VELMORA 120");
  desk.download();
  EXPECT_EQ(desk.takeCommands(), QStringList{"ReadKeys2 2 37 3"});
  EXPECT_EQ(desk.record(9), "0000 0000 ");
  EXPECT_EQ(desk.record(45), "0000 007A ");
  desk.upload();
  EXPECT_EQ(desk.takeCommands(), QStringList{"WriteKeys 2 37 3"});
}

TEST(KeyDownload, LeavesAGapForAKeyboardThatThePrinterLacks) {
  KeyDesk desk("QLP120FX");
  desk.ecr.unplugKeyboard();
  ASSERT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.takeCommands().join(u'|'),
            "QueryKeys 3|QueryKeys 2|ReadKeys 1 221 24|ReadKeys 2 221 24|ReadKeys2 1 221 12|ReadKeys2 1 233 12|"
            "ReadKeys2 2 221 12|ReadKeys2 2 233 12|QueryKeys 3|"
            "QueryKeys 2|$1091!6!1#221\"24|QueryKeys 2|$1091!6!2#221\"24|"
            "QueryKeys 3|$1091!6!1#281\"60|QueryKeys 3|$1091!6!2#281\"60|"
            "QueryKeys 1|$1091!6!1!1#105|QueryKeys 1|$1091!6!2!1#105");
  EXPECT_EQ(desk.stored().mid(46, 4), QByteArray("\x18\0"
                                                 "01",
                                                 4));
  EXPECT_EQ(desk.stored().mid(320, 660), QByteArray(660, '\0'));
  EXPECT_EQ(desk.record(104), "2222      ");
  EXPECT_EQ(desk.stored().size(), 1040);
  EXPECT_TRUE(desk.trace().contains("*La tastiera a 60 tasti"));

  Register complete("QLP120FX");
  desk.open(complete);
  EXPECT_TRUE(desk.upload().isComplete());
  EXPECT_EQ(complete.commands().size(), 3u);  // the table and its two layers; the gap is no keyboard
  desk.session.link().drop();
}

TEST(KeyDownload, KeepsTheOldFileUnlessAllKeysWereRead) {
  KeyDesk desk("VELMORA 420");
  desk.store("old");
  for (const QByteArray& call : {callOf({"ReadKeys", "2"}), callOf({"ReadKeys2", "2", "49"})}) {
    desk.ecr.inject({Kind::Refuse, call, 7});
    EXPECT_EQ(desk.download(), Outcome::failed(7));
  }
  desk.ecr.inject({Kind::Refuse, callOf({"ReadKeys2"}), 0});  // "done", but without the keys
  EXPECT_FALSE(desk.download().hasMoved());
  desk.ecr.inject({Kind::Garble, "$1091", 0, 2});
  EXPECT_EQ(desk.download().kind, Outcome::Kind::BrokenOff);
  EXPECT_EQ(desk.stored(), "old");

  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, "$1091!6!1"});
  EXPECT_EQ(desk.download(), Outcome::done());
  EXPECT_EQ(desk.takeCommands().last(), "$1091!6!2!1\"96");
  EXPECT_EQ(desk.stored().size(), 1040);
}

TEST(KeyUpload, SendsLevelsToTheModelsWith42KeysOnly) {
  KeyDesk desk("VELMORA 180");
  desk.download();
  const QStringList keys{"WriteKeys 1 1 21", "WriteKeys 2 1 21", "WriteKeys 1 22 21", "WriteKeys 2 22 21"};
  const QByteArray normal = QByteArray(42, '0') + QByteArray(8, ' '), shift = QByteArray(42, '1') + QByteArray(8, ' ');
  const QByteArray withoutLevels = desk.stored().left(500);
  desk.store(withoutLevels + normal + shift);
  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, "$1091!5!1"});
  EXPECT_EQ(desk.upload().refused, 1);
  EXPECT_EQ(desk.takeCommands(), (keys + QStringList{"$1091!5!1!1\"42R" + normal, "$1091!5!2!1\"42R" + shift}));
  EXPECT_TRUE(desk.trace().contains(" (N) (TransdaFile_TAS)."));
  for (const QByteArray& tail : {QByteArray(), QByteArray(100, ' '), QByteArray(100, '\0')}) {
    desk.store(withoutLevels + tail);
    EXPECT_EQ(desk.upload(), Outcome::done());
    EXPECT_EQ(desk.takeCommands(), keys);
  }
}

TEST(KeyUpload, SendsNoLevelsToTheLargeRegister) {
  KeyDesk desk("VELMORA 420");
  desk.download();
  desk.ecr.forgetCommands();
  desk.upload();
  EXPECT_EQ(desk.takeCommands().filter("$1091"), QStringList());
}

TEST(KeyUpload, SparesOldFirmwareTheFunctionThatItLacks) {
  for (const auto& [model, identity, arrived] : {std::tuple{"VELMORA 240", "V1.10", "0300009A"},
                                                 {"VELMORA 240", "V1.20", "0300009A"},
                                                 {"VELMORA 240", "V1.30", "0309009A"},
                                                 {"VELMORA 360", "V1.20", "0309009A"}}) {
    KeyDesk desk(model);
    desk.session.link().parameters.writeKeys(2, 1, 2, "0309009A");
    desk.download();
    desk.session.facts.identity = identity;
    const bool isDropped = arrived == QString("0300009A");
    EXPECT_EQ(desk.upload(), (Outcome{.hasLeftOut = isDropped}));
    EXPECT_EQ(desk.report.says("tasto lasciato vuoto : Prog. P.IVA"), isDropped);
    EXPECT_EQ(desk.keysOnRegister(2, 1, 2), arrived) << model << identity;
    EXPECT_EQ(desk.record(9).mid(5, 4), "0309");
  }
}

TEST(KeyUpload, RepeatsABlockOnce) {
  KeyDesk desk("VELMORA 240");
  desk.download();
  const QByteArray block = callOf({"WriteKeys", "2", "1"});
  desk.ecr.inject({Kind::Refuse, block});
  EXPECT_EQ(desk.upload(), Outcome::done());
  EXPECT_TRUE(desk.report.lines.isEmpty());
  EXPECT_TRUE(desk.trace().contains(" 5 in scrittura record (1-48) pagina SHIFT"));

  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, block, 5, 2});
  EXPECT_EQ(desk.upload(), (Outcome{Outcome::Kind::Refused, 5, 1}));
  EXPECT_EQ(desk.report.lines,
            QStringList{"    5" + desk.session.texts[words::recordNotWritten] + "(1 -48) pagina SHIFT"});
  EXPECT_EQ(desk.takeCommands().join(u'|'),
            "WriteKeys 1 1 48|WriteKeys 2 1 48|WriteKeys 2 1 48|WriteKeys 1 49 48|WriteKeys 2 49 48");

  desk.ecr.inject({Kind::Refuse, block});
  desk.ecr.inject({Kind::DropLine, block});
  desk.session.isTransferring = true;
  expectBox("");
  EXPECT_THROW(desk.upload(), platform::ProgramEnded);
}

TEST(KeyUpload, SendsAPrintersBlocksOnceAndOnlyToKeyboardsThatItHas) {
  KeyDesk desk("QLP60F");
  desk.download();
  desk.ecr.forgetCommands();
  desk.ecr.inject({Kind::Refuse, callOf({"WriteKeys", "1", "311"})});
  EXPECT_EQ(desk.upload().refused, 1);
  const QString small = "QueryKeys 2|WriteKeys 1 221 24|WriteKeys 2 221 24|QueryKeys 3";
  EXPECT_EQ(desk.takeCommands().join(u'|'),
            small + "|WriteKeys 1 281 30|WriteKeys 2 281 30|WriteKeys 1 311 30|WriteKeys 2 311 30");
  EXPECT_EQ(desk.report.lines,
            QStringList{"   5" + desk.session.texts[words::recordNotWritten] + "(31-60) pagina NORM"});
  desk.ecr.unplugKeyboard();
  EXPECT_EQ(desk.upload(), (Outcome{.hasLeftOut = true}));
  EXPECT_EQ(desk.report.lines.last(), "    " + desk.session.texts[Text{1420}]);
  EXPECT_EQ(desk.takeCommands().join(u'|'), small);
}

TEST(KeyUpload, SendsNothingOfAFileThatIsMissingOrIncomplete) {
  for (const char* model : {"VELMORA 240", "VELMORA 120", "QLP60F"}) {
    KeyDesk desk(model);
    EXPECT_FALSE(desk.upload().hasMoved());
    EXPECT_TRUE(desk.report.says(" 53  (TASTI)"));
    desk.download();
    desk.ecr.forgetCommands();
    const QByteArray whole = desk.stored();
    EXPECT_TRUE(classic::keyboardMover.isWhole(desk.session));
    for (const QByteArray& damaged :
         {whole.chopped(10), whole.left(80), QByteArray(whole).replace(450, 10, QByteArray(10, ' '))}) {
      desk.store(damaged);
      EXPECT_FALSE(classic::keyboardMover.isWhole(desk.session)) << model;
      EXPECT_FALSE(desk.upload().hasMoved()) << model;
    }
    EXPECT_EQ(desk.takeCommands(), QStringList());
  }
}

}  // namespace
