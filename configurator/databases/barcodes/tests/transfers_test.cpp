#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/barcodes/selection.h"
#include "configurator/databases/barcodes/tests/shop.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/textfile.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Fault::Kind;
using platform::boxes::Reply;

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
  Shop shop;
  shop.ecr.setFormat(pluDatabase, 6, 3);
  shop.ecr.setFormat(pluDatabase, 7, 2);
  shop.ecr.setFormat(pluDatabase, 17, 2);
  addFullPlu(shop.ecr);
  shop.ecr.setRecord(pluDatabase, 15, 0, {longCode, "FARMACO"});
  shop.download();

  const QByteArray main = platform::readFile(shop.file("Descr.PEX"));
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

  const QByteArray side = platform::readFile(shop.file("Descr.PE1"));
  EXPECT_EQ(side.first(210), QByteArray(main).first(210).replace(175, 1, "0"));
  EXPECT_EQ(side.mid(210, 210), QByteArray(12, ' ') + QByteArray(100, '\0') + QByteArray(98, ' '));
  EXPECT_EQ(side.mid(2 * 210, 5 * 210), QByteArray(5 * 210, '\0'));
  EXPECT_EQ(side.mid(7 * 210 + 12), padded(longCode.toLatin1() + '\xb4', 198));

  EXPECT_EQ(readValidity(shop.session.configurationFolder, 3).stamp, platform::Record(main).real(408));
  EXPECT_EQ(checkConfiguration(shop.session), 0);
}

TEST(PluDownload, LeavesNoSideFileThatTheRegisterDoesNotNeed) {
  Shop shop("VELMORA 240");
  platform::writeFile(shop.file("Descr.PE1"), QByteArray(420, ' '));
  shop.download();
  EXPECT_FALSE(platform::fileExists(shop.file("Descr.PE1")));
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
  Shop shop;
  shop.download();
  const auto before = shop.files();
  addFullPlu(shop.ecr);
  for (const auto& [fault, box, lines] : cases) {
    shop.ecr.inject(fault);
    if (box != nullptr)
      expectBox(box);
    Report report;
    EXPECT_NE(downloadConfiguration(shop.session, barCodes, report), 0);
    for (const QString& line : lines)
      EXPECT_TRUE(report.says(line)) << report.lines.join(u'\n').toStdString();
    for (const char* name : {"Descr.PEX", "Descr.PE1", "ConfInfo.DAT"})
      EXPECT_TRUE(shop.files().at(name) == before.at(name)) << name;
  }
}

// Whether the register has moved on to the next PLU is not known then.
TEST(PluDownload, NeitherMissesNorDoublesAPluAfterAnUnheardAnswer) {
  Shop shop;
  addFullPlu(shop.ecr);
  shop.download();
  const auto plus = [&shop] { return platform::readFile(shop.file("Descr.PEX")).sliced(2 * 210); };
  const QByteArray all = plus();
  shop.session.link().channel.setAnswerTimeout(100);
  for (const Kind kind : {Kind::Garble, Kind::Silence, Kind::LateAnswer}) {
    for (int place = 0; place <= 6; ++place) {
      shop.ecr.inject({.kind = kind, .command = "$3113", .after = place});
      shop.download();
      EXPECT_EQ(plus(), all) << int(kind) << ' ' << place;
    }
  }
}

TEST(PluDownload, TakesAnyCodeAfterTheLastPluForTheEnd) {
  Shop shop;
  shop.ecr.inject({.command = "$3113", .value = 7, .times = 2, .after = 5});
  shop.download();
  EXPECT_EQ(PluFiles(shop.session.configurationFolder).count(), 4);
}

