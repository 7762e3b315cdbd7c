#include "configurator/databases/keys/keytransfers.h"

#include "configurator/core/messages.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/transfer/configurationcheck.h"
#include "configurator/transfer/tests/desk.h"
#include "simulator/tests/databases.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Outcome::Kind;

namespace onRegister = simulator::databases;

constexpr auto settingNotRead = Text{1551};
constexpr auto settingNotWritten = Text{1552};

// Parameters of the register that belong to its keyboard.
constexpr int keyboardKind = 10160, keyboardTheme = 10158;
constexpr int additionalFunction(int key) {  // what an additional key does, from 1
  return 10105 + key - 1;
}

class Desk : public LinkedDesk {
 public:
  explicit Desk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : LinkedDesk(model, language) {
    openNewConfiguration("ROSSI");
  }

  void saveTimeWithFourKeys() {
    ecr.setRecordCount(onRegister::accessKeys, 0, 4);
    ecr.setRecordCount(onRegister::touchKeys, 0, 4);
  }
  void saveTimeWithTwelveOtherRecords() {
    for (const int database : {onRegister::internalPlus, onRegister::departments, onRegister::customerAccounts})
      ecr.setRecordCount(database, 0, 12);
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

constexpr int keyLength = 240;  // of a key's record in its file, and of the header

// In the file, "\xb4" stands for the end of a code, so that the blanks in front of it stay.
TEST(AccessKeys, AreStoredFieldByField) {
  Desk desk("VTAP");
  desk.saveTimeWithFourKeys();
  desk.ecr.setRecord(onRegister::accessKeys, 0, 2,
                     {"15", "ab  ", " Uno ", "4", "5", "FF", "EE", "6", "7", "8", "G", "A", "B", "X", "Y"});
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  constexpr int secondKeyAt = 2 * keyLength;  // behind the header and the first key
  expectFields(desk.stored("Descr.PIA").mid(secondKeyAt, keyLength), {{"type", "15", 2},
                                                                      {"code", "ab  \xb4", 70},
                                                                      {"name", " Uno", 36},
                                                                      {"position", "4", 6},
                                                                      {"page", "5", 5},
                                                                      {"background", "FF", 12},
                                                                      {"text colour", "EE", 12},
                                                                      {"short code", "6", 5},
                                                                      {"department", "7", 4},
                                                                      {"group", "8", 3},
                                                                      {"group's name", "G", 38},
                                                                      {"Info A", "A", 10},
                                                                      {"Info B", "B", 10},
                                                                      {"Info C", "X", 10},
                                                                      {"Info D", "Y", 17}});
}

TEST(AccessKeys, HaveTheirNumberAndFormatInTheHeaderOfTheirFile) {
  Desk desk("VTAP");
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  const QByteArray file = desk.stored("Descr.PIA");
  EXPECT_EQ(file.size(), (1 + 120) * keyLength) << "a header and 120 keys";
  constexpr int layoutAt = 44, numbersAt = 104, endAt = 194;
  const char* const unused = "000";
  EXPECT_EQ(file.mid(layoutAt, 60), withWidths({{"02", 2}, {"120", 5}, {unused, 3}, {"PIA 1.0", 50}}))
      << "the layout, the number of keys, the format's name";
  const platform::Record header(file.first(keyLength));
  for (int number = 1; number <= 3; ++number)
    EXPECT_EQ(header.word(numbersAt + 2 * (number - 1)), desk.ecr.format(onRegister::accessKeys, number));
  EXPECT_EQ(file.mid(endAt, 46), withWidths({{QByteArray(2, '\0'), 46}}));
}

TEST(AccessKeys, AreSentFieldByFieldWithTheBlanksOfTheirCode) {
  Desk desk("VTAP");
  desk.saveTimeWithFourKeys();
  const QStringList sent{"15", "ab  ", " Uno", "4", "5", "FF", "EE", "6", "7", "8", "G", "A", "B"};
  const QStringList hiddenField{"X", "Y"};
  desk.ecr.setRecord(onRegister::accessKeys, 0, 2, sent + hiddenField);
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4313").at(1), readingOf(accessKeys, 2) + "!1 ");
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4320").at(1), sendingOf(accessKeys, 2, sent));
}

// In the file, "\xb4" stands for the end of a code, so that the blanks in front of it stay.
TEST(TouchKeys, AreStoredFieldByField) {
  Desk desk("VELMORA 1800");
  desk.saveTimeWithFourKeys();
  desk.ecr.setRecord(onRegister::touchKeys, 0, 2,
                     {"8", "AF_x ", "Uno", "4", "5", "FF", "EE", "6", "7", "8", "G", "6", "5", "X", "Y", "Z"});
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  constexpr int secondKeyAt = (6 + 1) * keyLength;  // behind a header of six records and the first key
  const char* const unknownFont = "0";              // registers have no font 5
  expectFields(desk.stored("Descr.TAS").mid(secondKeyAt, keyLength), {{"type", "8", 2},
                                                                      {"code", "AF_x \xb4", 60},
                                                                      {"name", "Uno", 36},
                                                                      {"position", "4", 6},
                                                                      {"page", "5", 5},
                                                                      {"background", "FF", 12},
                                                                      {"text colour", "EE", 12},
                                                                      {"short code", "6", 5},
                                                                      {"department", "7", 4},
                                                                      {"group", "8", 3},
                                                                      {"group's name", "G", 38},
                                                                      {"size", "6", 4},
                                                                      {"font", unknownFont, 10},
                                                                      {"Info C", "X", 10},
                                                                      {"Info D", "Y", 10},
                                                                      {"Info E", "Z", 23}});
}

TEST(TouchKeys, AreSentFieldByFieldWithTheBlanksOfTheirCode) {
  Desk desk("VELMORA 1800");
  desk.saveTimeWithFourKeys();
  const QStringList sent{"8", "AF_x ", "Uno", "4", "5", "FF", "EE", "6", "7", "8", "G", "6"};
  const QStringList hiddenField{"5", "X", "Y", "Z"};
  desk.ecr.setRecord(onRegister::touchKeys, 0, 2, sent + hiddenField);
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4420").at(1), sendingOf(touchKeys, 2, sent));
}

// In front of its keys, the file has a header and five records of what the additional keys do.
TEST(TouchKeys, AreMovedWithTheParametersOfTheirKeyboard) {
  Desk desk("VELMORA 1800");
  desk.ecr.setParameter("number", keyboardKind, "4");
  desk.ecr.setParameter("number", keyboardTheme, "2");
  for (int key = 1; key <= 5; ++key)
    desk.ecr.setParameter("text", additionalFunction(key), "");
  desk.ecr.setParameter("text", additionalFunction(7), " Sette");
  desk.ecr.setParameter("text", additionalFunction(14), "Ultimo");
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  const QByteArray file = desk.stored("Descr.TAS");
  constexpr int keysAt = 6 * keyLength;
  EXPECT_EQ(file.size(), keysAt + 300 * keyLength);
  constexpr int layoutAt = 44, identityAt = 145;
  const char* const unused = "000000000000";
  EXPECT_EQ(file.mid(layoutAt, 71), withWidths({{"01", 2}, {"4", 2}, {"300", 5}, {unused, 12}, {"TAS 1.0", 50}}))
      << "the layout, the keyboard's kind, the number of keys, the format's name";
  EXPECT_EQ(file.mid(identityAt, 44),
            withWidths({{QByteArray(4, '\0') + desk.session.facts.extendedIdentity.toLatin1(), 44}}));
  constexpr int checksumEnd = 201, themeAt = 205, seventhAt = 480, lastAt = 758;
  EXPECT_EQ(file.mid(checksumEnd, keysAt - checksumEnd), withWidths({{"", themeAt - checksumEnd},
                                                                     {"2", seventhAt - themeAt},
                                                                     {" Sette", lastAt - seventhAt},
                                                                     {"Ultimo", keysAt - lastAt}}));

  ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
  EXPECT_TRUE(desk.ecr.dump().contains("number 10160: 14")) << "the number 14 sets kind 4 of keyboard";
  EXPECT_TRUE(desk.ecr.dump().contains("text 10111: Sette"));
}

// Returned goods ("AF_ResoBtn") and the first ticket ("PAY_6_1") are functions that older registers have in Italy only.
// Older registers know no fonts either, which add 4 or 8 to the size of a key.
TEST(TouchKeys, LeaveOutWhatARegisterOfTheirLanguageAndReleaseDoesNotKnow) {
  const struct {
    const char* model;
    Language language;
    const char* release;   // null: as the register tells it
    QByteArrayList sizes;  // of four keys, as they are sent; empty: the key is emptied
    QStringList unknown;   // functions that are named and not sent
  } cases[] = {
      {"VELMORA 4200", Language::Italian, nullptr, {"6", "11", "12", "9"}, {}},
      {"VELMORA 4200ITB", Language::Italian, nullptr, {"6", "11", "12", "9"}, {}},
      {"VELMORA 4200ITB", Language::English, nullptr, {"6", "11", "12", "9"}, {}},
      {"VELMORA 1800I", Language::English, nullptr, {"6", "11", "12", "9"}, {"AF_ResoBtn"}},
      {"VELMORA 1800I",
       Language::English,
       "R1.0.9",
       {"", "", "0", "1"},
       {"AF_ResoBtn", "AF_ResoBtn", "1 Reso", "2 Reso"}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(std::string(one.model) + (one.release == nullptr ? "" : " of an older release"));
    Desk desk(one.model, one.language);
    desk.saveTimeWithFourKeys();
    int key = 0;
    for (const auto& [code, size] : {std::pair{"AF_ResoBtn", "6"}, {"PAY_6_1", "11"}, {"PAY_6_10", "12"}, {"x", "9"}})
      desk.ecr.setRecord(onRegister::touchKeys, 0, ++key,
                         {"8", code, "Reso", "1", "1", "", "", "0", "0", "0", "", size});
    for (const int additional :
         {11, 12})  // only a small screen has the second, which abroad never knows returned goods
      desk.ecr.setParameter("text", additionalFunction(additional), "AF_ResoBtn");
    if (one.release != nullptr)
      desk.session.facts.release = one.release;
    ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
    ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
    QByteArrayList sizes;
    for (const QByteArray& command : desk.sent("$4420"))
      sizes += command.mid(command.lastIndexOf(' ') + 2);  // the last field, without the character for its length
    EXPECT_EQ(sizes, one.sizes);
    QStringList named;
    for (const QString& function : one.unknown)
      named += desk.session.texts[words::functionUnknown] + function;
    EXPECT_EQ(desk.report.lines, named);
    EXPECT_EQ(desk.sent("%101").size(), 2 + screenOf(desk.session).additionalKeys) << "the keyboard's parameters";
    const bool isEmptied = desk.ecr.record(onRegister::touchKeys, 0, 1).at(1).isEmpty();
    EXPECT_EQ(isEmptied, one.unknown.contains("1 Reso")) << "the key for returned goods";
  }
}

TEST(Keys, StayAsTheyWereWhenTheirFormatIsRefused) {
  Desk desk;
  desk.saveTimeWithFourKeys();
  QStringList listed;
  QObject::connect(&desk.session.log, &Log::listed, [&listed](const QString& line) { listed += line; });
  for (const auto& [mover, database] : {std::pair{&accessKeysMover, &accessKeys}, {&touchKeysMover, &touchKeys}}) {
    ASSERT_EQ(desk.download(*mover), Kind::Done);
    const auto before = desk.files();
    for (const FormatPart part : {FormatPart::Name, FormatPart::Numbers, FormatPart::Counts}) {
      const QByteArray question = questionFor(*database, part);
      desk.ecr.inject({Fault::Kind::Refuse, question});
      EXPECT_EQ(desk.download(*mover), Kind::Failed) << question.toStdString();
      EXPECT_TRUE(desk.files() == before);
    }
  }
  EXPECT_EQ(listed.filter(" *INF : Database non presente o vuoto (PLU Indirect Access) ").size(), 3);
  EXPECT_EQ(listed.filter(" *INF : Database non presente o vuoto (Tastiera) ").size(), 3);
}

// A key that is refused is sent a second time, and named if that is refused too.
TEST(AccessKeys, ThatAreRefusedTwiceAreNamed) {
  constexpr int once = 1, twice = 2;
  Desk desk;
  desk.saveTimeWithFourKeys();
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(accessKeys, 1), 7, once});
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(accessKeys, 3), 8, twice});
  EXPECT_EQ(desk.upload(accessKeysMover), Kind::Refused);
  EXPECT_EQ(desk.report.lines, QStringList{"    8 : errore in scrittura del record  3"});
  const char* const secondAttempt = " - 2 ";
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt")
                  .contains(QByteArray("    8 : errore in scrittura del record  3 (PIA)") + secondAttempt));
}

