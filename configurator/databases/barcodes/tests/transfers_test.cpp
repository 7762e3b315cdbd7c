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

constexpr auto differsFromRegister = Text{639};
constexpr auto tooManyBarCodePlus = Text{821};
constexpr auto olderSeries = Text{870};
constexpr auto seeList = Text{874};
constexpr auto loaded = Text{875};
constexpr auto loadBrokenOff = Text{876};
constexpr auto sendStockToo = Text{1425};
constexpr auto noDataMatrix = Text{1452};

constexpr int fromNowOn = -1;

// Numbers of the register's format.
constexpr int textLength = 3, logo = 6, promotionKind = 7, stockDigits = 13, discountForm = 14, discountKind = 15,
              markUpKind = 17;

// Of type 15, Data-Matrix. Its side file keeps such a code.
const QString longCode = "01080000000000191725123110abc;DEF-0123456789-0123456789";

constexpr auto codeEnd = '\xb4';  // stands behind a code in the files

QByteArray padded(const QByteArray& text, int width) {
  return text.leftJustified(width, ' ');
}

QByteArray words(std::initializer_list<int> numbers) {
  QByteArray bytes;
  for (const int number : numbers)
    bytes += QByteArray(1, char(number)) + '\0';
  return bytes;
}

// The records of both files: the header is -1, the validity record 0.
QByteArray recordIn(const QByteArray& file, int plu) {
  return file.mid((1 + plu) * pluRecordLength, pluRecordLength);
}

// The fifth PLU. Every field has a value of its own, so that none can take another's place unseen.
void addFullPlu(Register& ecr) {
  ecr.setRecord(pluDatabase, 6, 0,
                {"ABC  ", "Riso", "1,01", "2,02", "3,03", "4,04", "12", "7", "2", "129", "9,50", "0,50", "3", "0,25",
                 "44", "1", "5", "0", "00"});
}

// The register has six PLUs: its own four, the full one, and one with a long code.
class FullPluDesk : public PluDesk {
 public:
  FullPluDesk() {
    ecr.setFormat(pluDatabase, logo, 3);
    ecr.setFormat(pluDatabase, promotionKind, 2);
    ecr.setFormat(pluDatabase, markUpKind, 2);
    addFullPlu(ecr);
    ecr.setRecord(pluDatabase, 15, 0, {longCode, "FARMACO"});
    download();
  }
};

TEST(PluDownload, WritesTheMainFileByteForByte) {
  const FullPluDesk desk;
  const QByteArray file = platform::readFile(desk.file("Descr.PEX"));
  ASSERT_EQ(file.size(), (2 + 6) * pluRecordLength);
  EXPECT_EQ(file.mid(44, 57), "01" + QByteArray(50, '\0') + "00000") << "the layout, and what nobody uses";
  EXPECT_EQ(file.mid(101, 80), padded("PEX 1.0", 50) + words({2, 24, 4, 8, 3, 2, 1, 8, 8, 8, 1, 6}) + "6     ")
      << "the format's name, twelve format numbers, the number of PLUs";
  constexpr int spaceOfPlu = 64;
  EXPECT_EQ(platform::Record(file).real(181), 6 * spaceOfPlu);
  EXPECT_EQ(file.mid(189, 21), words({1, 1, 1, 2, 0}) + padded("01", 11)) << "the younger format numbers";
  const QByteArray validityRecord = recordIn(file, 0);
  EXPECT_EQ(validityRecord.first(4), words({10, 6})) << "the first numbers about the totals";
  EXPECT_EQ(validityRecord.mid(128, 70), QByteArray(70, '\0'));
  EXPECT_EQ(recordIn(file, 5), padded("Riso", 24) + padded("ABC  " + QByteArray(1, codeEnd), 40) + "6 " +
                                   padded("1,01", 16) + padded("2,02", 16) + padded("3,03", 16) + padded("4,04", 16) +
                                   "129     7  2  12 " + padded("9,50", 12) + padded("0,50", 12) + padded("3", 16) +
                                   padded("0,25", 16) + "15 0000");
  EXPECT_EQ(recordIn(file, 6).mid(24, 42), padded("----------" + QByteArray(1, codeEnd), 40) + "15")
      << "the long code is in the side file";
}

