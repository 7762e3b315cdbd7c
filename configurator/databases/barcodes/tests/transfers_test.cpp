#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/barcodes/selection.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/transfer/configurationcheck.h"
#include "devices/calls.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Fault::Kind;
using platform::boxes::Reply;

constexpr auto tooManyBarCodePlus = Text{821};

const QString longCode = "01080000000000191725123110abc;DEF-0123456789-0123456789";

QByteArray padded(const QByteArray& text, int width) {
  return text.leftJustified(width, ' ');
}

QByteArray words(std::initializer_list<int> numbers) {
  QByteArray bytes;
  for (const int number : numbers)
    bytes += QByteArray(1, char(number)) + '\0';
  return bytes;
}

// Every field with a value of its own, so that none can take another's place unseen.
void addFullPlu(Register& ecr) {
  ecr.setRecord(pluDatabase, 6, 0,
                {"ABC  ", "Riso", "1,01", "2,02", "3,03", "4,04", "12", "7", "2", "129", "9,50", "0,50", "3", "0,25",
                 "44", "1", "5", "0", "00"});
}

TEST(PluDownload, WritesTheFilesByteForByte) {
  PluDesk desk;
  desk.ecr.setFormat(pluDatabase, 6, 3);
  desk.ecr.setFormat(pluDatabase, 7, 2);
  desk.ecr.setFormat(pluDatabase, 17, 2);
  addFullPlu(desk.ecr);
  desk.ecr.setRecord(pluDatabase, 15, 0, {longCode, "FARMACO"});
  desk.download();

  const QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  ASSERT_EQ(main.size(), 8 * 210);
  EXPECT_EQ(main.mid(44, 57), "01" + QByteArray(50, '\0') + "00000");
  EXPECT_EQ(main.mid(101, 80), padded("PEX 1.0", 50) + words({2, 24, 4, 8, 3, 2, 1, 8, 8, 8, 1, 6}) + "6     ");
  EXPECT_EQ(platform::Record(main).real(181), 6 * 64);
  EXPECT_EQ(main.mid(189, 21), words({1, 1, 1, 2, 0}) + padded("01", 11));
  EXPECT_EQ(main.mid(210, 4), words({10, 6}));
  EXPECT_EQ(main.mid(210 + 128, 70), QByteArray(70, '\0'));
  EXPECT_EQ(main.mid(6 * 210, 210), padded("Riso", 24) + padded("ABC  \xb4", 40) + "6 " + padded("1,01", 16) +
                                        padded("2,02", 16) + padded("3,03", 16) + padded("4,04", 16) +
                                        "129     7  2  12 " + padded("9,50", 12) + padded("0,50", 12) +
                                        padded("3", 16) + padded("0,25", 16) + "15 0000");
  EXPECT_EQ(main.mid(7 * 210 + 24, 42), padded("----------\xb4", 40) + "15");

  const QByteArray side = platform::readFile(desk.file("Descr.PE1"));
  EXPECT_EQ(side.first(210), QByteArray(main).first(210).replace(175, 1, "0"));
  EXPECT_EQ(side.mid(210, 210), QByteArray(12, ' ') + QByteArray(100, '\0') + QByteArray(98, ' '));
  EXPECT_EQ(side.mid(2 * 210, 5 * 210), QByteArray(5 * 210, '\0'));
  EXPECT_EQ(side.mid(7 * 210 + 12), padded(longCode.toLatin1() + '\xb4', 198));

  EXPECT_EQ(readValidity(desk.session.configurationFolder, 3).stamp, platform::Record(main).real(408));
  EXPECT_EQ(checkConfiguration(desk.session), 0);
}

TEST(PluDownload, LeavesNoSideFileThatTheRegisterDoesNotNeed) {
  PluDesk desk("VELMORA 240");
  platform::writeFile(desk.file("Descr.PE1"), QByteArray(420, ' '));
  desk.download();
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.PE1")));
}