TEST(TouchKeys, ThatAreRefusedAreNamed) {
  Desk desk;
  desk.saveTimeWithFourKeys();
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  desk.ecr.inject({Fault::Kind::Refuse, sendingOf(touchKeys, 2), 7});
  EXPECT_EQ(desk.upload(touchKeysMover), Kind::Refused);
  EXPECT_EQ(desk.report.lines, QStringList{"    7 : errore in scrittura del record  2"});
}

TEST(TouchKeys, NameTheParametersOfTheirKeyboardThatTheRegisterLacks) {
  constexpr int third = additionalFunction(3);
  const QString noSuchParameter = "    3", kind = QString::number(keyboardKind);
  Desk desk;
  desk.saveTimeWithFourKeys();
  desk.ecr.removeParameter("number", keyboardKind);
  desk.ecr.removeParameter("text", third);
  EXPECT_EQ(desk.download(touchKeysMover), Kind::Refused);
  const QString notRead = noSuchParameter + desk.session.texts[settingNotRead];
  EXPECT_EQ(desk.report.lines, (QStringList{notRead + kind, notRead + QString::number(third)}));
  constexpr int kindAt = 46;
  EXPECT_EQ(desk.stored("Descr.TAS").mid(kindAt, 2), "00") << "no kind";

  EXPECT_EQ(desk.upload(touchKeysMover), Kind::Refused);
  const QString notWritten = noSuchParameter + desk.session.texts[settingNotWritten];
  EXPECT_EQ(desk.report.lines, (QStringList{notWritten + kind, notWritten + QString::number(third)}));
}