TEST(PluDownload, WritesStockAndLongCodeIntoTheSideFile) {
  const FullPluDesk desk;
  const QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  const QByteArray side = platform::readFile(desk.file("Descr.PE1"));
  constexpr int pluCountAt = 175;
  EXPECT_EQ(recordIn(side, -1), recordIn(main, -1).replace(pluCountAt, 1, "0")) << "the header is not the main file's";
  EXPECT_EQ(recordIn(side, 0), QByteArray(12, ' ') + QByteArray(100, '\0') + QByteArray(98, ' '));
  for (int plu = 1; plu <= 5; ++plu)
    EXPECT_EQ(recordIn(side, plu), QByteArray(pluRecordLength, '\0')) << "PLU " << plu << " has neither of them";
  constexpr int stockWidth = 12;
  EXPECT_EQ(recordIn(side, 6).mid(stockWidth), padded(longCode.toLatin1() + codeEnd, pluRecordLength - stockWidth));
}

TEST(PluDownload, LeavesAConfigurationThatIsInOrder) {
  FullPluDesk desk;
  constexpr int validityRecord = 3, stampAt = 408;
  const platform::Record file(platform::readFile(desk.file("Descr.PEX")));
  EXPECT_EQ(readValidity(desk.session.configurationFolder, validityRecord).stamp, file.real(stampAt));
  EXPECT_EQ(checkConfiguration(desk.session), 0);
}

TEST(PluDownload, LeavesNoSideFileThatTheRegisterDoesNotNeed) {
  PluDesk desk("VELMORA 240");  // has neither a stock nor long codes
  platform::writeFile(desk.file("Descr.PE1"), QByteArray(2 * pluRecordLength, ' '));
  desk.download();
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.PE1")));
}

// The program first asks for a code that no PLU has. That puts the register before its first PLU, and each further
// question gives the next one.
TEST(PluDownload, ThatFailsLeavesTheOldFiles) {
  const struct {
    const char* when;
    Fault fault;
    const char* box;
    QStringList lines;
  } cases[] = {
      {"nobody understands the answers from the fifth PLU on",
       {.kind = Kind::Garble, .command = pluCommand::read, .times = 3, .after = 5},
       nullptr,
       {"KO.(998)"}},
      {"nobody understands the answers from the second PLU on",
       {.kind = Kind::Garble, .command = pluCommand::read, .times = 3, .after = 2},
       nullptr,
       {"KO.(998)"}},
      {"the first PLU is refused", {.command = pluCommand::read, .after = 1}, nullptr, {"PLU BCR : 5\n", "KO.(5)"}},
      {"the third PLU is refused", {.command = pluCommand::read, .after = 3}, nullptr, {"KO.(5)"}},
      {"all is refused from the third PLU on",
       {.command = pluCommand::read, .times = 3, .after = 3},
       nullptr,
       {"KO.(5)"}},
      {"the code that no PLU has is refused for another reason",
       {.command = pluCommand::readByCode, .value = 56},
       "Risposta NON prevista da ECR (PLU BCR) : 56     \n\n   I PLU non",
       {"PLU BCR : 56", "KO.(56)"}},
      {"the format is refused",
       {.command = "$3102!2"},
       nullptr,
       {"non esiste", "non sono stati scaricati.\n    KO.\n"}},
  };
  PluDesk desk;
  desk.download();
  const auto before = desk.files();
  addFullPlu(desk.ecr);
  for (const auto& [when, fault, box, lines] : cases) {
    SCOPED_TRACE(when);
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

// Each question gives the register's next PLU. Where no answer is heard, nobody knows whether the register has moved
// on.
TEST(PluDownload, NeitherMissesNorDoublesAPluAfterAnUnheardAnswer) {
  PluDesk desk;
  addFullPlu(desk.ecr);
  desk.download();
  const auto plus = [&desk] { return platform::readFile(desk.file("Descr.PEX")).sliced(2 * pluRecordLength); };
  const QByteArray all = plus();
  desk.session.link().channel.setAnswerTimeout(100);
  for (const Kind kind : {Kind::Garble, Kind::Silence, Kind::LateAnswer}) {
    for (int heard = 0; heard <= 6; ++heard) {
      desk.ecr.inject({.kind = kind, .command = pluCommand::read, .after = heard});
      desk.download();
      EXPECT_EQ(plus(), all) << "fault " << int(kind) << " after " << heard << " answers";
    }
  }
}

TEST(PluDownload, TakesAnyCodeAfterTheLastPluForTheEnd) {
  PluDesk desk;  // with four PLUs
  constexpr int anyCode = 7;
  constexpr int start = 1;  // the question that puts the register before its first PLU
  desk.ecr.inject({.command = pluCommand::read, .value = anyCode, .times = 2, .after = start + 4});
  desk.download();
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).count(), 4);
}