TEST(PluDownload, ThatFailsLeavesTheOldFiles) {
  const struct {
    Fault fault;
    const char* box;
    QStringList lines;
  } cases[] = {
      {{.kind = Kind::Garble, .command = "$3113", .times = 3, .after = 5}, nullptr, {"KO.(998)"}},  // the list's end
      {{.kind = Kind::Garble, .command = "$3113", .times = 3, .after = 2}, nullptr, {"KO.(998)"}},
      {{.command = "$3113", .after = 1}, nullptr, {"PLU BCR : 5\n", "KO.(5)"}},
      {{.command = "$3113", .after = 3}, nullptr, {"KO.(5)"}},
      {{.command = "$3113", .times = 3, .after = 3}, nullptr, {"KO.(5)"}},  // it refuses all that follows
      {{.command = "$3113!0", .value = 56},
       "Risposta NON prevista da ECR (PLU BCR) : 56     \n\n   I PLU non",
       {"PLU BCR : 56", "KO.(56)"}},
      {{.command = "$3102!2"}, nullptr, {"non esiste", "non sono stati scaricati.\n    KO.\n"}},
  };
  PluDesk desk;
  desk.download();
  const auto before = desk.files();
  addFullPlu(desk.ecr);
  for (const auto& [fault, box, lines] : cases) {
    desk.ecr.inject(fault);
    if (box != nullptr)
      expectBox(box);
    Report report;
    EXPECT_NE(downloadConfiguration(desk.session, barCodes, report), 0);
    for (const QString& line : lines)
      EXPECT_TRUE(report.says(line)) << report.lines.join(u'\n').toStdString();
    for (const char* name : {"Descr.PEX", "Descr.PE1", "ConfInfo.DAT"})
      EXPECT_TRUE(desk.files().at(name) == before.at(name)) << name;
  }
}

// Whether the register has moved on to the next PLU is not known then.
TEST(PluDownload, NeitherMissesNorDoublesAPluAfterAnUnheardAnswer) {
  PluDesk desk;
  addFullPlu(desk.ecr);
  desk.download();
  const auto plus = [&desk] { return platform::readFile(desk.file("Descr.PEX")).sliced(2 * 210); };
  const QByteArray all = plus();
  desk.session.link().channel.setAnswerTimeout(100);
  for (const Kind kind : {Kind::Garble, Kind::Silence, Kind::LateAnswer}) {
    for (int place = 0; place <= 6; ++place) {
      desk.ecr.inject({.kind = kind, .command = "$3113", .after = place});
      desk.download();
      EXPECT_EQ(plus(), all) << int(kind) << ' ' << place;
    }
  }
}

TEST(PluDownload, TakesAnyCodeAfterTheLastPluForTheEnd) {
  PluDesk desk;
  desk.ecr.inject({.command = "$3113", .value = 7, .times = 2, .after = 5});
  desk.download();
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).count(), 4);
}

TEST(PluDownload, RefusesADatabaseOfTheOlderSeries) {
  PluDesk desk;
  for (const QString name : {"3", "03"}) {
    common::Command format("3104");
    format.add(0).add(1).add(name);
    for (int number = 1; number <= 17; ++number)
      format.add(desk.ecr.format(pluDatabase, number));
    for (const common::Command& part : {format, common::Command("3104").add(0).add(4)})
      ASSERT_TRUE(desk.session.link().channel.exchange(part).done());
    if (name == "3")
      expectBox(desk.text(Text{870}));
    Report report;
    EXPECT_EQ(downloadBarCodePlus(desk.session, report).hasMoved(), name != "3");
    EXPECT_EQ(desk.sent("$3102!2").isEmpty(), name == "3");
  }
}

