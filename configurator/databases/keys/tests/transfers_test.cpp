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

// The type of a record in a database whose records have none.
constexpr int noType = 0;

// What the commands begin with that send a key.
constexpr auto sendAccessKey = "$4320", sendTouchKey = "$4420";

// The register's other databases have few records, which makes transfers quick.
class KeyDesk : public LinkedDesk {
 public:
  explicit KeyDesk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : LinkedDesk(model, language) {
    openNewConfiguration("ROSSI");
    for (const int database : {onRegister::internalPlu, onRegister::departments, onRegister::customerAccounts})
      ecr.setRecordCount(database, noType, 12);
  }

  void setAdditionalKey(int key, const char* function) { ecr.setParameter("text", additionalFunction(key), function); }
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

// The register has four access keys and four touch keys.
class FourKeysDesk : public KeyDesk {
 public:
  explicit FourKeysDesk(const QString& model = "VELMORA 4200", Language language = Language::Italian)
      : KeyDesk(model, language) {
    for (const int database : {onRegister::accessKeys, onRegister::touchKeys})
      ecr.setRecordCount(database, noType, 4);
  }
};

constexpr int keyLength = 240;  // of a key's record in its file, and of the header

// In the file, "\xb4" stands for the end of a code, so that the blanks in front of it stay.
TEST(AccessKeys, AreStoredFieldByField) {
  FourKeysDesk desk("VTAP");
  desk.ecr.setRecord(onRegister::accessKeys, noType, 2,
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

TEST(AccessKeys, AreCountedAndDescribedInTheHeaderOfTheirFile) {
  constexpr int keyCount = 120;
  KeyDesk desk("VTAP");
  desk.ecr.setRecordCount(onRegister::accessKeys, noType, keyCount);
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  const QByteArray file = desk.stored("Descr.PIA");
  EXPECT_EQ(file.size(), (1 + keyCount) * keyLength) << "a header and the keys";
  constexpr int layoutAt = 44, formatNumbersAt = 104, unusedAt = 194;
  expectFields(file.mid(layoutAt, 60), {{"layout", "02", 2},
                                        {"number of keys", QByteArray::number(keyCount), 5},
                                        {"unused", "000", 3},
                                        {"format's name", "PIA 1.0", 50}});
  const platform::Record header(file.first(keyLength));
  for (const int number : {1, 2, 3})
    EXPECT_EQ(header.word(formatNumbersAt + 2 * (number - 1)), desk.ecr.formatNumberAt(onRegister::accessKeys, number))
        << "format number " << number << " of the register";
  EXPECT_EQ(file.mid(unusedAt, 46), QByteArray(2, '\0') + QByteArray(44, ' ')) << "a part that nobody uses";
}

// The register has four access keys, and is asked for each of them once.
TEST(AccessKeys, AreAskedForByTheirNumber) {
  const char* const commandThatReadsAKey = "4313";
  const QString reserved = "0", emptyType = "", itsData = "1", unused = "";  // fields of the command
  FourKeysDesk desk("VTAP");
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  for (const int key : {1, 2, 3, 4}) {
    const QStringList upToTheNumber{reserved, emptyType, QString::number(key)};
    EXPECT_EQ(desk.sent(commandOf(commandThatReadsAKey, upToTheNumber)),
              QByteArrayList{commandOf(commandThatReadsAKey, upToTheNumber + QStringList{itsData, unused})});
  }
}

// Each field has a value of its own, so that none can take another's place unseen.
TEST(AccessKeys, AreSentFieldByFieldWithTheBlanksOfTheirCode) {
  constexpr int key = 2;
  const QString codeWithBlanks = "ab  ";
  const QStringList sent{"15", codeWithBlanks, " Uno", "4", "5", "FF", "EE", "6", "7", "8", "G", "A", "B"};
  const QStringList neverSent{"X", "Y"};
  FourKeysDesk desk("VTAP");
  desk.ecr.setRecord(onRegister::accessKeys, noType, key, sent + neverSent);
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent(sendingOf(accessKeys, key)), QByteArrayList{sendingOf(accessKeys, key, sent)});
}

// In the file, "\xb4" stands for the end of a code, so that the blanks in front of it stay.
TEST(TouchKeys, AreStoredFieldByField) {
  FourKeysDesk desk("VELMORA 1800");
  desk.ecr.setRecord(onRegister::touchKeys, noType, 2,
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

// Each field has a value of its own, so that none can take another's place unseen.
TEST(TouchKeys, AreSentFieldByFieldWithTheBlanksOfTheirCode) {
  constexpr int key = 2;
  const QString codeWithBlank = "AF_x ";
  const QStringList sent{"8", codeWithBlank, "Uno", "4", "5", "FF", "EE", "6", "7", "3", "G", "9"};
  const QStringList neverSent{"1", "X", "Y", "Z"};
  FourKeysDesk desk("VELMORA 1800");
  desk.ecr.setRecord(onRegister::touchKeys, noType, key, sent + neverSent);
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent(sendingOf(touchKeys, key)), QByteArrayList{sendingOf(touchKeys, key, sent)});
}

TEST(TouchKeys, AreCountedAndDescribedWithTheirKeyboardInTheHeaderOfTheirFile) {
  constexpr int keyCount = 300;
  KeyDesk desk("VELMORA 1800");
  desk.ecr.setRecordCount(onRegister::touchKeys, noType, keyCount);
  desk.ecr.setParameter("number", keyboardKind, "4");
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  const QByteArray file = desk.stored("Descr.TAS");
  EXPECT_EQ(file.size(), (6 + keyCount) * keyLength) << "a header of six records, and the keys";
  constexpr int layoutAt = 44, firmwareVersionAt = 145;
  expectFields(file.mid(layoutAt, 71), {{"layout", "01", 2},
                                        {"kind of keyboard", "4", 2},
                                        {"number of keys", QByteArray::number(keyCount), 5},
                                        {"unused", "000000000000", 12},
                                        {"format's name", "TAS 1.0", 50}});
  expectFields(file.mid(firmwareVersionAt, 44),
               {{"unused", QByteArray(4, '\0'), 4},
                {"register's identity", desk.session.registerFacts.extendedFirmwareVersion.toLatin1(), 40}});
}

// What an additional key does, as the header of the keyboard's file tells. Behind its first record, the header has five
// more with six keys each.
QByteArray functionInFile(const QByteArray& file, int key) {
  constexpr int keysInRecord = 6, width = 38;
  const int record = 1 + (key - 1) / keysInRecord, place = (key - 1) % keysInRecord;
  const int end = place + 1 == keysInRecord ? keyLength : (place + 1) * width;
  QByteArray function = file.mid(record * keyLength + place * width, end - place * width);
  while (function.endsWith(' '))
    function.chop(1);
  return function;
}

// The register has 14 additional keys, and only the seventh and the last one have a function. The file has room for 30.
TEST(TouchKeys, StandBehindTheParametersOfTheirKeyboardInTheFile) {
  const auto functionOf = [](int key) { return key == 7 ? " Sette" : key == 14 ? "Ultimo" : ""; };
  FourKeysDesk desk("VELMORA 1800");
  desk.ecr.setParameter("number", keyboardTheme, "2");
  for (int key = 1; key <= 14; ++key)
    desk.setAdditionalKey(key, functionOf(key));
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  const QByteArray file = desk.stored("Descr.TAS");
  constexpr int checksumEnd = 201, themeAt = 205;
  expectFields(file.mid(checksumEnd, keyLength - checksumEnd),
               {{"unused", "", themeAt - checksumEnd}, {"theme", "2", keyLength - themeAt}});
  for (int key = 1; key <= 30; ++key)
    EXPECT_EQ(functionInFile(file, key), functionOf(key)) << "additional key " << key;
}

// Kind 4 of the keyboard is sent as 14, since both mean the generic keyboard. The function of an additional key is sent
// without the blank in front.
TEST(TouchKeys, AreSentWithTheParametersOfTheirKeyboard) {
  constexpr int additionalKey = 7;
  const char* const genericKeyboard = "4";
  FourKeysDesk desk("VELMORA 1800");
  desk.ecr.setParameter("number", keyboardKind, genericKeyboard);
  desk.setAdditionalKey(additionalKey, " Sette");
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
  const QStringList onRegisterNow = desk.ecr.dump();
  EXPECT_TRUE(onRegisterNow.contains(QStringLiteral("number %1: 14").arg(keyboardKind))) << "the kind of the keyboard";
  EXPECT_TRUE(onRegisterNow.contains(QStringLiteral("text %1: Sette").arg(additionalFunction(additionalKey))))
      << "the function of the additional key";
}

// Older registers know returned goods and the first ticket in Italy only, and have no fonts, which add 4 or 8 to the
// size of a key. Newer registers abroad do not know returned goods on the twelfth additional key, which only a small
// screen has.
TEST(TouchKeys, LeaveOutWhatARegisterOfTheirLanguageAndReleaseDoesNotKnow) {
  const char *const returnedGoods = "AF_ResoBtn", *const firstTicket = "PAY_6_1", *const tenthTicket = "PAY_6_10";
  const char* const olderRelease = "R1.0.9";
  const QByteArrayList allSizes{"6", "11", "12", "9"};
  const QByteArrayList sizesWithoutFonts{"", "", "0", "1"};  // the first two keys are emptied, and 12 is no valid size
  const struct {
    const char* model;
    Language language;
    const char* release;   // null: as the register tells it
    QByteArrayList sizes;  // of the four touch keys, as they are sent
    QStringList unknown;   // what is named and not sent: functions of additional keys, then touch keys
  } cases[] = {
      {"VELMORA 4200", Language::Italian, nullptr, allSizes, {}},
      {"VELMORA 4200ITB", Language::Italian, nullptr, allSizes, {}},
      {"VELMORA 4200ITB", Language::English, nullptr, allSizes, {}},
      {"VELMORA 1800I", Language::English, nullptr, allSizes, {returnedGoods}},
      {"VELMORA 1800I",
       Language::English,
       olderRelease,
       sizesWithoutFonts,
       {returnedGoods, returnedGoods, "1 Reso", "2 Reso"}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(std::string(one.model) + (one.release == nullptr ? "" : " of an older release"));
    FourKeysDesk desk(one.model, one.language);
    int touchKey = 0;
    for (const auto& [code, size] :
         {std::pair{returnedGoods, "6"}, {firstTicket, "11"}, {tenthTicket, "12"}, {"x", "9"}})
      desk.ecr.setRecord(onRegister::touchKeys, noType, ++touchKey,
                         {"8", code, "Reso", "1", "1", "", "", "0", "0", "0", "", size});
    for (const int key : {11, 12})
      desk.setAdditionalKey(key, returnedGoods);
    if (one.release != nullptr)
      desk.session.registerFacts.firmwareRelease = one.release;
    ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
    ASSERT_EQ(desk.upload(touchKeysMover), Kind::Done);
    QByteArrayList sizes;
    for (const QByteArray& command : desk.sent(sendTouchKey))
      sizes += command.mid(command.lastIndexOf(' ') + 2);  // the last field, without the character for its length
    EXPECT_EQ(sizes, one.sizes);
    QStringList named;
    for (const QString& function : one.unknown)
      named += desk.session.texts[words::functionUnknown] + function;
    EXPECT_EQ(desk.report.lines, named);
    const char* const keyboardParameters = "%101";  // their numbers have five digits and begin with 101
    EXPECT_EQ(desk.sent(keyboardParameters).size(), 2 + screenOf(desk.session).additionalKeyCount)
        << "the keyboard's kind, its theme and each additional key";
    const bool isEmptied = desk.ecr.record(onRegister::touchKeys, noType, 1).at(1).isEmpty();
    EXPECT_EQ(isEmptied, one.unknown.contains("1 Reso")) << "the key for returned goods";
  }
}

TEST(Keys, StayAsTheyWereWhenTheirFormatIsRefused) {
  FourKeysDesk desk;
  for (const auto& [mover, database] : {std::pair{&accessKeysMover, &accessKeys}, {&touchKeysMover, &touchKeys}}) {
    ASSERT_EQ(desk.download(*mover), Kind::Done);
    const auto before = desk.files();
    for (const FormatPart part : {FormatPart::Name, FormatPart::Numbers, FormatPart::Counts}) {
      const QByteArray question = questionFor(*database, part);
      desk.ecr.inject({.command = question, .times = questionAndRepetition});
      EXPECT_EQ(desk.download(*mover), Kind::Failed) << question.toStdString();
      EXPECT_TRUE(desk.files() == before) << question.toStdString();
    }
  }
}

// The line in the main window's list says that the database does not exist or is empty.
TEST(Keys, AreListedAsMissingWhenTheirFormatIsRefused) {
  FourKeysDesk desk;
  QStringList listed;
  QObject::connect(&desk.session.log, &Log::lineAdded, [&listed](const QString& line) { listed += line; });
  for (const auto& [mover, database] : {std::pair{&accessKeysMover, &accessKeys}, {&touchKeysMover, &touchKeys}})
    for (const FormatPart part : {FormatPart::Name, FormatPart::Numbers, FormatPart::Counts}) {
      desk.ecr.inject({.command = questionFor(*database, part), .times = questionAndRepetition});
      desk.download(*mover);
    }
  constexpr int onceForEachPart = 3;
  EXPECT_EQ(listed.filter(" *INF : Database non presente o vuoto (PLU Indirect Access) ").size(), onceForEachPart);
  EXPECT_EQ(listed.filter(" *INF : Database non presente o vuoto (Tastiera) ").size(), onceForEachPart);
}

// A key that is refused is sent a second time. If that is refused too, a line has the result code and the key's number.
TEST(AccessKeys, ThatAreRefusedTwiceAreNamedInReportAndTrace) {
  constexpr int once = 1, twice = 2;
  FourKeysDesk desk;
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  desk.ecr.inject({.command = sendingOf(accessKeys, 1), .value = 7, .times = once});
  desk.ecr.inject({.command = sendingOf(accessKeys, 3), .value = 8, .times = twice});
  EXPECT_EQ(desk.upload(accessKeysMover), Kind::Partial);
  EXPECT_EQ(desk.report.lines, QStringList{"    8 : errore in scrittura del record  3"});
  const char* const secondAttempt = " - 2 ";
  EXPECT_TRUE(desk.suite.read("Zizerivizozir/Trace.txt")
                  .contains(QByteArray("    8 : errore in scrittura del record  3 (PIA)") + secondAttempt));
}

TEST(TouchKeys, ThatAreRefusedAreNamed) {
  FourKeysDesk desk;
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  constexpr int key = 2, refusal = 7;
  desk.ecr.inject({.command = sendingOf(touchKeys, key), .value = refusal});
  EXPECT_EQ(desk.upload(touchKeysMover), Kind::Partial);
  EXPECT_EQ(desk.report.lines,
            QStringList{QStringLiteral("    %1 : errore in scrittura del record  %2").arg(refusal).arg(key)});
}

TEST(TouchKeys, NameTheParametersOfTheirKeyboardThatTheRegisterLacks) {
  constexpr int thirdKey = additionalFunction(3);
  const QString noSuchParameter = "    3";  // the register's result code, as a line of the report begins
  const QString kind = QString::number(keyboardKind);
  FourKeysDesk desk;
  desk.ecr.removeParameter("number", keyboardKind);
  desk.ecr.removeParameter("text", thirdKey);
  EXPECT_EQ(desk.download(touchKeysMover), Kind::Partial);
  const QString notRead = noSuchParameter + desk.session.texts[settingNotRead];
  EXPECT_EQ(desk.report.lines, (QStringList{notRead + kind, notRead + QString::number(thirdKey)}));
}

TEST(TouchKeys, NameTheParametersOfTheirKeyboardThatTheRegisterDoesNotTake) {
  constexpr int thirdKey = additionalFunction(3);
  const QString noSuchParameter = "    3";  // the register's result code, as a line of the report begins
  FourKeysDesk desk;
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Done);
  desk.ecr.removeParameter("number", keyboardKind);
  desk.ecr.removeParameter("text", thirdKey);
  EXPECT_EQ(desk.upload(touchKeysMover), Kind::Partial);
  const QString notWritten = noSuchParameter + desk.session.texts[settingNotWritten];
  EXPECT_EQ(desk.report.lines,
            (QStringList{notWritten + QString::number(keyboardKind), notWritten + QString::number(thirdKey)}));
}

// The download got none of these parameters, so the file has nothing for them, and an upload leaves them alone.
TEST(TouchKeys, LeaveParametersOfTheirKeyboardAloneThatTheFileHasNeverRead) {
  constexpr int thirdKey = 3;
  FourKeysDesk desk;
  for (const int parameter : {keyboardKind, keyboardTheme})
    desk.ecr.removeParameter("number", parameter);
  desk.ecr.removeParameter("text", additionalFunction(thirdKey));
  ASSERT_EQ(desk.download(touchKeysMover), Kind::Partial);
  for (const int parameter : {keyboardKind, keyboardTheme})
    desk.ecr.setParameter("number", parameter, "2");
  desk.setAdditionalKey(thirdKey, "AF_ScontoBtn");
  const QStringList before = desk.ecr.dump();
  EXPECT_EQ(desk.upload(touchKeysMover), Kind::Done);
  EXPECT_EQ(desk.ecr.dump(), before);
}

// A download without one of the keyboard's parameters counts as refused, but writes the file.
TEST(TouchKeys, HaveZerosInTheFileForAKindOfKeyboardThatTheRegisterDoesNotTell) {
  FourKeysDesk desk;
  desk.ecr.removeParameter("number", keyboardKind);
  EXPECT_EQ(desk.download(touchKeysMover), Kind::Partial);
  constexpr int kindInHeader = 46;
  EXPECT_EQ(desk.stored("Descr.TAS").mid(kindInHeader, 2), "00");
}

// The fields of an access key: type, code, name, position, page, two colours, short code, department, and the group
// with its name.
const QStringList keyInUse{"1", "8000000000019", "Pasta", "1", "1", "", "", "7", "1", "3", "Primi"};

// The key is empty in the file, but in use on the register. A register keeps its value where a field is sent empty, so
// the empty group of the key must be sent as 0.
TEST(AccessKeys, AreEmptiedOnTheRegisterWhereTheFileHasThemEmpty) {
  constexpr int key = 1;
  const QString noGroup = "", groupSentAsZero = "0";
  const QStringList empty{"0", "", "", "0", "0", "", "", "0", "0", noGroup, ""};
  const QStringList emptied{"0", "", "", "0", "0", "", "", "0", "0", groupSentAsZero, ""};
  FourKeysDesk desk("VTAP");
  desk.ecr.setRecord(onRegister::accessKeys, noType, key, empty);
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  desk.ecr.setRecord(onRegister::accessKeys, noType, key, keyInUse);
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.ecr.record(onRegister::accessKeys, noType, key).first(emptied.size()), emptied);
}

// The register refuses to report a key, so the file has nothing for it, and an upload leaves the key alone.
TEST(AccessKeys, StayOnTheRegisterWhereTheFileHasNeverReadThem) {
  constexpr int key = 2;
  FourKeysDesk desk("VTAP");
  desk.ecr.inject({.command = readingOf(accessKeys, key)});
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Partial);
  desk.ecr.setRecord(onRegister::accessKeys, noType, key, keyInUse);
  ASSERT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.ecr.record(onRegister::accessKeys, noType, key).first(keyInUse.size()), keyInUse);
}