// Programs for an older series of registers format the database under the name "3".
TEST(PluDownload, RefusesADatabaseOfTheOlderSeries) {
  PluDesk desk;
  for (const QString name : {"3", "03"}) {
    const bool isOlder = name == "3";
    common::Command format("3104");
    format.add(0).add(1).add(name);
    for (int number = 1; number <= 17; ++number)
      format.add(desk.ecr.format(pluDatabase, number));
    const auto carryOut = common::Command("3104").add(0).add(4);
    for (const common::Command& part : {format, carryOut})
      ASSERT_TRUE(desk.session.link().channel.exchange(part).done());
    if (isOlder)
      expectBox(desk.text(olderSeries));
    Report report;
    EXPECT_EQ(downloadBarCodePlus(desk.session, report).hasMoved(), !isOlder);
    EXPECT_EQ(desk.sent("$3102!2").isEmpty(), isOlder) << "the format numbers are asked for";
  }
}

// Older models print capitals only. Those for Italy have no place for a stock, which is 44 here; others have one, which
// stays empty where the register keeps none. In front of each field of a command stands a character for its length.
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
    EXPECT_EQ(platform::readLines(desk.suite.program() + "/ListaPLUBCR.txt").size(), 1)
        << "the list of PLUs that were not loaded has more than its heading";
  }
}