TEST(PluUpload, SendsEachPluAsItsRegisterWantsIt) {
  const QByteArray middle = "$1,01$2,02$3,03$4,04\"12!7!2#129$9,50$0,50!3$0,25";
  const struct {
    const char* model;
    Language language;
    QByteArray command;
  } cases[] = {
      {"VELMORA 240", Language::Italian, "$3119!0!6%ABC  $RISO" + middle + "!1!5  "},
      {"VELMORA 4200", Language::Italian, "$3119!0!6%ABC  $Riso" + middle + "!1!5  "},
      {"VELMORA 4200", Language::English, "$3119!0!6%ABC  $Riso" + middle + " !1!5  "},
      {"VELMORA 4200I", Language::English, "$3119!0!6%ABC  $Riso" + middle + "\"44!1!5  "},
  };
  for (const auto& [model, language, command] : cases) {
    PluDesk desk(model, language);
    addFullPlu(desk.ecr);
    desk.download();
    Report report;
    EXPECT_EQ(uploadBarCodePlus(desk.session, report), Outcome::done());
    EXPECT_EQ(desk.ecr.commands().back(), command) << model;
    EXPECT_EQ(report.counted, 5);
    EXPECT_EQ(platform::readLines(desk.suite.program() + "/ListaPLUBCR.txt").size(), 1);
  }
}

TEST(PluUpload, GivesAnotherRegisterTheSamePlusAndFormat) {
  PluDesk desk("VELMORA 4200I", Language::English);
  desk.ecr.setFormat(pluDatabase, 3, 20);
  desk.ecr.setFormat(pluDatabase, 6, 2);
  desk.ecr.setRecord(pluDatabase, 15, 0, {longCode, "Medicine"});
  desk.ecr.setRecord(pluDatabase, 6, 0, {QString(40, u'X'), "NO ROOM FOR THE MARK"});
  desk.download();
  Register other("VELMORA 4200I");
  other.setRecord(pluDatabase, 2, 0, {"12345670", "ITS OWN"});
  desk.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(plusOf(other), plusOf(desk.ecr));
}

TEST(PluUpload, NamesWhatTheRegisterDoesNotTake) {
  PluDesk desk("VELMORA 240");
  desk.download();
  desk.change(1, [](Plu& plu) { plu.deleted = true; });
  desk.change(2, [](Plu& plu) { plu.texts[pluField::price] = "abc"; });
  desk.change(5, [](Plu& plu) { plu.key = {"15", longCode}; });
  Report report;
  EXPECT_NE(uploadConfiguration(desk.session, barCodes, report), 0);
  EXPECT_EQ(desk.sent("$3112!0").size(), 3);
  EXPECT_TRUE(report.says("Err =5 in scrittura del PLU BCR  2 : 8000000000026"));
  EXPECT_TRUE(report.says(desk.text(Text{1452}) + longCode));
  EXPECT_EQ(report.fates["PEX"], Fate::Refused);
  EXPECT_EQ(plusOf(desk.ecr).size(), 1 + 2);
}

TEST(PluUpload, ListsThoseForWhichThereIsNoRoom) {
  PluDesk desk;
  desk.download();
  desk.ecr.setRecords(pluDatabase, 1, 2);
  expectBox(desk.text(tooManyBarCodePlus), Reply::Yes);
  Report report;
  EXPECT_NE(uploadConfiguration(desk.session, barCodes, report), 0);
  EXPECT_EQ(desk.sent("$3119").size(), 3);
  EXPECT_TRUE(report.says(desk.text(Text{874}) + "\n    " + QDir::toNativeSeparators(desk.suite.program()) +
                          "\n     2 PLU BCR :" + desk.text(Text{875})));
  EXPECT_EQ(report.fates["PEX"], Fate::Failed);
  EXPECT_EQ(
      platform::readFile(desk.suite.program() + "/ListaPLUBCR.txt"),
      "Codice        ;  Descrizione      ;  Link a Reparto  ;  PrezzoListino1        ;  PrezzoListino2        \r\n"
      "8000000000033     ;ARANCIATA 1,5 L              ;2       ;1,35                 ;0,00            \r\n"
      "80000013     ;CARAMELLE                    ;1       ;0,90                 ;0,00            \r\n");
}