// The header of the file tells how many keys there are. Here, it has blanks in place of this number.
TEST(AccessKeys, AreNoneInAFileWithoutTheirCount) {
  FourKeysDesk desk("VTAP");
  ASSERT_EQ(desk.download(accessKeysMover), Kind::Done);
  constexpr int countAt = 46;
  const QByteArray noCount(5, ' ');
  writeSealed(desk.session, datafiles::indirectAccess,
              desk.stored("Descr.PIA").replace(countAt, noCount.size(), noCount));
  EXPECT_EQ(desk.upload(accessKeysMover), Kind::Done);
  EXPECT_EQ(desk.sent(sendAccessKey), QByteArrayList());
}

// The first register has other numbers of keys than a new one, another kind of keyboard, and an additional key with
// another function.
TEST(Keys, BringASecondRegisterToTheSameStateAndDimensions) {
  constexpr int lastAccessKey = 130, lastTouchKey = 90;
  KeyDesk desk;
  desk.ecr.setRecordCount(onRegister::accessKeys, noType, lastAccessKey);
  desk.ecr.setRecordCount(onRegister::touchKeys, noType, lastTouchKey);
  desk.ecr.setRecord(onRegister::accessKeys, noType, lastAccessKey, {"0", "", "Ultimo", "1", "2"});
  desk.ecr.setRecord(onRegister::touchKeys, noType, lastTouchKey, {"8", "AF_ResoBtn", "Reso", "1", "2"});
  desk.ecr.setParameter("number", keyboardKind, "3");
  desk.setAdditionalKey(11, "AF_ScontoBtn");
  ASSERT_EQ(downloadFromRegister(desk.session, databases, desk.report), 0);

  Register second("VELMORA 4200");
  desk.linkTo(second);
  ASSERT_EQ(uploadToRegister(desk.session, databases, desk.report), 0) << desk.report.lines.join('\n').toStdString();
  // Access keys, touch keys, the kind and the theme of the keyboard, and the functions of its additional keys.
  const QRegularExpression keysAndTheirParameters("^(PIA|TAS|number 1016|number 1015|text 101)");
  EXPECT_EQ(second.dump().filter(keysAndTheirParameters), desk.ecr.dump().filter(keysAndTheirParameters));
}