TEST(PluUpload, GivesAnotherRegisterTheSamePlusAndFormat) {
  PluDesk desk("VELMORA 4200I", Language::English);
  desk.ecr.setFormat(pluDatabase, textLength, 20);
  desk.ecr.setFormat(pluDatabase, logo, 2);
  desk.ecr.setRecord(pluDatabase, 15, 0, {longCode, "Medicine"});
  const QString fillsItsPlace(40, u'X');
  desk.ecr.setRecord(pluDatabase, 6, 0, {fillsItsPlace, "NO ROOM FOR THE MARK"});
  desk.download();
  Register other("VELMORA 4200I");
  other.setRecord(pluDatabase, 2, 0, {"12345670", "ITS OWN"});
  desk.open(other);
  Report report;
  EXPECT_EQ(uploadConfiguration(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(plusOf(other), plusOf(desk.ecr));
}

TEST(PluUpload, NamesWhatTheRegisterDoesNotTake) {
  PluDesk desk("VELMORA 240");  // knows no Data-Matrix codes
  desk.download();
  desk.change(1, [](Plu& plu) { plu.deleted = true; });
  desk.change(2, [](Plu& plu) { plu.texts[pluField::price] = "abc"; });
  desk.change(5, [](Plu& plu) { plu.key = {"15", longCode}; });
  Report report;
  EXPECT_NE(uploadConfiguration(desk.session, barCodes, report), 0);
  EXPECT_EQ(desk.sent("$3112!0").size(), 3) << "all but the deleted one and the long code";
  EXPECT_TRUE(report.says("Err =5 in scrittura del PLU BCR  2 : 8000000000026"));
  EXPECT_TRUE(report.says(desk.text(noDataMatrix) + longCode));
  EXPECT_EQ(report.fates["PEX"], Fate::Refused);
  EXPECT_EQ(plusOf(desk.ecr).size(), 1 + 2) << "the format, and PLUs 3 and 4";
}

TEST(PluUpload, ListsThoseForWhichThereIsNoRoom) {
  PluDesk desk;  // with four PLUs
  desk.download();
  desk.ecr.setRecords(pluDatabase, 1, 2);
  expectBox(desk.text(tooManyBarCodePlus), Reply::Yes);
  Report report;
  EXPECT_NE(uploadConfiguration(desk.session, barCodes, report), 0);
  EXPECT_EQ(desk.sent(pluCommand::load).size(), 3) << "the register refuses the third one";
  EXPECT_TRUE(report.says(desk.text(seeList) + "\n    " + QDir::toNativeSeparators(desk.suite.program()) +
                          "\n     2 PLU BCR :" + desk.text(loaded)));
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
  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::load, .times = 2, .after = 1});
  const QString list = desk.suite.program() + "/ListaPLUBCR.txt";
  platform::writeLines(list, {"Codice", "of an earlier load"});
  Report report;
  EXPECT_EQ(uploadBarCodePlus(desk.session, report).kind, Outcome::Kind::BrokenOff);
  EXPECT_EQ(desk.sent(pluCommand::load).size(), 3) << "the first PLU, and the second one twice";
  EXPECT_EQ(report.lines.last(), desk.text(loadBrokenOff));
  EXPECT_EQ(platform::readLines(list).size(), 1) << "the list of an earlier load passes for that of this one";
}

// A text that is empty was never told, such as most fields of an imported PLU. One that the user emptied is 0.
TEST(ChosenPlus, ClearOnlyWhatTheUserHasEmptied) {
  PluDesk desk;
  for (const auto& [number, value] : {std::pair(logo, 2), {promotionKind, 2}, {stockDigits, 6}})
    desk.ecr.setFormat(pluDatabase, number, value);
  addFullPlu(desk.ecr);
  desk.download();
  const QStringList full = desk.ecr.record(pluDatabase, 6, 1);
  for (const QString left : {"", "0"}) {
    const bool isEmptied = left == "0";
    desk.change(5, [&](Plu& plu) {
      for (qsizetype field = pluField::price; field < plu.texts.size(); ++field)
        plu.texts[field] = left;
    });
    if (isEmptied)
      expectBox(desk.text(sendStockToo), Reply::Yes);
    sendPlus(desk.session, {{5, PluWrite::Modify}}, [](const QString&) {});
    const QStringList now = desk.ecr.record(pluDatabase, 6, 1);
    EXPECT_EQ(now == full, !isEmptied) << now.join('|').toStdString();
    const QString behindTheName = now.mid(2).join(QString());
    EXPECT_EQ(behindTheName.contains(QRegularExpression("[1-9]")), !isEmptied) << now.join('|').toStdString();
  }
}

TEST(ChosenPlus, AreRefusedWithTheTextThatIsTooLong) {
  PluDesk desk;
  desk.ecr.setFormat(pluDatabase, textLength, 18);
  desk.download();
  const QString name(20, u'N');
  desk.change(1, [&name](Plu& plu) { plu.texts[pluField::description] = name; });
  QStringList lines;
  sendPlus(desk.session, {{1, PluWrite::Modify}}, [&lines](const QString& line) { lines += line; });
  EXPECT_EQ(lines.filter(" Errore =5 (Descrittore: " + name + ')').size(), 1) << lines.join(u'\n').toStdString();
}