// The register refuses to report the second key, so the file has nothing for it, and an upload leaves it alone.
TEST(AccessKeys, AreEmptiedOnTheRegisterWhereTheFileHasThemEmptyButNotWhereItNeverReadThem) {
  Desk desk("VTAP");
  desk.saveTimeWithFourKeys();
  const QStringList inUse{"1", "8000000000019", "Pasta", "1", "1", "", "", "7", "1", "3", "Primi"};
  const QStringList empty{"0", "", "", "0", "0", "", "", "0", "0", "", ""};
  desk.ecr.setRecord(onRegister::accessKeys, 0, 1, empty);
  desk.ecr.inject({Fault::Kind::Refuse, readingOf(accessKeys, 2)});
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Refused);
  for (const int key : {1, 2})
    desk.ecr.setRecord(onRegister::accessKeys, 0, key, inUse);
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  const QStringList emptied{"0", "", "", "0", "0", "", "", "0", "0", "0", ""};
  EXPECT_EQ(desk.ecr.record(onRegister::accessKeys, 0, 1).first(11), emptied);
  EXPECT_EQ(desk.ecr.record(onRegister::accessKeys, 0, 2).first(11), inUse);
}

TEST(AccessKeys, AreNoneInAFileWithoutTheirCount) {
  Desk desk("VTAP");
  desk.saveTimeWithFourKeys();
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  constexpr int countAt = 46;
  writeSealed(desk.session, datafiles::indirectAccess, desk.stored("Descr.PIA").replace(countAt, 5, "     "));
  EXPECT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent("$4320"), QByteArrayList()) << "keys were sent";
}