TEST(PluUpload, AsksBeforeItClearsTheRegisterForAListThatDoesNotFit) {
  PluDesk desk;
  desk.download();
  desk.fillUpTo(8);
  desk.ecr.setRecords(pluDatabase, 1, 7);
  const QStringList before = plusOf(desk.ecr);
  expectBox(desk.text(tooManyBarCodePlus), Reply::No);
  Report report;
  uploadConfiguration(desk.session, barCodes, report);
  EXPECT_EQ(report.fates["PEX"], Fate::PassedOver);
  EXPECT_EQ(plusOf(desk.ecr), before);
}

TEST(PluUpload, StopsAtASilentRegister) {
  PluDesk desk;
  desk.download();
  desk.ecr.inject({.kind = Kind::Garble, .command = "$3119", .times = 2, .after = 1});
  const QString list = desk.suite.program() + "/ListaPLUBCR.txt";
  platform::writeLines(list, {"Codice", "of an earlier load"});
  Report report;
  EXPECT_EQ(uploadBarCodePlus(desk.session, report).kind, Outcome::Kind::BrokenOff);
  EXPECT_EQ(desk.sent("$3119").size(), 3);
  EXPECT_EQ(report.lines.last(), desk.text(Text{876}));
  EXPECT_EQ(platform::readLines(list).size(), 1);
}

// An import tells a few fields of a PLU, and the register has the others.
TEST(ChosenPlus, ClearOnlyWhatTheUserHasEmptied) {
  PluDesk desk;
  for (const auto& [number, value] : {std::pair(6, 2), {7, 2}, {13, 6}})
    desk.ecr.setFormat(pluDatabase, number, value);
  addFullPlu(desk.ecr);
  desk.download();
  const QStringList full = desk.ecr.record(pluDatabase, 6, 1);
  for (const QString left : {"", "0"}) {
    desk.change(5, [&](Plu& plu) {
      for (qsizetype field = pluField::price; field < plu.texts.size(); ++field)
        plu.texts[field] = left;
    });
    if (!left.isEmpty())
      expectBox(desk.text(Text{1425}), Reply::Yes);  // the stock is among them
    sendPlus(desk.session, {{5, PluWrite::Modify}}, [](const QString&) {});
    const QStringList now = desk.ecr.record(pluDatabase, 6, 1);
    EXPECT_EQ(now == full, left.isEmpty()) << now.join('|').toStdString();
    const bool isCleared = !now.mid(2).join(QString()).contains(QRegularExpression("[1-9]"));
    EXPECT_EQ(isCleared, !left.isEmpty()) << now.join('|').toStdString();
  }
}

TEST(ChosenPlus, AreRefusedWithTheTextThatIsTooLong) {
  PluDesk desk;
  desk.ecr.setFormat(pluDatabase, 3, 18);
  desk.download();
  const QString name(20, u'N');
  desk.change(1, [&name](Plu& plu) { plu.texts[pluField::description] = name; });
  QStringList told;
  sendPlus(desk.session, {{1, PluWrite::Modify}}, [&told](const QString& line) { told += line; });
  EXPECT_EQ(told.filter(" Errore =5 (Descrittore: " + name + ')').size(), 1) << told.join(u'\n').toStdString();
}