// The PLU has a stock of seven digits and a link to discount 1-5. Each case changes the register's format.
TEST(ChosenPlus, AreTakenWithoutWhatHasNoPlaceAndNamedWithIt) {
  const QString stock = "Qta. a magazzino: 1234567", discount = "Link Forma Sconto: 1; Link Tipo Sconto: 5";
  using enum PluWrite;
  const struct {
    std::map<int, int> format;
    PluWrite write;
    std::optional<Reply> sendsStock;  // the answer where the register has counted another stock
    QString left;                     // out, and named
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
      expectBox(desk.text(sendStockToo), *sendsStock);
    QStringList lines;
    sendPlus(desk.session, {{1, Modify}, {5, write}}, [&lines](const QString& line) { lines += line; });
    const auto lineOf = [](const char* code) { return "  PLU : " + QString(code).leftJustified(40) + " OK"; };
    const QString named = left.isEmpty() ? QString() : " (Non trova posto sull'ECR : " + left + ')';
    EXPECT_EQ(lines.filter("PLU : "), QStringList({lineOf("8000000000019"), lineOf("ABC") + named}));
    EXPECT_EQ(desk.ecr.record(pluDatabase, 6, 1).contains("1234567"), !left.contains(stock) && sendsStock != Reply::No);
  }
}

// A user who reads that the format differs loads all PLUs instead, which clears the register's.
TEST(ChosenPlus, AreNotSaidToBeOfAnotherFormatWhereTheRegisterIsSilent) {
  PluDesk desk;
  desk.download();
  const char* const questionsForTheFormat = "$3102";
  desk.ecr.inject({.kind = Kind::Garble, .command = questionsForTheFormat, .times = fromNowOn});
  const PluSelection chosen{{1, PluWrite::Modify}};
  QString lines;
  const PluSelection notSent = sendPlus(desk.session, chosen, [&lines](const QString& line) { lines += line + '\n'; });
  EXPECT_EQ(notSent, chosen);
  EXPECT_TRUE(lines.contains(silenceText(desk.session))) << lines.toStdString();
  EXPECT_FALSE(lines.contains(desk.text(differsFromRegister))) << lines.toStdString();
}

// Inserts a PLU of type 1, or tells why not.
int insert(PluDesk& desk, const char* code, const char* price) {
  const Format format = probePlus(desk.session).format;
  return writePlu(desk.session, PluWrite::Insert, {"1", code}, format, {"RISO", price, "", " "});
}

// When nobody hears whether a PLU was inserted, the program asks for it. If the register has it as it was sent, it was.
TEST(ChosenPlus, AreInsertedOnceAndReplaceNoOther) {
  PluDesk desk;
  const QStringList before = desk.ecr.dump();
  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::insert});
  EXPECT_EQ(insert(desk, "8000000000019", "7,77"), pluExists);
  EXPECT_EQ(desk.ecr.dump(), before) << "it was there, with other data";

  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::insert});
  EXPECT_EQ(insert(desk, "8000000000040", "7.70"), 0);
  EXPECT_EQ(insert(desk, "8000000000040", "7.70"), 0) << "the register had taken it";
  EXPECT_EQ(insert(desk, "8000000000040", "9.90"), pluExists);
}

// Nobody hears the answers, but the register carries the commands out.
TEST(ChosenPlus, CanBeInsertedAndDeletedAgainAfterTheRegisterWasSilent) {
  PluDesk desk;
  const Format format = probePlus(desk.session).format;
  const PluKey key{"1", "8000000000057"};
  const auto write = [&] { return writePlu(desk.session, PluWrite::Insert, key, format, {"RISO", "8.80", "", " "}); };
  const Fault silence{.kind = Kind::Garble, .command = {}, .times = fromNowOn};
  desk.ecr.inject(silence);
  EXPECT_EQ(write(), devices::Answer::TimedOut);
  desk.ecr.clearFaults();
  EXPECT_EQ(write(), 0) << "the register had taken it";

  desk.ecr.inject(silence);
  EXPECT_EQ(deletePlu(desk.session, key), devices::Answer::TimedOut);
  desk.ecr.clearFaults();
  EXPECT_EQ(deletePlu(desk.session, key), 0) << "the register had deleted it";
}