TEST(PluDownload, RefusesADatabaseOfTheOlderSeries) {
  Shop shop;
  for (const QString name : {"3", "03"}) {
    common::Command format("3104");
    format.add(0).add(1).add(name);
    for (int number = 1; number <= 17; ++number)
      format.add(shop.ecr.format(pluDatabase, number));
    for (const common::Command& part : {format, common::Command("3104").add(0).add(4)})
      ASSERT_TRUE(shop.session.link().channel.exchange(part).done());
    if (name == "3")
      expectBox(shop.text(Text{870}));
    Report report;
    EXPECT_EQ(TRANSFDAECR_PLUBCR(shop.session, report).hasMoved(), name != "3");
    EXPECT_EQ(shop.sent("$3102!2").isEmpty(), name == "3");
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
    Shop shop(model, language);
    addFullPlu(shop.ecr);
    shop.download();
    Report report;
    EXPECT_EQ(TRANSFDAFILE_PLUBCR(shop.session, report), Outcome::done());
    EXPECT_EQ(shop.ecr.commands().back(), command) << model;
    EXPECT_EQ(report.counted, 5);
    EXPECT_EQ(platform::readLines(shop.suite.program() + "/ListaPLUBCR.txt").size(), 1);
  }
}

TEST(PluUpload, GivesAnotherRegisterTheSamePlusAndFormat) {
  Shop shop("VELMORA 4200I", Language::English);
  shop.ecr.setFormat(pluDatabase, 3, 20);
  shop.ecr.setFormat(pluDatabase, 6, 2);
  shop.ecr.setRecord(pluDatabase, 15, 0, {longCode, "Medicine"});
  shop.ecr.setRecord(pluDatabase, 6, 0, {QString(40, u'X'), "NO ROOM FOR THE MARK"});
  shop.download();
  Register other("VELMORA 4200I");
  other.setRecord(pluDatabase, 2, 0, {"12345670", "ITS OWN"});
  shop.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(shop.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(plusOf(other), plusOf(shop.ecr));
}

TEST(PluUpload, NamesWhatTheRegisterDoesNotTake) {
  Shop shop("VELMORA 240");
  shop.download();
  shop.change(1, [](Plu& plu) { plu.deleted = true; });
  shop.change(2, [](Plu& plu) { plu.texts[pluField::price] = "abc"; });
  shop.change(5, [](Plu& plu) { plu.key = {"15", longCode}; });
  Report report;
  EXPECT_NE(uploadConfiguration(shop.session, barCodes, report), 0);
  EXPECT_EQ(shop.sent("$3112!0").size(), 3);
  EXPECT_TRUE(report.says("Err =5 in scrittura del PLU BCR  2 : 8000000000026"));
  EXPECT_TRUE(report.says(shop.text(Text{1452}) + longCode));
  EXPECT_EQ(report.fates["PEX"], Fate::Refused);
  EXPECT_EQ(plusOf(shop.ecr).size(), 1 + 2);
}

TEST(PluUpload, ListsThoseForWhichThereIsNoRoom) {
  Shop shop;
  shop.download();
  shop.ecr.setRecords(pluDatabase, 1, 2);
  expectBox(shop.text(Text{821}), Reply::Yes);
  Report report;
  EXPECT_NE(uploadConfiguration(shop.session, barCodes, report), 0);
  EXPECT_EQ(shop.sent("$3119").size(), 3);
  EXPECT_TRUE(report.says(shop.text(Text{874}) + "\n    " + QDir::toNativeSeparators(shop.suite.program()) +
                          "\n     2 PLU BCR :" + shop.text(Text{875})));
  EXPECT_EQ(report.fates["PEX"], Fate::Failed);
  EXPECT_EQ(
      platform::readFile(shop.suite.program() + "/ListaPLUBCR.txt"),
      "Codice        ;  Descrizione      ;  Link a Reparto  ;  PrezzoListino1        ;  PrezzoListino2        \r\n"
      "8000000000033     ;ARANCIATA 1,5 L              ;2       ;1,35                 ;0,00            \r\n"
      "80000013     ;CARAMELLE                    ;1       ;0,90                 ;0,00            \r\n");
}

TEST(PluUpload, AsksBeforeItClearsTheRegisterForAListThatDoesNotFit) {
  Shop shop;
  shop.download();
  shop.fillUpTo(8);
  shop.ecr.setRecords(pluDatabase, 1, 7);
  const QStringList before = plusOf(shop.ecr);
  expectBox(shop.text(Text{821}), Reply::No);
  Report report;
  uploadConfiguration(shop.session, barCodes, report);
  EXPECT_EQ(report.fates["PEX"], Fate::PassedOver);
  EXPECT_EQ(plusOf(shop.ecr), before);
}

TEST(PluUpload, StopsAtASilentRegister) {
  Shop shop;
  shop.download();
  shop.ecr.inject({.kind = Kind::Garble, .command = "$3119", .times = 2, .after = 1});
  const QString list = shop.suite.program() + "/ListaPLUBCR.txt";
  platform::writeLines(list, {"Codice", "of an earlier load"});
  Report report;
  EXPECT_EQ(TRANSFDAFILE_PLUBCR(shop.session, report).kind, Outcome::Kind::BrokenOff);
  EXPECT_EQ(shop.sent("$3119").size(), 3);
  EXPECT_EQ(report.lines.last(), shop.text(Text{876}));
  EXPECT_EQ(platform::readLines(list).size(), 1);
}

// An import tells a few fields of a PLU, and the register has the others.
TEST(ChosenPlus, ClearOnlyWhatTheUserHasEmptied) {
  Shop shop;
  for (const auto& [number, value] : {std::pair(6, 2), {7, 2}, {13, 6}})
    shop.ecr.setFormat(pluDatabase, number, value);
  addFullPlu(shop.ecr);
  shop.download();
  const QStringList full = shop.ecr.record(pluDatabase, 6, 1);
  for (const QString left : {"", "0"}) {
    shop.change(5, [&](Plu& plu) {
      for (qsizetype field = pluField::price; field < plu.texts.size(); ++field)
        plu.texts[field] = left;
    });
    if (!left.isEmpty())
      expectBox(shop.text(Text{1425}), Reply::Yes);  // the stock is among them
    TrasferimentoSelettivo(shop.session, {{5, PluWrite::Modify}}, [](const QString&) {});
    const QStringList now = shop.ecr.record(pluDatabase, 6, 1);
    EXPECT_EQ(now == full, left.isEmpty()) << now.join('|').toStdString();
    const bool isCleared = !now.mid(2).join(QString()).contains(QRegularExpression("[1-9]"));
    EXPECT_EQ(isCleared, !left.isEmpty()) << now.join('|').toStdString();
  }
}

TEST(ChosenPlus, AreRefusedWithTheTextThatIsTooLong) {
  Shop shop;
  shop.ecr.setFormat(pluDatabase, 3, 18);
  shop.download();
  const QString name(20, u'N');
  shop.change(1, [&name](Plu& plu) { plu.texts[pluField::description] = name; });
  QStringList told;
  TrasferimentoSelettivo(shop.session, {{1, PluWrite::Modify}}, [&told](const QString& line) { told += line; });
  EXPECT_EQ(told.filter(" Errore =5 (Descrittore: " + name + ')').size(), 1) << told.join(u'\n').toStdString();
}

// Whoever reads of another format loads all PLUs, which clears the register's.
TEST(ChosenPlus, AreNotOfAnotherFormatWhereTheRegisterIsSilent) {
  Shop shop;
  shop.download();
  shop.ecr.inject({.kind = Kind::Garble, .command = "$3102", .times = -1});
  const PluSelection chosen{{1, PluWrite::Modify}};
  QString told;
  EXPECT_EQ(TrasferimentoSelettivo(shop.session, chosen, [&told](const QString& line) { told += line + '\n'; }),
            chosen);
  EXPECT_TRUE(told.contains(silenceText(shop.session))) << told.toStdString();
  EXPECT_FALSE(told.contains(shop.text(Text{639}))) << told.toStdString();
}

// Whose answer nobody heard: only what the register has as it was sent was inserted.
TEST(ChosenPlus, AreInsertedOnceAndReplaceNoOther) {
  Shop shop;
  const Format format = probePlus(shop.session).format;
  const auto insert = [&](const char* code, const char* price) {
    return writePlu(shop.session, PluWrite::Insert, {"1", code}, format, {"RISO", price, "", " "});
  };
  const QStringList before = shop.ecr.dump();
  shop.ecr.inject({.kind = Kind::Garble, .command = "$3112"});
  EXPECT_EQ(insert("8000000000019", "7,77"), pluExists);
  EXPECT_EQ(shop.ecr.dump(), before) << "it was there, with other data";

  shop.ecr.inject({.kind = Kind::Garble, .command = "$3112"});
  EXPECT_EQ(insert("8000000000040", "7.70"), 0);
  shop.ecr.inject({.kind = Kind::Garble, .command = {}, .times = -1});
  EXPECT_EQ(insert("8000000000057", "8.80"), devices::Answer::TimedOut);
  shop.ecr.clearFaults();
  EXPECT_EQ(insert("8000000000057", "8.80"), 0) << "the register had taken it";
  EXPECT_EQ(insert("8000000000057", "9.90"), pluExists);

  shop.ecr.inject({.kind = Kind::Garble, .command = {}, .times = -1});
  EXPECT_EQ(deletePlu(shop.session, {"1", "8000000000057"}), devices::Answer::TimedOut);
  shop.ecr.clearFaults();
  EXPECT_EQ(deletePlu(shop.session, {"1", "8000000000057"}), 0);
}

TEST(PluFormat, IsComparedWithTheRegistersItemByItem) {
  Shop shop;
  shop.download();
  const platform::Record header = readHeader(shop.session, barCodePlus);
  const struct {
    int parameter, ifLower, ifHigher;  // the register's
  } cases[] = {{1, 14, 0},  {2, 8, 0}, {3, 0, 0}, {4, 7, 0},  {5, 11, 11},  {6, 9, 9},
               {7, 10, 10}, {8, 4, 4}, {9, 5, 0}, {10, 6, 0}, {11, 12, 12}, {12, 13, 13}};
  for (const auto& [parameter, ifLower, ifHigher] : cases) {
    const int value = shop.ecr.format(pluDatabase, parameter);
    for (const auto& [step, result] : {std::pair(-1, ifLower), {1, ifHigher}, {0, 0}}) {
      shop.ecr.setFormat(pluDatabase, parameter, value + step);
      EXPECT_EQ(findBarCodeMisfit(shop.session, header), result) << parameter;
    }
  }
}

TEST(PluFormat, ThatMakesNoSenseIsToldAndNothingIsChosen) {
  Shop shop;
  shop.download();
  const platform::Record header = readHeader(shop.session, barCodePlus);
  shop.ecr.setFormat(pluDatabase, 13, 70'000);
  expectBox(" INFOPLUBCRPERCLONING :  6");
  EXPECT_EQ(findBarCodeMisfit(shop.session, header), NotChecked);
}

TEST(PluFilesTest, TakeTheShortCodeWhereThereIsNoLongOneAndRefuseToBeShort) {
  Shop shop("VELMORA 240");
  shop.download();
  QByteArray main = platform::readFile(shop.file("Descr.PEX"));
  platform::writeFile(shop.file("Descr.PEX"), main.replace(2 * 210 + 64, 2, "15"));
  platform::writeFile(shop.file("Descr.PE1"), QByteArray(3 * 210, '\0'));
  const Plu plu = PluFiles(shop.session.configurationFolder).plu(1);
  EXPECT_EQ(plu.key, (PluKey{"15", "8000000000019"}));
  EXPECT_EQ(plu.texts[pluField::stock], "");

  platform::writeFile(shop.file("Descr.PEX"), main.chopped(1));
  EXPECT_FALSE(barCodePluMover.isWhole(shop.session));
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