TEST(ChosenPlus, AreTakenWithoutWhatHasNoPlaceAndNamedWithIt) {
  constexpr int stockDigits = 13, discountForm = 14, discountKind = 15;  // the register's format numbers
  constexpr auto ownStock = Text{1425};
  const QString stock = "Qta. a magazzino: 1234567", discount = "Link Forma Sconto: 1; Link Tipo Sconto: 5";
  using enum PluWrite;
  const struct {
    std::map<int, int> format;
    PluWrite write;
    std::optional<Reply> sendsStock;  // what the user says where the register has counted another one
    QString left;
  } cases[] = {
      {{}, Insert, {}, {}},
      {{}, Modify, Reply::Yes, {}},
      {{{stockDigits, 6}}, Insert, {}, stock},
      {{}, Modify, Reply::No, {}},
      {{{stockDigits, 6}}, Modify, {}, stock},
      {{{stockDigits, 0}}, Modify, {}, stock},
      {{{discountForm, 0}, {discountKind, 0}}, Insert, {}, discount},
      {{{stockDigits, 0}, {discountForm, 0}, {discountKind, 0}}, Modify, {}, stock + "; " + discount},
  };
  for (const auto& [format, write, sendsStock, left] : cases) {
    PluDesk desk;
    desk.ecr.setFormat(pluDatabase, stockDigits, 7);
    addFullPlu(desk.ecr);
    desk.download();
    desk.change(5, [](Plu& plu) { plu.texts[pluField::stock] = "1234567"; });
    for (const auto& [number, value] : format)
      desk.ecr.setFormat(pluDatabase, number, value);
    if (write == Insert)
      deletePlu(desk.session, {"6", "ABC  "});
    if (sendsStock)
      expectBox(desk.text(ownStock), *sendsStock);
    QStringList told;
    sendPlus(desk.session, {{1, Modify}, {5, write}}, [&told](const QString& line) { told += line; });
    const auto lineOf = [](const char* code) { return "  PLU : " + QString(code).leftJustified(40) + " OK"; };
    const QString named = left.isEmpty() ? QString() : " (Non trova posto sull'ECR : " + left + ')';
    EXPECT_EQ(told.filter("PLU : "), QStringList({lineOf("8000000000019"), lineOf("ABC") + named}));
    EXPECT_EQ(desk.ecr.record(pluDatabase, 6, 1).contains("1234567"), !left.contains(stock) && sendsStock != Reply::No);
  }
}

// Whoever reads of another format loads all PLUs, which clears the register's.
TEST(ChosenPlus, AreNotOfAnotherFormatWhereTheRegisterIsSilent) {
  PluDesk desk;
  desk.download();
  desk.ecr.inject({.kind = Kind::Garble, .command = "$3102", .times = -1});
  const PluSelection chosen{{1, PluWrite::Modify}};
  QString told;
  EXPECT_EQ(sendPlus(desk.session, chosen, [&told](const QString& line) { told += line + '\n'; }), chosen);
  EXPECT_TRUE(told.contains(silenceText(desk.session))) << told.toStdString();
  EXPECT_FALSE(told.contains(desk.text(Text{639}))) << told.toStdString();
}

// Whose answer nobody heard: only what the register has as it was sent was inserted.
TEST(ChosenPlus, AreInsertedOnceAndReplaceNoOther) {
  PluDesk desk;
  const Format format = probePlus(desk.session).format;
  const auto insert = [&](const char* code, const char* price) {
    return writePlu(desk.session, PluWrite::Insert, {"1", code}, format, {"RISO", price, "", " "});
  };
  const QStringList before = desk.ecr.dump();
  desk.ecr.inject({.kind = Kind::Garble, .command = "$3112"});
  EXPECT_EQ(insert("8000000000019", "7,77"), pluExists);
  EXPECT_EQ(desk.ecr.dump(), before) << "it was there, with other data";

  desk.ecr.inject({.kind = Kind::Garble, .command = "$3112"});
  EXPECT_EQ(insert("8000000000040", "7.70"), 0);
  desk.ecr.inject({.kind = Kind::Garble, .command = {}, .times = -1});
  EXPECT_EQ(insert("8000000000057", "8.80"), devices::Answer::TimedOut);
  desk.ecr.clearFaults();
  EXPECT_EQ(insert("8000000000057", "8.80"), 0) << "the register had taken it";
  EXPECT_EQ(insert("8000000000057", "9.90"), pluExists);

  desk.ecr.inject({.kind = Kind::Garble, .command = {}, .times = -1});
  EXPECT_EQ(deletePlu(desk.session, {"1", "8000000000057"}), devices::Answer::TimedOut);
  desk.ecr.clearFaults();
  EXPECT_EQ(deletePlu(desk.session, {"1", "8000000000057"}), 0);

  // A refusal stays one where its reason does not hold.
  const QByteArray deletion = devices::encodeCall({"NDB", "Request", "31", "3116"});
  desk.ecr.inject({.command = deletion, .value = pluMissing, .times = 2});
  EXPECT_EQ(deletePlu(desk.session, {"1", "8000000000019"}), pluMissing);
  desk.ecr.inject({.command = "$3112", .value = pluExists, .times = 2});
  EXPECT_EQ(insert("8000000000057", "9.90"), pluExists);
}