// The register says that a PLU is missing, or there, and a question for the PLU shows the opposite.
TEST(ChosenPlus, StayRefusedWhereTheRegistersReasonIsWrong) {
  PluDesk desk;
  const QByteArray deletion = devices::encodeCall({"NDB", "Request", "31", "3116"});
  desk.ecr.inject({.command = deletion, .value = pluMissing, .times = 2});
  EXPECT_EQ(deletePlu(desk.session, {"1", "8000000000019"}), pluMissing);
  desk.ecr.inject({.command = pluCommand::insert, .value = pluExists, .times = 2});
  EXPECT_EQ(insert(desk, "8000000000057", "9.90"), pluExists);
}

// A file with a longer text does not fit a register with a shorter one, but the other way round it does. Numbers that
// say what a link means must be the same.
TEST(PluFormat, IsComparedWithTheRegistersItemByItem) {
  PluDesk desk;
  desk.ecr.setFormat(pluDatabase, stockDigits, 6);
  desk.download();
  const platform::Record header = readHeader(desk.session, barCodePlus);
  constexpr int fits = 0;
  const struct {
    int number;             // of the register's format
    int ifLower, ifHigher;  // the result of the check
  } cases[] = {{1, 14, fits},    {2, 8, fits},     {3, fits, fits},  {4, 7, fits},     {5, 11, 11},     {6, 9, 9},
               {7, 10, 10},      {8, 4, 4},        {9, 5, fits},     {10, 6, fits},    {11, 12, 12},    {12, 13, 13},
               {13, fits, fits}, {14, fits, fits}, {15, fits, fits}, {16, fits, fits}, {17, fits, fits}};
  for (const auto& [number, ifLower, ifHigher] : cases) {
    const int value = desk.ecr.format(pluDatabase, number);
    for (const auto& [step, result] : {std::pair(-1, ifLower), {1, ifHigher}, {0, fits}}) {
      desk.ecr.setFormat(pluDatabase, number, value + step);
      EXPECT_EQ(findBarCodeMisfit(desk.session, header), result)
          << "format number " << number << " changed by " << step;
    }
  }
}

TEST(PluFormat, WithANumberThatIsTooLargeIsReportedAndNotCompared) {
  const QString overflow = "6";
  PluDesk desk;
  desk.download();
  const platform::Record header = readHeader(desk.session, barCodePlus);
  desk.ecr.setFormat(pluDatabase, stockDigits, 70'000);
  expectBox(" INFOPLUBCRPERCLONING :  " + overflow);
  EXPECT_EQ(findBarCodeMisfit(desk.session, header), NotChecked);
}

// Type 15 has its code in the side file, or else in the main file as any other PLU.
TEST(PluFilesTest, TakeTheShortCodeWhereThereIsNoLongOne) {
  PluDesk desk("VELMORA 240");
  desk.download();
  QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  constexpr int firstPluAt = 2 * pluRecordLength, typeAt = 64;
  platform::writeFile(desk.file("Descr.PEX"), main.replace(firstPluAt + typeAt, 2, "15"));
  platform::writeFile(desk.file("Descr.PE1"), QByteArray(3 * pluRecordLength, '\0'));
  const Plu plu = PluFiles(desk.session.configurationFolder).plu(1);
  EXPECT_EQ(plu.key, (PluKey{"15", "8000000000019"}));
  EXPECT_EQ(plu.texts[pluField::stock], "");
}

TEST(PluFilesTest, AreNotWholeWithoutTheirLastByte) {
  PluDesk desk("VELMORA 240");
  desk.download();
  EXPECT_TRUE(barCodePluMover.isWhole(desk.session));
  platform::writeFile(desk.file("Descr.PEX"), platform::readFile(desk.file("Descr.PEX")).chopped(1));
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
