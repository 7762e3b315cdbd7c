#include "configurator/databases/keys/keytransfers.h"

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/desk.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Outcome::Kind;

constexpr int accessDatabase = 43;
constexpr int touchDatabase = 44;

class Desk : public LinkedDesk {
 public:
  explicit Desk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : LinkedDesk(model, language) {
    choose("ROSSI");
  }

  void shrink() {
    ecr.setRecords(accessDatabase, 0, 4);
    ecr.setRecords(touchDatabase, 0, 4);
  }
  Kind download(const Mover& mover) { return mover.download(session, report = {}).kind; }
  Kind upload(const Mover& mover) {
    ecr.forgetCommands();
    return mover.upload(session, report = {}).kind;
  }
  QByteArrayList sent(const QByteArray& part) const {
    QByteArrayList commands;
    for (const QByteArray& command : ecr.commands())
      if (command.contains(part))
        commands += command;
    return commands;
  }
  QByteArray stored(const char* name) const { return platform::readFile(file(name)); }

  Report report;
};

QByteArray filled(std::initializer_list<std::pair<QByteArray, int>> fields) {
  QByteArray bytes;
  for (const auto& [text, width] : fields)
    bytes += text.leftJustified(width);
  return bytes;
}

TEST(AccessKeys, AreStoredAndSentFieldByField) {
  Desk desk("VTAP");
  desk.ecr.setRecord(accessDatabase, 0, 2,
                     {"15", "ab  ", " Uno ", "4", "5", "FF", "EE", "6", "7", "8", "G", "A", "B", "X", "Y"});
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4313").at(1), "$4313!0 !2!1 ");
  const QByteArray file = desk.stored("Descr.PIA");
  EXPECT_EQ(file.size(), 29'040);
  EXPECT_EQ(file.mid(44, 60), filled({{"02120  000PIA 1.0", 60}}));
  EXPECT_EQ(file.mid(104, 6).toHex(), "010001001800");
  EXPECT_EQ(file.mid(194, 46), filled({{QByteArray(2, 0), 46}}));
  EXPECT_EQ(file.mid(480, 240), filled({{"15ab  \xb4", 72},
                                        {" Uno", 36},
                                        {"4", 6},
                                        {"5", 5},
                                        {"FF", 12},
                                        {"EE", 12},
                                        {"6", 5},
                                        {"7", 4},
                                        {"8", 3},
                                        {"G", 38},
                                        {"A", 10},
                                        {"B", 10},
                                        {"X", 10},
                                        {"Y", 17}}));
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4320").at(1), "$4320!0 !2\"15$ab  $ Uno!4!5\"FF\"EE!6!7!8!G!A!B");
}