TEST(PluFormat, IsComparedWithTheRegistersItemByItem) {
  PluDesk desk;
  desk.ecr.setFormat(pluDatabase, 13, 6);  // a stock
  desk.download();
  const platform::Record header = readHeader(desk.session, barCodePlus);
  const struct {
    int parameter, ifLower, ifHigher;  // the register's
  } cases[] = {{1, 14, 0},  {2, 8, 0},  {3, 0, 0},  {4, 7, 0},  {5, 11, 11},  {6, 9, 9},
               {7, 10, 10}, {8, 4, 4},  {9, 5, 0},  {10, 6, 0}, {11, 12, 12}, {12, 13, 13},
               {13, 0, 0},  {14, 0, 0}, {15, 0, 0}, {16, 0, 0}, {17, 0, 0}};
  for (const auto& [parameter, ifLower, ifHigher] : cases) {
    const int value = desk.ecr.format(pluDatabase, parameter);
    for (const auto& [step, result] : {std::pair(-1, ifLower), {1, ifHigher}, {0, 0}}) {
      desk.ecr.setFormat(pluDatabase, parameter, value + step);
      EXPECT_EQ(findBarCodeMisfit(desk.session, header), result) << parameter;
    }
  }
}

TEST(PluFormat, ThatMakesNoSenseIsToldAndNothingIsChosen) {
  PluDesk desk;
  desk.download();
  const platform::Record header = readHeader(desk.session, barCodePlus);
  desk.ecr.setFormat(pluDatabase, 13, 70'000);
  expectBox(" INFOPLUBCRPERCLONING :  6");
  EXPECT_EQ(findBarCodeMisfit(desk.session, header), NotChecked);
}

TEST(PluFilesTest, TakeTheShortCodeWhereThereIsNoLongOneAndRefuseToBeShort) {
  PluDesk desk("VELMORA 240");
  desk.download();
  QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  platform::writeFile(desk.file("Descr.PEX"), main.replace(2 * 210 + 64, 2, "15"));
  platform::writeFile(desk.file("Descr.PE1"), QByteArray(3 * 210, '\0'));
  const Plu plu = PluFiles(desk.session.configurationFolder).plu(1);
  EXPECT_EQ(plu.key, (PluKey{"15", "8000000000019"}));
  EXPECT_EQ(plu.texts[pluField::stock], "");

  platform::writeFile(desk.file("Descr.PEX"), main.chopped(1));
  EXPECT_FALSE(barCodePluMover.isWhole(desk.session));
}

TEST(PluDefaults, HaveTheFormatAndNoArticle) {
  const QString archive = platform::testing::inBuild("suite/Zizerivizozir/Clienti");
  const QStringList defaults = platform::foldersIn(archive).filter("DEFAULT", Qt::CaseInsensitive);
  EXPECT_FALSE(defaults.isEmpty());
  for (const QString& name : defaults) {
    const PluFiles files(archive + '/' + name);
    EXPECT_EQ(files.count(), 0);
    EXPECT_GT(descriptionLength(barCodePlus, files.format()), 0);
  }
}

}  // namespace