TEST(Keys, BringASecondRegisterToTheSameStateAndDimensions) {
  Desk desk;
  desk.saveTimeWithTwelveOtherRecords();
  desk.ecr.setRecordCount(onRegister::accessKeys, 0, 130);
  desk.ecr.setRecordCount(onRegister::touchKeys, 0, 90);
  desk.ecr.setRecord(onRegister::accessKeys, 0, 130, {"0", "", "Ultimo", "1", "2"});
  desk.ecr.setRecord(onRegister::touchKeys, 0, 90, {"8", "AF_ResoBtn", "Reso", "1", "2"});
  desk.ecr.setParameter("number", keyboardKind, "3");
  desk.ecr.setParameter("text", additionalFunction(11), "AF_ScontoBtn");
  ASSERT_EQ(downloadConfiguration(desk.session, databases, desk.report), 0);

  Register second("VELMORA 4200");
  desk.linkTo(second);
  ASSERT_EQ(uploadConfiguration(desk.session, databases, desk.report), 0) << desk.report.lines.join('\n').toStdString();
  const QRegularExpression keysAndTheirParameters("^(PIA|TAS|number 1016|number 1015|text 101)");
  EXPECT_EQ(second.dump().filter(keysAndTheirParameters), desk.ecr.dump().filter(keysAndTheirParameters));
}