TEST(TouchKeys, AreStoredAndSentFieldByField) {
  Desk desk("VELMORA 1800");
  desk.ecr.setRecord(touchDatabase, 0, 2,
                     {"8", "AF_x ", "Uno", "4", "5", "FF", "EE", "6", "7", "8", "G", "6", "5", "X", "Y", "Z"});
  desk.ecr.setParameter("number", 10160, "4");
  desk.ecr.setParameter("number", 10158, "2");
  for (int id = 10105; id <= 10109; ++id)
    desk.ecr.setParameter("text", id, "");
  desk.ecr.setParameter("text", 10111, " Sette");
  desk.ecr.setParameter("text", 10118, "Ultimo");
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  const QByteArray file = desk.stored("Descr.TAS");
  EXPECT_EQ(file.size(), 73'440);
  EXPECT_EQ(file.mid(44, 71), filled({{"014 300  000000000000TAS 1.0", 71}}));
  EXPECT_EQ(file.mid(145, 44), filled({{QByteArray(4, 0) + desk.session.facts.extendedIdentity.toLatin1(), 44}}));
  EXPECT_EQ(file.mid(201, 1239), filled({{"    2", 279}, {" Sette", 278}, {"Ultimo", 682}}));
  EXPECT_EQ(file.mid(1680, 240), filled({{"8 AF_x \xb4", 62},
                                         {"Uno", 36},
                                         {"4", 6},
                                         {"5", 5},
                                         {"FF", 12},
                                         {"EE", 12},
                                         {"6", 5},
                                         {"7", 4},
                                         {"8", 3},
                                         {"G", 38},
                                         {"6", 4},
                                         {"0", 10},
                                         {"X", 10},
                                         {"Y", 10},
                                         {"Z", 23}}));
  ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4420").at(1), "$4420!0 !2!8%AF_x #Uno!4!5\"FF\"EE!6!7!8!G!6");
  EXPECT_TRUE(desk.ecr.dump().contains("number 10160: 14"));
  EXPECT_TRUE(desk.ecr.dump().contains("text 10111: Sette"));
}

TEST(TouchKeys, GoByLanguageAndRelease) {
  const struct {
    const char* model;
    Language language;
    const char* release;  // null: as the register tells it
    QByteArrayList ends;  // of the keys' commands
    QStringList unknown;  // and left empty on the register
  } cases[] = {
      {"VELMORA 4200", Language::Italian, nullptr, {"!6", "\"11", "\"12", "!9"}, {}},
      {"VELMORA 4200ITB", Language::Italian, nullptr, {"!6", "\"11", "\"12", "!9"}, {}},
      {"VELMORA 4200ITB", Language::English, nullptr, {"!6", "\"11", "\"12", "!9"}, {}},
      {"VELMORA 1800I", Language::English, nullptr, {"!6", "\"11", "\"12", "!9"}, {"AF_ResoBtn"}},
      {"VELMORA 1800I",
       Language::English,
       "R1.0.9",
       {"", "", "!0", "!1"},
       {"AF_ResoBtn", "AF_ResoBtn", "1 Reso", "2 Reso"}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(&one - cases);
    Desk desk(one.model, one.language);
    desk.shrink();
    int key = 0;
    for (const auto& [code, size] : {std::pair{"AF_ResoBtn", "6"}, {"PAY_6_1", "11"}, {"PAY_6_10", "12"}, {"x", "9"}})
      desk.ecr.setRecord(touchDatabase, 0, ++key, {"8", code, "Reso", "1", "1", "", "", "0", "0", "0", "", size});
    for (const int name : {10115, 10116})
      desk.ecr.setParameter("text", name, "AF_ResoBtn");
    if (one.release != nullptr)
      desk.session.facts.release = one.release;
    ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
    ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
    QByteArrayList ends;
    for (const QByteArray& command : desk.sent("$4420"))
      ends += command.mid(command.lastIndexOf(' ') + 1);
    EXPECT_EQ(ends, one.ends);
    QStringList named;
    for (const QString& name : one.unknown)
      named += desk.session.texts[words::functionUnknown] + name;
    EXPECT_EQ(desk.report.lines, named);
    EXPECT_EQ(desk.sent("%101").size(), 2 + screenOf(desk.session).additionalKeys);
    const bool isEmptied = desk.ecr.record(touchDatabase, 0, 1).at(1).isEmpty();
    EXPECT_EQ(isEmptied, one.unknown.contains("1 Reso"));
  }
}

TEST(Keys, StayAsTheyWereWhenTheirFormatIsNotTold) {
  Desk desk;
  desk.shrink();
  QStringList listed;
  QObject::connect(&desk.session.log, &Log::listed, [&listed](const QString& line) { listed += line; });
  for (const auto& [mover, number] : {std::pair{&accessKeysMover, "$43"}, {&touchKeysMover, "$44"}}) {
    ASSERT_EQ(desk.download(*mover), Kind::Done);
    const auto before = desk.files();
    for (const char* const part : {"02!1", "02!2", "02!5"}) {
      desk.ecr.inject({Fault::Kind::Refuse, QByteArray(number) + part});
      EXPECT_EQ(desk.download(*mover), Kind::Failed) << number << part;
      EXPECT_TRUE(desk.files() == before);
    }
  }
  EXPECT_EQ(listed.filter(" *INF : Database non presente o vuoto (PLU Indirect Access) ").size(), 3);
  EXPECT_EQ(listed.filter(" *INF : Database non presente o vuoto (Tastiera) ").size(), 3);
}

TEST(Keys, ThatAreRefusedGetTheirLines) {
  Desk desk;
  desk.shrink();
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  desk.ecr.inject({Fault::Kind::Refuse, "$4320!0 !1", 7, 1});
  desk.ecr.inject({Fault::Kind::Refuse, "$4320!0 !3", 8, 2});
  EXPECT_EQ(desk.upload(accessKeysMover), Kind::Refused);
  EXPECT_EQ(desk.report.lines, QStringList{"    8 : errore in scrittura del record  3"});
  EXPECT_TRUE(
      desk.suite.read("Zizerivizozir/Trace.txt").contains("    8 : errore in scrittura del record  3 (PIA) - 2 "));

  desk.ecr.removeParameter("number", 10160);
  desk.ecr.removeParameter("text", 10107);
  EXPECT_EQ(desk.download(touchKeysMover), Kind::Refused);
  const QString notRead = "    3" + desk.session.texts[Text{1551}];
  EXPECT_EQ(desk.report.lines, (QStringList{notRead + "10160", notRead + "10107"}));
  EXPECT_EQ(desk.stored("Descr.TAS").mid(46, 2), "00");
  desk.ecr.inject({Fault::Kind::Refuse, "$4420!0 !2", 7, 1});
  EXPECT_EQ(desk.upload(touchKeysMover), Kind::Refused);
  const QString notWritten = "    3" + desk.session.texts[Text{1552}];
  EXPECT_EQ(desk.report.lines,
            (QStringList{notWritten + "10160", notWritten + "10107", "    7 : errore in scrittura del record  2"}));
}

TEST(AccessKeys, LoseOnTheRegisterWhatTheyHaveLostInTheFile) {
  Desk desk("VTAP");
  desk.shrink();
  const QStringList full{"1", "8000000000019", "Pasta", "1", "1", "", "", "7", "1", "3", "Primi"};
  desk.ecr.setRecord(accessDatabase, 0, 1, {"0", "", "", "0", "0", "", "", "0", "0", "", ""});
  desk.ecr.inject({Fault::Kind::Refuse, "$4313!0 !2"});
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Refused);
  for (const int key : {1, 2})
    desk.ecr.setRecord(accessDatabase, 0, key, full);
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.ecr.record(accessDatabase, 0, 1).first(11).join(u'/'), "0///0/0///0/0/0/");
  EXPECT_EQ(desk.ecr.record(accessDatabase, 0, 2).first(11), full);  // the file never knew it
}