TEST(Keys, WithOneByteChangedAreFoundByTheCheckOfTheirConfiguration) {
  constexpr int keyboardDamaged = 1020, accessKeysDamaged = 1014;
  FourKeysDesk desk;
  ASSERT_EQ(downloadFromRegister(desk.session, databases, desk.report), 0);
  desk.session.link().close();
  for (const auto& [name, result] : {std::pair{"Descr.TAS", keyboardDamaged}, {"Descr.PIA", accessKeysDamaged}}) {
    constexpr int anywhere = 300;
    const QByteArray undamaged = desk.stored(name);
    platform::writeFile(desk.file(name), QByteArray(undamaged).replace(anywhere, 1, "x"));
    expectBox(desk.session.texts[words::fileDamaged]);
    EXPECT_EQ(checkAndUpgradeFiles(desk.session), result) << name;
    platform::writeFile(desk.file(name), undamaged);
  }
}

// An upload sends the format of the databases, which clears all keys. Without one of the files it sends no format, and
// the keys are written over.
TEST(Keys, OfAFormerShopAreRemovedByEveryUpload) {
  for (const common::RegisterModel& model : common::configurableModels()) {
    if (!model.has(common::Touch))
      continue;
    const char* const fileOfAccounts = "Descr.CCI";
    for (const char* const missing : {"", fileOfAccounts}) {
      SCOPED_TRACE(QStringLiteral("%1 without %2").arg(model.name, missing).toStdString());
      FourKeysDesk desk(model.name, model.has(common::International) ? Language::English : Language::Italian);
      ASSERT_EQ(downloadFromRegister(desk.session, databases, desk.report), 0);
      if (*missing != 0)
        platform::deleteFile(desk.file(missing));
      Register former(model.name);
      for (const int database : {onRegister::accessKeys, onRegister::touchKeys})
        for (const int key : {2, 5, former.recordCount(database, noType)})  // the configuration has four
          former.setRecord(database, noType, key, {"0", "", "VECCHIO", "1", "2"});
      desk.linkTo(former);
      uploadToRegister(desk.session, databases, desk.report);
      EXPECT_EQ(former.dump().filter("VECCHIO"), QStringList());
    }
  }
}

// The build makes these configurations from the simulated register, which has PLUs of its own.
TEST(Keys, OfTheDefaultConfigurationsNameNoPlu) {
  constexpr int header = 1, keysOfADefault = 120;
  const char* const beginningOfSimulatedPluCodes = "80000000000";
  for (const char* const model : {"VTAP", "VELMORA 1800", "VELMORA 4200", "VELMORA 1800I", "VELMORA 4200I"}) {
    const Session session(model, QByteArray(model).endsWith('I') ? Language::English : Language::Italian);
    const QString folder =
        platform::testing::inBuild("suite/Zizerivizozir/Clienti/" + defaultConfigurationName(session));
    QByteArray keys = platform::readFile(folder + "/Descr.PIA");
    EXPECT_EQ(keys.size(), (header + keysOfADefault) * keyLength) << model;
    if (session.has(common::TouchKeyTable))
      keys += platform::readFile(folder + "/Descr.TAS");
    EXPECT_FALSE(keys.contains(beginningOfSimulatedPluCodes)) << model;
  }
}

}  // namespace