TEST(Keys, WithOneByteChangedAreFoundByTheCheckOfTheirConfiguration) {
  constexpr int keyboardDamaged = 1020, accessKeysDamaged = 1014;
  Desk desk;
  desk.saveTimeWithFourKeys();
  ASSERT_EQ(downloadConfiguration(desk.session, databases, desk.report), 0);
  desk.session.link().close();
  for (const auto& [name, result] : {std::pair{"Descr.TAS", keyboardDamaged}, {"Descr.PIA", accessKeysDamaged}}) {
    platform::writeFile(desk.file(name), desk.stored(name).replace(300, 1, "x"));
    expectBox(desk.session.texts[words::fileDamaged]);
    EXPECT_EQ(checkConfigurationOrShowError(desk.session), result);
  }
}

// An upload sends the format of the databases, which clears all keys. Without one of the files it sends no format, and
// the keys are written over.
TEST(Keys, OfAFormerShopAreRemovedByEveryUpload) {
  for (const common::RegisterModel& model : common::configurableModels()) {
    if (!model.has(common::Touch))
      continue;
    for (const char* const missing : {"", "Descr.CCI"}) {
      SCOPED_TRACE(QStringLiteral("%1 without %2").arg(model.name, missing).toStdString());
      Desk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
      desk.saveTimeWithFourKeys();
      desk.saveTimeWithTwelveOtherRecords();
      ASSERT_EQ(downloadConfiguration(desk.session, databases, desk.report), 0);
      if (*missing != 0)
        platform::deleteFile(desk.file(missing));
      Register former(model.name);
      for (const int database : {onRegister::accessKeys, onRegister::touchKeys})
        for (const int key : {2, 5, former.recordCount(database, 0)})  // the configuration has four
          former.setRecord(database, 0, key, {"0", "", "VECCHIO", "1", "2"});
      desk.linkTo(former);
      uploadConfiguration(desk.session, databases, desk.report);
      EXPECT_EQ(former.dump().filter("VECCHIO"), QStringList());
    }
  }
}

// The simulated register, from which the build makes these configurations, has PLUs whose codes begin so.
TEST(Keys, OfTheDefaultConfigurationsNameNoPlu) {
  for (const char* const model : {"VTAP", "VELMORA 1800", "VELMORA 4200", "VELMORA 1800I", "VELMORA 4200I"}) {
    const Session session(model, QByteArray(model).endsWith('I') ? Language::English : Language::Italian);
    const QString folder =
        platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + defaultConfigurationName(session));
    QByteArray keys = platform::readFile(folder + "/Descr.PIA");
    EXPECT_EQ(keys.size(), (1 + 120) * keyLength) << model;
    if (session.has(common::TouchKeyTable))
      keys += platform::readFile(folder + "/Descr.TAS");
    EXPECT_FALSE(keys.contains("80000000000")) << model;
  }
}

}  // namespace