TEST(AccessKeys, WithoutACountAreNone) {
  Desk desk("VTAP");
  desk.shrink();
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  writeSealed(desk.session, datafiles::indirectAccess, desk.stored("Descr.PIA").replace(46, 5, "     "));
  EXPECT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4320"), QByteArrayList());
}

TEST(Keys, BringASecondRegisterToTheSameStateAndDimensions) {
  Desk desk;
  for (const int database : {30, 32, 39})
    desk.ecr.setRecords(database, 0, 12);
  desk.ecr.setRecords(accessDatabase, 0, 130);
  desk.ecr.setRecords(touchDatabase, 0, 90);
  desk.ecr.setRecord(accessDatabase, 0, 130, {"0", "", "Ultimo", "1", "2"});
  desk.ecr.setRecord(touchDatabase, 0, 90, {"8", "AF_ResoBtn", "Reso", "1", "2"});
  desk.ecr.setParameter("number", 10160, "3");
  desk.ecr.setParameter("text", 10115, "AF_ScontoBtn");
  ASSERT_EQ(downloadConfiguration(desk.session, databases, desk.report), 0);

  Register second("VELMORA 4200");
  desk.open(second);
  ASSERT_EQ(uploadConfiguration(desk.session, databases, desk.report), 0) << desk.report.lines.join('\n').toStdString();
  const QRegularExpression ofKeys("^(PIA|TAS|number 1016|number 1015|text 101)");
  EXPECT_EQ(second.dump().filter(ofKeys), desk.ecr.dump().filter(ofKeys));
  desk.session.link().close();

  for (const auto& [name, result] : {std::pair{"Descr.TAS", 1020}, {"Descr.PIA", 1014}}) {
    platform::writeFile(desk.file(name), desk.stored(name).replace(300, 1, "x"));
    expectBox(desk.session.texts[words::fileDamaged]);
    EXPECT_EQ(checkConfiguration(desk.session), result);
  }
}

// Formats clear all keys. A configuration that lacks a database is loaded without them, and keys are written over.
TEST(Keys, OfAFormerShopGoHoweverARegisterIsCleared) {
  for (const common::RegisterModel& model : common::configurableModels()) {
    if (!model.has(common::Touch))
      continue;
    for (const char* const missing : {"", "Descr.CCI"}) {
      SCOPED_TRACE(QStringLiteral("%1 without %2").arg(model.name, missing).toStdString());
      Desk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
      desk.shrink();
      for (const int database : {30, 32, 39})
        desk.ecr.setRecords(database, 0, 12);
      ASSERT_EQ(downloadConfiguration(desk.session, databases, desk.report), 0);
      if (*missing != 0)
        platform::deleteFile(desk.file(missing));
      Register former(model.name);
      for (const int database : {accessDatabase, touchDatabase})
        for (const int key : {2, 5, former.records(database, 0)})
          former.setRecord(database, 0, key, {"0", "", "VECCHIO", "1", "2"});
      desk.open(former);
      uploadConfiguration(desk.session, databases, desk.report);
      EXPECT_EQ(former.dump().filter("VECCHIO"), QStringList());
    }
  }
}

TEST(Keys, OfTheDefaultConfigurationsNameNoPlu) {
  for (const char* const model : {"VTAP", "VELMORA 1800", "VELMORA 4200", "VELMORA 1800I", "VELMORA 4200I"}) {
    const Session session(model, QByteArray(model).endsWith('I') ? Language::English : Language::Italian);
    const QString folder = platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + defaultConfiguration(session));
    QByteArray keys = platform::readFile(folder + "/Descr.PIA");
    EXPECT_EQ(keys.size(), 29'040) << model;
    if (session.has(common::TouchKeyTable))
      keys += platform::readFile(folder + "/Descr.TAS");
    EXPECT_FALSE(keys.contains("80000000000")) << model;
  }
}

}  // namespace
