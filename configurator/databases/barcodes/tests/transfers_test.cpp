#include "configurator/configurations/validity.h"
#include "configurator/core/asking.h"
#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/barcodes/plutransfers.h"
#include "configurator/databases/barcodes/selection.h"
#include "configurator/databases/barcodes/tests/pludesk.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/engine/checks.h"
#include "configurator/databases/tests/bytes.h"
#include "configurator/transfer/configurationcheck.h"
#include "platform/textfile.h"
#include "simulator/memory/memory.h"

namespace {

using namespace configurator;
using namespace configurator::testing;
using Kind = Fault::Kind;
using platform::boxes::Reply;

constexpr auto differsFromRegister = Text{639};
constexpr auto orNotReadable = Text{809};
constexpr auto tooManyBarCodePlu = Text{821};
constexpr auto olderSeries = Text{870};
constexpr auto seeList = Text{874};
constexpr auto loaded = Text{875};
constexpr auto loadBrokenOff = Text{876};
constexpr auto shortenedByFile = Text{1403};
constexpr auto stockIsReplaced = Text{1411};
constexpr auto sendStockToo = Text{1425};
constexpr auto noDataMatrix = Text{1452};
constexpr auto onlySomeRead = Text{1462};
constexpr auto readingAgain = Text{1463};
constexpr auto allAreDeleted = Text{1824};
constexpr auto othersAreDeleted = Text{2142};
constexpr auto anyOthersAreDeleted = Text{2143};

// Numbers of the register's format.
constexpr int decimals = 1, prices = 2, textLength = 3, priceDigits = 4, department = 5, logo = 6, promotionNumber = 7,
              flags = 8, halo = 9, lalo = 10, promotionType = 11, recyclingFee = 12, stockDigits = 13,
              discountType = 14, discountNumber = 15, markUpType = 16, markUpNumber = 17;

// Of type 15, Data-Matrix. Its side file keeps such a code.
const QString longCode = "01080000000000191725123110abc;DEF-0123456789-0123456789";

// Types of codes.
constexpr int code39 = 6, dataMatrix = 15;

// The records of both files. The PLUs count from 1.
constexpr int headerRecord = -1, totalsRecord = 0;
QByteArray recordIn(const QByteArray& file, int record) {
  return file.mid((1 + record) * pluRecordLength, pluRecordLength);
}

// The fifth PLU, behind the register's own four. Every field has a value of its own, so that none can take another's
// place unseen.
constexpr int fullPlu = 5;
const BarCode codeOfFullPlu{"ABC  ", CodeType::Code39};
void addFullPlu(Register& ecr) {
  ecr.setRecord(pluDatabase, code39, 0,
                {codeOfFullPlu.code, "Riso", "1,01", "2,02", "3,03", "4,04", "12", "7", "2", "129", "9,50", "0,50", "3",
                 "0,25", "44", "1", "5", "0", "00"});
}
QStringList fullPluOn(const Register& ecr) {
  return ecr.record(pluDatabase, code39, 1);
}

// Gives the register the fields of a PLU that it usually lacks.
void addEveryField(Register& ecr) {
  for (const auto& [number, value] : {std::pair(logo, 2), {promotionNumber, 2}, {stockDigits, 6}})
    ecr.setFormatNumberAt(pluDatabase, number, value);
}

// The register has six PLUs: its own four, the full one, and one with a long code.
constexpr int pluWithLongCode = 6;
class FullPluDesk : public PluDesk {
 public:
  FullPluDesk() {
    ecr.setFormatNumberAt(pluDatabase, logo, 3);
    ecr.setFormatNumberAt(pluDatabase, promotionNumber, 2);
    ecr.setFormatNumberAt(pluDatabase, markUpNumber, 2);
    addFullPlu(ecr);
    ecr.setRecord(pluDatabase, dataMatrix, 0, {longCode, "FARMACO"});
    download();
  }
};

// Formats the register's database as it was, but under another name.
void formatUnderName(PluDesk& desk, const char* name) {
  common::Command format("3104");
  format.add(0).add(1).add(name);
  for (int number = 1; number <= 17; ++number)
    format.add(desk.ecr.formatNumberAt(pluDatabase, number));
  const auto carryOut = common::Command("3104").add(0).add(4);
  for (const common::Command& part : {format, carryOut})
    ASSERT_TRUE(desk.session.link().channel.exchange(part).isSuccess());
}

// Descr.PEX is the file of the PLUs. The register has six of them, among them one with a long code, and keeps no stock.
// Each PLU takes 64 bytes of the register's memory.
TEST(PluDownload, DescribesTheRegistersDatabaseInTheHeader) {
  const FullPluDesk desk;
  const platform::Record header(recordIn(platform::readFile(desk.file("Descr.PEX")), headerRecord));
  const struct {
    const char* field;
    int at;
    QByteArray text;
  } fields[] = {
      {"layout", 44, "01"},
      {"unused", 46, QByteArray(50, '\0') + "00000"},
      {"name of the format", 101, QByteArray("PEX 1.0").leftJustified(50)},
      {"number of PLUs", 175, QByteArray("6").leftJustified(6)},
      {"whether PLUs have a stock", 199, "0"},
      {"whether codes may be long", 200, QByteArray("1").leftJustified(10)},
  };
  for (const auto& [field, at, text] : fields)
    EXPECT_EQ(header.bytes().mid(at, text.size()), text) << field;
  constexpr int spaceAt = 181, spaceOfPlu = 64;
  EXPECT_EQ(header.real(spaceAt), 6 * spaceOfPlu) << "the register's memory that the six PLUs take";
}

// The header has the numbers of the register's format in an order of its own. The five youngest numbers stand apart.
TEST(PluDownload, WritesTheFormatInFrontOfThePlus) {
  const FullPluDesk desk;
  const platform::Record header(recordIn(platform::readFile(desk.file("Descr.PEX")), headerRecord));
  const auto expectNumbersAt = [&](int at, std::initializer_list<int> numbers) {
    for (const int number : numbers) {
      EXPECT_EQ(header.word(at), desk.ecr.formatNumberAt(pluDatabase, number))
          << "format number " << number << " of the register";
      at += 2;
    }
  };
  constexpr int olderNumbersAt = 151, youngerNumbersAt = 189;
  expectNumbersAt(olderNumbersAt, {decimals, textLength, prices, priceDigits, logo, promotionNumber, department, flags,
                                   halo, lalo, promotionType, recyclingFee});
  expectNumbersAt(youngerNumbersAt, {discountType, discountNumber, markUpType, markUpNumber, stockDigits});
}

// On this register, the sum of a total has 10 digits, and its quantity has 6.
TEST(PluDownload, WritesTheLengthsOfTotalsAndAnUnusedPartBehindTheHeader) {
  const FullPluDesk desk;
  const platform::Record totals(recordIn(platform::readFile(desk.file("Descr.PEX")), totalsRecord));
  constexpr int sumAt = 0, lengthOfSum = 10;
  constexpr int quantityAt = 2, lengthOfQuantity = 6;
  EXPECT_EQ(totals.word(sumAt), lengthOfSum) << "of the first total";
  EXPECT_EQ(totals.word(quantityAt), lengthOfQuantity) << "of the first total";
  constexpr int unusedAt = 128, unusedLength = 70;
  EXPECT_EQ(totals.bytes().mid(unusedAt, unusedLength), QByteArray(unusedLength, '\0')) << "the unused part";
}

// The fifth of the register's six PLUs has all the values below. In the file, "\xb4" stands for the end of a code, so
// that the blanks in front of it stay.
TEST(PluDownload, WritesEachPluIntoTheMainFile) {
  const FullPluDesk desk;
  const QByteArray file = platform::readFile(desk.file("Descr.PEX"));
  ASSERT_EQ(file.size(), (2 + 6) * pluRecordLength) << "header, validity record, six PLUs";
  expectFields(recordIn(file, fullPlu), {{"name", "Riso", 24},
                                         {"code", "ABC  \xb4", 40},
                                         {"type of the code", "6", 2},
                                         {"price 1", "1,01", 16},
                                         {"price 2", "2,02", 16},
                                         {"price 3", "3,03", 16},
                                         {"price 4", "4,04", 16},
                                         {"flags", "129", 8},
                                         {"logo", "7", 3},
                                         {"promotion's number", "2", 3},
                                         {"department", "12", 3},
                                         {"HALO", "9,50", 12},
                                         {"LALO", "0,50", 12},
                                         {"promotion's type", "3", 16},
                                         {"recycling fee", "0,25", 16},
                                         {"discount's type", "1", 1},
                                         {"discount's number", "5", 2},
                                         {"mark-up's type", "0", 1},
                                         {"mark-up's number", "00", 2},
                                         {"mark of a deleted PLU", "0", 1}});
}

// The register answers with padding in front of a number. The file has one character for a discount's type, and 16 for
// a price. The log names the price that is too long.
TEST(PluDownload, DropsPaddingAndNamesAValueThatTheFileCannotHold) {
  PluDesk desk;
  const QString tooLong(17, u'9');
  desk.ecr.setRecord(pluDatabase, code39, 0,
                     {"ABC", "Riso", tooLong, "", "", "", "1", "", "", "", "", "", "", "", "", " 1", " 5"});
  Report report;
  EXPECT_EQ(downloadFromRegister(desk.session, barCodes, report), RecordsMissing);
  const QStringList texts = PluFiles(desk.session.configurationFolder).plu(fullPlu).texts;
  EXPECT_EQ(texts[pluField::firstAdjustment], "1");
  EXPECT_EQ(texts[pluField::firstAdjustment + 1], "5");
  EXPECT_TRUE(report.says(" 1 " + tooLong + desk.text(shortenedByFile) + "ABC"))
      << report.lines.join('\n').toStdString();
}

// The main file has dashes in place of a long code. In both files, a code ends with the byte B4.
TEST(PluDownload, WritesALongCodeIntoTheSideFile) {
  const FullPluDesk desk;
  const QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  const QByteArray side = platform::readFile(desk.file("Descr.PE1"));
  const QByteArray endOfCode = "\xb4";
  constexpr int nameWidth = 24, codeWidth = 40, typeWidth = 2;  // the first fields of the main file
  expectFields(
      recordIn(main, pluWithLongCode).mid(nameWidth, codeWidth + typeWidth),
      {{"code", "----------" + endOfCode, codeWidth}, {"type of the code", QByteArray::number(dataMatrix), typeWidth}});
  constexpr int stockWidth = 12, longCodeWidth = 100, unusedWidth = 98;  // all fields of the side file
  expectFields(recordIn(side, pluWithLongCode).mid(stockWidth),
               {{"code", longCode.toLatin1() + endOfCode, longCodeWidth}, {"unused", "", unusedWidth}});
  for (int plu = 1; plu < pluWithLongCode; ++plu)
    EXPECT_EQ(recordIn(side, plu), QByteArray(pluRecordLength, '\0')) << "PLU " << plu << " has no long code";
}

// The side file begins like the main file, but counts no PLUs. Its second record has the form of a PLU without a code.
TEST(PluDownload, BeginsTheSideFileWithAHeaderAndAnEmptyRecord) {
  const FullPluDesk desk;
  const QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  const QByteArray side = platform::readFile(desk.file("Descr.PE1"));
  constexpr int pluCountAt = 175;
  EXPECT_EQ(recordIn(side, headerRecord), recordIn(main, headerRecord).replace(pluCountAt, 1, "0"));
  const QByteArray stock(12, ' '), longCodeOfZeros(100, '\0'), rest(98, ' ');
  EXPECT_EQ(recordIn(side, totalsRecord), stock + longCodeOfZeros + rest);
}

// ConfInfo.DAT repeats the time stamp of each data file. The check of a configuration refuses a file with another
// stamp.
TEST(PluDownload, WritesTheFilesStampIntoConfInfoAsTheCheckOfTheConfigurationWantsIt) {
  FullPluDesk desk;
  constexpr int recordInConfInfo = 3, stampAt = 408;
  const platform::Record file(platform::readFile(desk.file("Descr.PEX")));
  EXPECT_EQ(readValidityEntry(desk.session.configurationFolder, recordInConfInfo).stamp, file.real(stampAt));
  constexpr int inOrder = 0;
  EXPECT_EQ(checkAndUpgradeFiles(desk.session), inOrder);
}

// The side file, Descr.PE1, has the stocks and the long codes of the PLUs.
TEST(PluDownload, LeavesNoSideFileThatTheRegisterDoesNotNeed) {
  PluDesk desk("VELMORA 240");  // has neither a stock nor long codes
  platform::writeFile(desk.file("Descr.PE1"), QByteArray(2 * pluRecordLength, ' '));
  desk.download();
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.PE1")));
}

// The program first asks for a code that no PLU has. That puts the register before its first PLU, and each further
// question gives the next one. In the log, 998 means that no answer could be read, and 5 that the register has refused
// to answer.
TEST(PluDownload, ThatFailsLeavesTheOldFiles) {
  constexpr int start = 1;  // the question that puts the register before its first PLU
  constexpr int untilTheProgramGivesUp = 3;
  constexpr int bothQuestions = 2;  // a refused question is asked twice
  const struct {
    const char* when;
    Fault fault;
    const char* box;  // null: there is none
    QStringList lines;
  } cases[] = {
      {"nobody understands the answers from the fifth PLU on",
       {.kind = Kind::Garble, .command = pluCommand::read, .times = untilTheProgramGivesUp, .skipCount = start + 4},
       nullptr,
       {"KO.(998)"}},
      {"nobody understands the answers from the second PLU on",
       {.kind = Kind::Garble, .command = pluCommand::read, .times = untilTheProgramGivesUp, .skipCount = start + 1},
       nullptr,
       {"KO.(998)"}},
      {"all is refused from the third PLU on",
       {.command = pluCommand::read, .times = always, .skipCount = start + 2},
       nullptr,
       {"KO.(5)"}},
      {"all is refused from the first PLU on",
       {.command = pluCommand::read, .times = always, .skipCount = start},
       nullptr,
       {"KO.(5)"}},
      {"the code that no PLU has is refused for another reason",
       {.command = pluCommand::readByCode, .value = 56, .times = bothQuestions},
       "Risposta NON prevista da ECR (PLU BCR) : 56     \n\n   I PLU non",
       {"PLU BCR : 56", "KO.(56)"}},
      {"the format is refused",
       {.command = questionFor(barCodePlu, FormatPart::Numbers), .times = bothQuestions},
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
    EXPECT_NE(downloadFromRegister(desk.session, barCodes, report), 0);
    for (const QString& line : lines)
      EXPECT_TRUE(report.says(line)) << report.lines.join(u'\n').toStdString();
    for (const char* name : {"Descr.PEX", "Descr.PE1", "ConfInfo.DAT"})
      EXPECT_TRUE(desk.files().at(name) == before.at(name)) << name;
    desk.ecr.clearFaults();
  }
}

// Each question gives the register's next PLU. Where no answer is heard, nobody knows whether the register has moved
// on.
TEST(PluDownload, NeitherMissesNorDoublesAPluAfterAnUnheardAnswer) {
  PluDesk desk;  // with four PLUs
  addFullPlu(desk.ecr);
  desk.download();
  constexpr int headerLength = 2 * pluRecordLength;
  const auto pluList = [&desk] { return platform::readFile(desk.file("Descr.PEX")).sliced(headerLength); };
  const QByteArray all = pluList();
  constexpr int answersOfADownload = 1 + 5 + 1;  // that the list begins, the five PLUs, and that it has ended
  desk.session.link().channel.setAnswerTimeout(100);
  for (const auto& [kind, what] :
       {std::pair(Kind::Garble, "a garbled"), {Kind::Silence, "no"}, {Kind::LateAnswer, "a late"}}) {
    for (int heard = 0; heard < answersOfADownload; ++heard) {
      desk.ecr.inject({.kind = kind, .command = pluCommand::read, .skipCount = heard});
      desk.download();
      EXPECT_EQ(pluList(), all) << what << " answer after " << heard << " good ones";
    }
  }
}

// A register at which somebody is selling refuses one or two questions. All PLUs must come all the same.
TEST(PluDownload, GoesOnAfterRefusals) {
  constexpr int start = 1;  // the question that puts the register before its first PLU
  constexpr int pluOfNewRegister = 4;
  PluDesk desk;
  for (const int refusals : {1, 2}) {
    for (int received = 0; received <= pluOfNewRegister; ++received) {
      desk.ecr.inject({.command = pluCommand::read, .times = refusals, .skipCount = start + received});
      desk.download();
      EXPECT_EQ(PluFiles(desk.session.configurationFolder).recordCount(), pluOfNewRegister)
          << refusals << " refusals after " << received << " PLUs";
    }
  }
}

// The register refuses to report its third PLU, but not the PLU behind it. So the list has not ended.
TEST(PluDownload, FailsIfOnlyOnePluIsRefused) {
  constexpr int start = 1;              // the question that puts the register before its first PLU
  constexpr int returnToSecondPlu = 1;  // the question before each repetition
  constexpr int anyCode = 7;
  PluDesk desk;
  for (const int answeredQuestions : {start + 2, returnToSecondPlu, returnToSecondPlu})
    desk.ecr.inject({.command = pluCommand::read, .value = anyCode, .skipCount = answeredQuestions});
  Report report;
  EXPECT_EQ(downloadBarCodePlu(desk.session, report), Outcome::failed(anyCode));
}

// Another PC looks up PLUs while this one reads the five of the register, which then goes on behind the PLU that it has
// looked up last. The download reads such a list again, and fails if that does not help.
TEST(PluDownload, IsNotMistakenForCompleteIfAnotherPcLooksUpPlus) {
  const struct {
    const char* what;
    QStringList lookedUp;  // in each reading, once the first PLU has arrived
    int readCount;         // -1: the download fails
    int refusals = 0;      // of the question for the memory, after the first reading
  } cases[] = {
      {"a PLU further down", {codeOfThirdPlu}, 5},
      {"a PLU that the register lacks", {newCode}, 5},
      {"a PLU further down, while somebody is selling", {codeOfThirdPlu}, 5, 2},
      {"in each reading", {codeOfThirdPlu, newCode}, -1},
      {"the same number twice, as if the memory did not tell the number", {codeOfThirdPlu, codeOfThirdPlu}, 3},
  };
  for (const auto& [what, lookedUp, readCount, refusals] : cases) {
    SCOPED_TRACE(what);
    PluDesk desk;
    addFullPlu(desk.ecr);
    if (refusals > 0)
      desk.ecr.inject({.command = "$3102!7", .times = refusals, .skipCount = 1});
    Report report;
    QStringList codes = lookedUp;
    report.onCount = [&](int count) {
      if (count == 1 && !codes.isEmpty())
        desk.ecr.memory().database(pluDatabase)->find(1, codes.takeFirst());
    };
    EXPECT_EQ(downloadBarCodePlu(desk.session, report), readCount < 0 ? Outcome::failed() : Outcome::done());
    EXPECT_TRUE(report.says(desk.text(readingAgain)));
    EXPECT_EQ(report.says(desk.text(onlySomeRead)), readCount < 0);
    if (readCount >= 0) {
      EXPECT_EQ(PluFiles(desk.session.configurationFolder).recordCount(), readCount);
    }
  }
}

// The shop enters or deletes a PLU at the till while the list is read, which costs no second reading.
TEST(PluDownload, ReadsTheListOnceIfItChangesAtTheTill) {
  for (const bool isEntered : {true, false}) {
    SCOPED_TRACE(isEntered ? "a new PLU" : "a deleted PLU");
    PluDesk desk;
    addFullPlu(desk.ecr);
    Report report;
    report.onCount = [&](int count) {
      if (count != 1)
        return;
      simulator::Database& pluList = *desk.ecr.memory().database(pluDatabase);
      if (isEntered)
        desk.ecr.setRecord(pluDatabase, code39, 0, {"NEW", "NUOVO"});
      else
        pluList.remove(1, codeOfThirdPlu);
      pluList.find(1, codeOfFirstPlu);  // the download goes on where it was
    };
    EXPECT_EQ(downloadBarCodePlu(desk.session, report), Outcome::done());
    EXPECT_EQ(desk.sent(pluCommand::readByCode).size(), 1);
  }
}

// Behind its last PLU, a register may refuse the question for the next one with any code. The program takes the
// register back to the last PLU, and believes the refusal if it comes each time.
TEST(PluDownload, TakesAnyCodeAfterTheLastPluForTheEnd) {
  PluDesk desk;
  constexpr int pluOfNewRegister = 4;
  constexpr int start = 1;  // the question that puts the register before its first PLU
  constexpr int anyCode = 7;
  constexpr int returnToLastPlu = 1, none = 0;  // questions that are answered before a refusal
  for (const int answeredQuestions : {start + pluOfNewRegister, returnToLastPlu, returnToLastPlu, none})
    desk.ecr.inject({.command = pluCommand::read, .value = anyCode, .skipCount = answeredQuestions});
  desk.download();
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).recordCount(), pluOfNewRegister);
}

// A register without PLUs may refuse the question for the first one with any code, too. Its memory then tells that
// there are none.
TEST(PluDownload, TakesAnyCodeForTheEndOfAnEmptyList) {
  PluDesk desk;
  desk.ecr.memory().database(pluDatabase)->clear();
  constexpr int anyCode = 7;
  constexpr int start = 1;  // the question that puts the register before its first PLU, also before each repetition
  for (int question = 0; question < 3; ++question)
    desk.ecr.inject({.command = pluCommand::read, .value = anyCode, .skipCount = start});
  Report report;
  EXPECT_EQ(downloadBarCodePlu(desk.session, report), Outcome::done());
  EXPECT_EQ(PluFiles(desk.session.configurationFolder).recordCount(), 0);
}

// Programs for an older series of registers name the database "3" or "5". Any other name, even "03", is not theirs.
TEST(PluDownload, RefusesOnlyADatabaseOfTheOlderSeries) {
  const char *const nameOfOlderSeries = "3", *const otherName = "03";
  PluDesk desk;
  const QByteArray questionForFormatNumbers = questionFor(barCodePlu, FormatPart::Numbers);

  formatUnderName(desk, nameOfOlderSeries);
  expectBox(desk.text(olderSeries));
  Report report;
  EXPECT_FALSE(downloadBarCodePlu(desk.session, report).hasTransferredData());
  EXPECT_TRUE(desk.sent(questionForFormatNumbers).isEmpty()) << "the format numbers are asked for";

  formatUnderName(desk, otherName);
  EXPECT_TRUE(downloadBarCodePlu(desk.session, report).hasTransferredData());
  EXPECT_FALSE(desk.sent(questionForFormatNumbers).isEmpty());
}

// What the register is sent of the full PLU. Only the name and the place for the stock depend on the register.
struct SentFullPlu {
  QString name;
  QStringList stock;
};
QByteArray loadingOf(const SentFullPlu& plu) {
  const QStringList betweenNameAndStock{"1,01", "2,02", "3,03", "4,04", "12", "7",
                                        "2",    "129",  "9,50", "0,50", "3",  "0,25"};
  const QStringList discount{"1", "5"}, noMarkUp{"", ""};
  return commandWith(pluCommand::load, codeOfFullPlu,
                     QStringList{plu.name} + betweenNameAndStock + plu.stock + discount + noMarkUp);
}

// The last of the register's PLUs is named "Riso" and has a stock of 44. Older models print capitals only. In Italy,
// the command has no place for a stock, which these registers do not keep. Abroad it has a place, which stays empty if
// the register keeps no stock.
TEST(PluUpload, SendsEachPluAsItsRegisterWantsIt) {
  const QStringList noPlace{}, empty{""}, full{"44"};
  const struct {
    const char* model;
    Language language;
    const char* name;
    QStringList stock;
  } cases[] = {
      {"VELMORA 240", Language::Italian, "RISO", noPlace},
      {"VELMORA 4200", Language::Italian, "Riso", noPlace},
      {"VELMORA 4200", Language::English, "Riso", empty},
      {"VELMORA 4200I", Language::English, "Riso", full},
  };
  for (const auto& [model, language, name, stock] : cases) {
    SCOPED_TRACE(std::string(model) + (language == Language::Italian ? " in Italy" : " abroad"));
    PluDesk desk(model, language);
    addFullPlu(desk.ecr);
    desk.download();
    Report report;
    EXPECT_EQ(uploadBarCodePlu(desk.session, report), Outcome::done());
    EXPECT_EQ(desk.ecr.commands().back(), loadingOf({.name = name, .stock = stock}));
  }
}

// The program counts the PLUs that it has loaded. ListaPLUBCR.txt lists, below a heading, those for which there was no
// room.
TEST(PluUpload, CountsAllPlusAndListsNoneWhereAllHaveRoom) {
  constexpr int pluOfNewRegister = 4, onlyHeading = 1;
  for (const auto& [model, language] : {std::pair("VELMORA 240", Language::Italian),
                                        {"VELMORA 4200", Language::Italian},
                                        {"VELMORA 4200", Language::English},
                                        {"VELMORA 4200I", Language::English}}) {
    SCOPED_TRACE(std::string(model) + (language == Language::Italian ? " in Italy" : " abroad"));
    PluDesk desk(model, language);
    desk.download();
    Report report;
    uploadBarCodePlu(desk.session, report);
    EXPECT_EQ(report.recordCount, pluOfNewRegister);
    EXPECT_EQ(platform::readLines(desk.suite.program() + "/ListaPLUBCR.txt").size(), onlyHeading);
  }
}

// The first register has shorter names than usual, a logo for each PLU, and two PLUs with codes that are hard to store.
// The other register has a PLU of its own, which must go.
TEST(PluUpload, GivesAnotherRegisterTheSamePlusAndFormat) {
  PluDesk desk("VELMORA 4200I", Language::English);
  desk.ecr.setFormatNumberAt(pluDatabase, textLength, 20);  // usually 24
  desk.ecr.setFormatNumberAt(pluDatabase, logo, 2);
  desk.ecr.setRecord(pluDatabase, dataMatrix, 0, {longCode, "Medicine"});  // its code is in the side file
  const QString fillsItsPlace(40, u'X');  // in the file, so that the usual mark for a code's end is left out
  desk.ecr.setRecord(pluDatabase, code39, 0, {fillsItsPlace, "NO ROOM FOR THE MARK"});
  desk.download();
  Register other("VELMORA 4200I");
  constexpr int ean8 = 2;
  other.setRecord(pluDatabase, ean8, 0, {"12345670", "ITS OWN"});
  desk.linkTo(other);
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_EQ(pluOf(other), pluOf(desk.ecr)) << "the format and the PLUs, a line each";
}

// Of five PLUs, the register takes only the third and the fourth. The first one is deleted, the price of the second one
// is no number, and the fifth one has a Data-Matrix code, which a VELMORA 240 does not know.
TEST(PluUpload, NamesThePlusThatTheRegisterDoesNotTakeAndLoadsTheOthers) {
  PluDesk desk("VELMORA 240");
  desk.download();
  desk.change(1, [](Plu& plu) { plu.deleted = true; });
  desk.change(2, [](Plu& plu) { plu.texts[pluField::price] = "abc"; });
  desk.addPlu({longCode, CodeType::DataMatrix});
  Report report;
  EXPECT_NE(uploadToRegister(desk.session, barCodes, report), 0);
  EXPECT_TRUE(report.says(QString("Err =5 in scrittura del PLU BCR  2 : ") + codeOfSecondPlu)) << "the wrong price";
  EXPECT_TRUE(report.says(desk.text(noDataMatrix) + longCode)) << "the Data-Matrix code";
  EXPECT_EQ(report.stepStateOf(datafiles::barCodePlu), StepState::Partial);
  EXPECT_EQ(desk.sent(pluCommand::insert).size(), 3) << "PLUs 2, 3 and 4";
  EXPECT_EQ(pluOf(desk.ecr).size(), 1 + 2) << "the format, and PLUs 3 and 4";
}

// The register has 250 departments, but takes a PLU of any other, or of none.
TEST(PluUpload, NamesThePlusWhoseDepartmentTheRegisterLacks) {
  constexpr int secondPlu = 2, thirdPlu = 3;
  const QString reason = "Link Reparto : Valore fuori dai limiti (1 - 250)";
  PluDesk desk;
  desk.download();
  desk.change(secondPlu, [](Plu& plu) { plu.texts[pluField::department] = "251"; });
  desk.change(thirdPlu, [](Plu& plu) { plu.texts[pluField::department].clear(); });
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0);
  EXPECT_TRUE(report.says("  " + reason + " : 2 PLU (" + codeOfSecondPlu + ", " + codeOfThirdPlu + ')'))
      << report.lines.join(u'\n').toStdString();
  QStringList lines;
  sendSelection(desk.session, {{secondPlu, {}}, {thirdPlu, {}}}, [&lines](const QString& line) { lines += line; });
  EXPECT_EQ(lines.filter(codeOfSecondPlu).filter(" OK (" + reason + ')').size(), 1);
  EXPECT_EQ(lines.filter(codeOfThirdPlu).filter(reason).size(), 0) << "the register keeps the department that it has";
}

// The register has room for stocks of six digits. It refuses a PLU with a longer one, so the PLU is sent without.
TEST(PluUpload, LeavesOutAStockThatIsTooLong) {
  PluDesk desk("VELMORA 4200I", Language::English);
  desk.download();
  const QString stock = "1234567";
  desk.change(1, [&stock](Plu& plu) { plu.texts[pluField::stock] = stock; });
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  EXPECT_TRUE(report.says(stock));
  EXPECT_EQ(desk.ecr.recordCount(pluDatabase, 1), 3);
}

// Since the download, the register was formatted without some fields of its PLUs, so it loses their values.
TEST(PluUpload, NamesTheValuesForWhichTheRegisterHasNoFields) {
  PluDesk desk;
  addEveryField(desk.ecr);
  addFullPlu(desk.ecr);
  desk.download();
  for (const int number : {halo, lalo, promotionNumber, discountType, stockDigits})
    desk.ecr.setFormatNumberAt(pluDatabase, number, 0);
  Report report;
  EXPECT_TRUE(uploadBarCodePlu(desk.session, report).isIncomplete);
  EXPECT_EQ(
      report.lines,
      QStringList("    " + desk.text(words::doesNotFitRegister) + ' ' + codeOfFullPlu.code +
                  " Link Tipo Promozione: 2; HALO: 9,50; LALO: 0,50; Qta. a magazzino: 44; Link Forma Sconto: 1"));
}

// The register has room for the first two of the configuration's four PLUs. The list shows the code, the name, the
// department and two prices of each PLU that was left out.
TEST(PluUpload, ListsThePlusForWhichThereIsNoRoom) {
  PluDesk desk;
  desk.download();
  desk.giveRegisterRoomFor(2);
  constexpr Reply loadAnyway = Reply::Yes;
  expectBox(desk.text(tooManyBarCodePlu), loadAnyway);
  Report report;
  EXPECT_NE(uploadToRegister(desk.session, barCodes, report), 0);
  const QByteArray heading =
      "Codice        ;  Descrizione      ;  Link a Reparto  ;  PrezzoListino1        ;  PrezzoListino2        \r\n";
  const QByteArray thirdPlu =
      "8000000000033     ;ARANCIATA 1,5 L              ;2       ;1,35                 ;0,00            \r\n";
  const QByteArray fourthPlu =
      "80000013     ;CARAMELLE                    ;1       ;0,90                 ;0,00            \r\n";
  EXPECT_EQ(platform::readFile(desk.suite.program() + "/ListaPLUBCR.txt"), heading + thirdPlu + fourthPlu);
}

// The register has room for two of the configuration's four PLUs.
TEST(PluUpload, ReportsHowManyPlusHadRoomAndWhereTheOthersAreListed) {
  PluDesk desk;
  desk.download();
  desk.giveRegisterRoomFor(2);
  constexpr Reply loadAnyway = Reply::Yes;
  expectBox(desk.text(tooManyBarCodePlu), loadAnyway);
  Report report;
  uploadToRegister(desk.session, barCodes, report);
  EXPECT_EQ(desk.sent(pluCommand::load).size(), 3) << "two PLUs, and a third one, which the register refuses";
  const QString folderOfList = QDir::toNativeSeparators(desk.suite.program());
  EXPECT_TRUE(report.says(desk.text(seeList) + "\n    " + folderOfList + "\n     2 PLU BCR :" + desk.text(loaded)));
  EXPECT_EQ(report.stepStateOf(datafiles::barCodePlu), StepState::Failed);
}

// An upload clears the register's PLUs and then loads those of the configuration. Here, the configuration has eight
// PLUs, but the register has room for seven.
TEST(PluUpload, AsksBeforeItClearsTheRegisterForAListThatDoesNotFit) {
  constexpr Reply loadNothing = Reply::No;
  PluDesk desk;
  desk.download();
  desk.fillUpTo(8);
  desk.giveRegisterRoomFor(7);
  const QStringList before = pluOf(desk.ecr);
  expectBox(desk.text(tooManyBarCodePlu), loadNothing);
  Report report;
  uploadToRegister(desk.session, barCodes, report);
  EXPECT_EQ(report.stepStateOf(datafiles::barCodePlu), StepState::Skipped);
  EXPECT_EQ(pluOf(desk.ecr), before);

  desk.change(1, [](Plu& plu) { plu.deleted = true; });
  EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0) << "a deleted PLU needs no memory";
}

// As if the configuration's PLUs had been imported, so that no register has told how much memory they take.
void forgetMemoryUsed(const PluDesk& desk) {
  constexpr qsizetype memoryAt = 181, memoryLength = 8;
  auto file = platform::RecordFile::load(desk.file("Descr.PEX"));
  file.setAt(memoryAt, platform::Record(QByteArray(memoryLength, '\0')));
  file.save();
  PluFiles(desk.session.configurationFolder).saveWithNewStamp(desk.session);
}

// The configuration's PLUs were imported, so no register has told how much memory they need. There is room for 100.
TEST(PluUpload, AsksBeforeItClearsTheRegisterForAnImportedListThatDoesNotFit) {
  constexpr Reply loadNothing = Reply::No;
  PluDesk desk;
  desk.download();
  desk.fillUpTo(200);
  forgetMemoryUsed(desk);
  desk.giveRegisterRoomFor(100);
  expectBox(desk.text(tooManyBarCodePlu), loadNothing);
  Report report;
  uploadToRegister(desk.session, barCodes, report);
  EXPECT_EQ(report.stepStateOf(datafiles::barCodePlu), StepState::Skipped);
}

// The shop may have scanned new PLUs at the till, and an upload deletes what the configuration lacks. If the register
// refuses to tell what it has, the user must read that something may be lost.
TEST(PluUpload, NamesWhatOnlyTheRegisterMayHave) {
  PluDesk desk("VELMORA 4200I", Language::English);
  desk.download();
  const auto losses = [&desk] {
    QStringList lines;
    for (const DataLoss& loss : findUploadLosses(desk.session, barCodes))
      lines += loss.text;
    return lines.join(u'\n');
  };
  EXPECT_EQ(losses(), "");
  const QStringList added{"8000000000040", "8000000000057"};
  for (const QString& code : added)
    desk.ecr.setRecord(pluDatabase, 1, 0, {code, "NEW"});
  EXPECT_EQ(losses(), desk.text(othersAreDeleted) + '2');
  desk.change(1, [](Plu& plu) { plu.deleted = true; });
  EXPECT_EQ(losses(), desk.text(othersAreDeleted) + '2') << "the user has deleted the first PLU himself";

  desk.ecr.inject({.command = pluCommand::readByCode, .times = always});
  EXPECT_TRUE(losses().contains(desk.text(stockIsReplaced))) << "no stock is told";
  for (const char* const code : {"9000000000005", "9000000000012"})
    desk.addPlu({code, CodeType::Ean13});
  EXPECT_TRUE(losses().contains(desk.text(anyOthersAreDeleted))) << "no PLU can be looked up";
  for (int number = 1; number <= 6; ++number)
    desk.change(number, [](Plu& plu) { plu.deleted = true; });
  EXPECT_TRUE(losses().contains(desk.text(allAreDeleted))) << "no PLU is told";
}

// The shop has scanned two PLUs at the till since the download. Without the memory that the configuration's PLUs took
// on the register, as after an import, the program can still compare the codes. If the register answers so slowly that
// the program stops reading them, the memory tells how many PLUs are new.
TEST(PluUpload, CountsThePlusThatOnlyTheRegisterHas) {
  constexpr int longerThanTheSearch = 5100;
  PluDesk desk;
  desk.download();
  EXPECT_EQ(countPluOnlyOnRegister(desk.session), 0);
  for (const char* const code : {"8000000000040", "8000000000057"})
    desk.ecr.setRecord(pluDatabase, 1, 0, {code, "NUOVO"});
  desk.ecr.inject({.kind = Kind::Delay, .command = pluCommand::read, .value = longerThanTheSearch});
  EXPECT_EQ(countPluOnlyOnRegister(desk.session), 2) << "by the memory";
  forgetMemoryUsed(desk);
  EXPECT_EQ(countPluOnlyOnRegister(desk.session), 2) << "by the codes";
}

// The shop has deleted a PLU at the till since the download, and scanned another. Both take as much memory. The program
// then reads a list that is as short as this one to its end, even if an answer takes more than a second.
TEST(PluUpload, CountsAPluThatHasTakenThePlaceOfAnother) {
  constexpr int overASecond = 1100, returnToTheStart = 1;
  PluDesk desk;
  desk.download();
  desk.ecr.memory().database(pluDatabase)->remove(1, codeOfFirstPlu);
  desk.ecr.setRecord(pluDatabase, 1, 0, {newCode, nameOfFirstPlu});
  desk.ecr.inject(
      {.kind = Kind::Delay, .command = pluCommand::read, .value = overASecond, .skipCount = returnToTheStart});
  EXPECT_EQ(countPluOnlyOnRegister(desk.session), 1);
}

// The user has deleted a PLU in the configuration, and an upload has removed it from the register. Then the shop enters
// another PLU under the same code at the till. The user does not know this one, so it counts. The register has its
// descriptions in capitals.
TEST(PluUpload, CountsAPluThatHasTheCodeOfADeletedOne) {
  PluDesk desk("VELMORA 240");
  desk.download();
  desk.change(2, [](Plu& plu) {
    plu.texts[pluField::description] = QString(nameOfSecondPlu).toLower();
    plu.deleted = true;
  });
  EXPECT_EQ(countPluOnlyOnRegister(desk.session), 0) << "the user has deleted it himself";
  Report report;
  EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  desk.ecr.setRecord(pluDatabase, 1, 0, {codeOfSecondPlu, "NUOVO"});
  EXPECT_EQ(countPluOnlyOnRegister(desk.session), 1);
}

// Here the register refuses to go on after its first PLU, so the program cannot read the list to its end. The register
// may have a PLU that was scanned at the till, which an upload would delete, or only PLUs of the configuration.
TEST(PluUpload, TellsWhetherAnUnreadListMayHavePlusThatOnlyTheRegisterHas) {
  constexpr int startAndFirstPlu = 2, nextPluAndTwoReturns = 3;
  const std::optional<int> none = 0, perhapsSome;
  PluDesk desk("VELMORA 240");
  desk.download();
  const auto count = [&desk] {
    desk.ecr.inject({.command = pluCommand::read, .times = nextPluAndTwoReturns, .skipCount = startAndFirstPlu});
    return countPluOnlyOnRegister(desk.session);
  };
  const auto upload = [&desk] {
    Report report;
    EXPECT_EQ(uploadToRegister(desk.session, barCodes, report), 0) << report.lines.join(u'\n').toStdString();
  };
  desk.addPlu({"9000000000005", CodeType::Ean13});
  desk.change(2, [](Plu& plu) { plu.deleted = true; });
  EXPECT_EQ(count(), none) << "the register has not changed since the download";
  upload();
  EXPECT_EQ(count(), none) << "the register has got the new PLU and lost the deleted one";
  desk.ecr.setRecord(pluDatabase, 1, 0, {codeOfSecondPlu, "NUOVO"});
  EXPECT_EQ(count(), perhapsSome) << "the register has learnt another PLU with the code of the deleted one";
  desk.ecr.memory().database(pluDatabase)->remove(1, codeOfSecondPlu);
  desk.addPlu({"9000000000012", CodeType::Ean13});
  EXPECT_EQ(count(), none) << "the register has not changed since the upload";
  desk.ecr.setRecord(pluDatabase, 1, 0, {newCode, "NUOVO"});
  EXPECT_EQ(count(), perhapsSome) << "both have as many PLUs, but not the same";
  desk.ecr.memory().database(pluDatabase)->remove(1, newCode);
  desk.ecr.setRecord(pluDatabase, 1, 0, {"9000000000012", "NUOVO"});
  desk.session.registerFacts.firmwareVersion = "another";  // whose PLUs may take more or less memory
  EXPECT_EQ(count(), none) << "the register has learnt only the PLU that the configuration has got, too";
  desk.ecr.setRecord(pluDatabase, 1, 0, {newCode, "NUOVO"});
  EXPECT_EQ(count(), perhapsSome);
}

// An answer that cannot be read counts as none. The program asks a second time.
TEST(PluUpload, StopsWhenThereIsNoAnswerTwice) {
  constexpr int loadedBefore = 1, bothTries = 2;
  PluDesk desk;
  desk.download();
  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::load, .times = bothTries, .skipCount = loadedBefore});
  Report report;
  EXPECT_EQ(uploadBarCodePlu(desk.session, report).kind, Outcome::Kind::Aborted);
  EXPECT_EQ(desk.sent(pluCommand::load).size(), 3) << "the first PLU, and the second one twice";
  EXPECT_EQ(report.lines.last(), desk.text(loadBrokenOff));
}

// ListaPLUBCR.txt lists, below a heading, the PLUs for which there was no room. The upload breaks off because no answer
// to the first PLU can be read.
TEST(PluUpload, EmptiesTheListOfAnEarlierLoadEvenIfItBreaksOff) {
  constexpr int bothTries = 2, onlyHeading = 1;
  PluDesk desk;
  desk.download();
  const QString list = desk.suite.program() + "/ListaPLUBCR.txt";
  platform::writeLines(list, {"Codice", "of an earlier load"});
  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::load, .times = bothTries});
  Report report;
  ASSERT_EQ(uploadBarCodePlu(desk.session, report).kind, Outcome::Kind::Aborted);
  EXPECT_EQ(platform::readLines(list).size(), onlyHeading) << "its lines pass for what this load has left out";
}

void changeAllBehindTheName(PluDesk& desk, int number, const QString& text) {
  desk.change(number, [&text](Plu& plu) { std::fill(plu.texts.begin() + pluField::price, plu.texts.end(), text); });
}

void ignoreReportLine(const QString&) {}

// The register has a value in every field of the PLU. In the configuration, only the name is left, as of a PLU that was
// imported.
TEST(ChosenPlus, LeaveTheRegistersValuesWhereTheConfigurationHasNone) {
  PluDesk desk;
  addEveryField(desk.ecr);
  addFullPlu(desk.ecr);
  desk.download();
  const QStringList before = fullPluOn(desk.ecr);
  changeAllBehindTheName(desk, fullPlu, "");
  sendSelection(desk.session, {{fullPlu, PluSendMode::Modify}}, ignoreReportLine);
  EXPECT_EQ(fullPluOn(desk.ecr), before);
}

// The register has a value in every field of the PLU. A text that the user has emptied is "0" in the configuration. The
// register then has 0 or nothing.
TEST(ChosenPlus, ClearWhatTheUserHasEmptied) {
  PluDesk desk;
  addEveryField(desk.ecr);
  addFullPlu(desk.ecr);
  desk.download();
  changeAllBehindTheName(desk, fullPlu, "0");
  expectBox(desk.text(sendStockToo), Reply::Yes);
  sendSelection(desk.session, {{fullPlu, PluSendMode::Modify}}, ignoreReportLine);
  constexpr int codeAndName = 2;
  const QString behindTheName = fullPluOn(desk.ecr).mid(codeAndName).join(u'|');
  const QRegularExpression anyValueButZero("[1-9]");
  EXPECT_FALSE(behindTheName.contains(anyValueButZero)) << behindTheName.toStdString();
}

// The line about a refused PLU has the register's result code, and the text for which the register has no room.
TEST(ChosenPlus, AreRefusedWithTheTextThatIsTooLong) {
  constexpr int longestName = 18, firstPlu = 1;
  PluDesk desk;
  desk.ecr.setFormatNumberAt(pluDatabase, textLength, longestName);
  desk.download();
  const QString tooLong(longestName + 2, u'N');
  desk.change(firstPlu, [&tooLong](Plu& plu) { plu.texts[pluField::description] = tooLong; });
  QStringList lines;
  sendSelection(desk.session, {{firstPlu, PluSendMode::Modify}}, [&lines](const QString& line) { lines += line; });
  EXPECT_EQ(lines.filter(" Errore =5 (Descrittore: " + tooLong + ')').size(), 1) << lines.join(u'\n').toStdString();
}

// The configuration has the full PLU with another stock than the register, which has 44.
class OtherStockDesk : public PluDesk {
 public:
  static inline const QString stockOfConfiguration = "1234567";

  OtherStockDesk() {
    ecr.setFormatNumberAt(pluDatabase, stockDigits, 7);
    addFullPlu(ecr);
    download();
    change(fullPlu, [](Plu& plu) { plu.texts[pluField::stock] = stockOfConfiguration; });
  }

  // Returns the lines about both PLUs.
  QStringList modifyFirstPluAndSendFullOne(PluSendMode write) {
    QStringList lines;
    sendSelection(session, {{1, PluSendMode::Modify}, {fullPlu, write}},
                  [&lines](const QString& line) { lines += line; });
    return lines.filter("PLU : ");
  }
};

// The line about a PLU that the register has taken, without what it has no place for.
QString takenLine(const QString& code, const QString& left = {}) {
  const QString named = left.isEmpty() ? QString() : " (Non trova posto sull'ECR : " + left + ')';
  return "  PLU : " + code.leftJustified(40) + " OK" + named;
}

// The configuration's full PLU has a stock of seven digits and a discount. After it was read, the register was
// formatted anew, and its PLUs may have lost room for either.
TEST(ChosenPlus, LoseTheValuesThatTheRegisterHasNoRoomForAndAReportNamesThem) {
  const QString stock = "Qta. a magazzino: " + OtherStockDesk::stockOfConfiguration;
  const QString discount = "Link Forma Sconto: 1; Link Tipo Sconto: 5";
  using enum PluSendMode;
  const struct {
    const char* when;
    std::map<int, int> newFormat;  // the format numbers that have changed
    PluSendMode mode;
    QString lost;
    bool takesStock;
  } cases[] = {
      {"there is room for all", {}, Insert, {}, true},
      {"a new PLU has room for a shorter stock", {{stockDigits, 6}}, Insert, stock, false},
      {"a known PLU has room for a shorter stock", {{stockDigits, 6}}, Modify, stock, false},
      {"there is no room for a stock", {{stockDigits, 0}}, Modify, stock, false},
      {"there is no room for a discount", {{discountType, 0}, {discountNumber, 0}}, Insert, discount, true},
      {"there is room for neither",
       {{stockDigits, 0}, {discountType, 0}, {discountNumber, 0}},
       Modify,
       stock + "; " + discount,
       false},
  };
  for (const auto& [when, newFormat, mode, lost, takesStock] : cases) {
    SCOPED_TRACE(when);
    OtherStockDesk desk;
    for (const auto& [number, value] : newFormat)
      desk.ecr.setFormatNumberAt(pluDatabase, number, value);
    if (mode == Insert)
      deletePlu(desk.session, PluKey::of(codeOfFullPlu));  // so that it is new to the register
    EXPECT_EQ(desk.modifyFirstPluAndSendFullOne(mode),
              QStringList({takenLine(codeOfFirstPlu), takenLine(codeOfFullPlu.code, lost)}));
    EXPECT_EQ(fullPluOn(desk.ecr).contains(desk.stockOfConfiguration), takesStock);
  }
}

// The user sends two PLUs at once: the first one, and the "full" one, which has a value in every field. Only of the
// full one has the register counted another stock than the configuration has. So the user is asked once, and whatever
// he answers, the register must take both PLUs.
TEST(ChosenPlus, ReplaceTheRegistersStockOnlyIfTheUserWantsIt) {
  const QStringList bothPluAreTaken{takenLine(codeOfFirstPlu), takenLine(codeOfFullPlu.code)};
  for (const Reply reply : {Reply::Yes, Reply::No}) {
    SCOPED_TRACE(reply == Reply::Yes ? "the user wants it" : "the user does not want it");
    OtherStockDesk desk;
    expectBox(desk.text(sendStockToo), reply);
    EXPECT_EQ(desk.modifyFirstPluAndSendFullOne(PluSendMode::Modify), bothPluAreTaken);
    EXPECT_EQ(fullPluOn(desk.ecr).contains(desk.stockOfConfiguration), reply == Reply::Yes);
    const QByteArrayList commands = desk.sent("$31");
    EXPECT_LT(commands.indexOf(desk.sent(pluCommand::modify).front()),
              commands.indexOf(commandWith(pluCommand::read, codeOfFullPlu) + "!1!1"))
        << "the first PLU had to wait until the stock of the others was read";
  }
}

// The register does not report its format: it refuses to, or it counts as silent, because no answer can be read. A user
// who reads that the format differs loads all PLUs instead, which clears the register's.
TEST(ChosenPlus, AreNotSaidToBeOfAnotherFormatWhereTheRegisterDoesNotReportIt) {
  PluDesk desk;
  desk.download();
  const char* const questionsForTheFormat = "$3102";
  for (const auto& [kind, reason] : {std::pair(Kind::Garble, noAnswerText(desk.session)),
                                     {Kind::Refuse, desk.session.texts.trimmed(orNotReadable)}}) {
    desk.ecr.inject({.kind = kind, .command = questionsForTheFormat, .times = always});
    const PluSelection chosen{{1, PluSendMode::Modify}};
    QString lines;
    const PluSelection notSent =
        sendSelection(desk.session, chosen, [&lines](const QString& line) { lines += line + '\n'; });
    EXPECT_EQ(notSent, chosen);
    EXPECT_TRUE(lines.contains(reason)) << lines.toStdString();
    EXPECT_FALSE(lines.contains(desk.text(differsFromRegister))) << lines.toStdString();
    desk.ecr.clearFaults();
  }
}

// The texts of a PLU that is inserted, up to its third price. Prices that are not set are sent as nothing or a blank.
QStringList riceFor(const char* price) {
  const QString noSecondPrice = "", noThirdPrice = " ";
  return {"RISO", price, noSecondPrice, noThirdPrice};
}

// Returns 0, or why the PLU was not inserted.
int insertRice(PluDesk& desk, const char* code, const char* price) {
  const Format format = queryPluFormat(desk.session).format;
  return sendPlu(desk.session, PluSendMode::Insert, PluKey::of({code, CodeType::Ean13}), format, riceFor(price));
}

// If the answer to an insertion cannot be read, or says that the code exists already, the program reads the PLU back.
// The PLU counts as inserted only if the register has it as it was sent.
TEST(ChosenPlus, AreInsertedOnceAndReplaceNoOther) {
  constexpr int inserted = 0;
  const char *const price = "7.70", *const otherPrice = "9.90";
  PluDesk desk;
  const QStringList before = desk.ecr.dump();
  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::insert});
  EXPECT_EQ(insertRice(desk, codeOfFirstPlu, price), pluExists);
  EXPECT_EQ(desk.ecr.dump(), before) << "the register's first PLU, which is no rice, was replaced";

  desk.ecr.inject({.kind = Kind::Garble, .command = pluCommand::insert});
  EXPECT_EQ(insertRice(desk, newCode, price), inserted);
  EXPECT_EQ(insertRice(desk, newCode, price), inserted) << "the register has the same PLU already";
  EXPECT_EQ(insertRice(desk, newCode, otherPrice), pluExists) << "the register has the PLU with another price";
}

// The register carries both commands out, but no answer can be read. So the second insertion finds the PLU there, and
// the second deletion finds it gone.
TEST(ChosenPlus, CanBeInsertedAndDeletedAgainAfterTheRegisterWasSilent) {
  PluDesk desk;
  const Format format = queryPluFormat(desk.session).format;
  const PluKey key = PluKey::of({newCode, CodeType::Ean13});
  const auto write = [&] { return sendPlu(desk.session, PluSendMode::Insert, key, format, riceFor("8.80")); };
  const Fault noAnswerIsUnderstood{.kind = Kind::Garble, .command = {}, .times = always};
  desk.ecr.inject(noAnswerIsUnderstood);
  EXPECT_EQ(write(), devices::Answer::TimedOut);
  desk.ecr.clearFaults();
  EXPECT_EQ(write(), 0) << "the register had taken it";

  desk.ecr.inject(noAnswerIsUnderstood);
  EXPECT_EQ(deletePlu(desk.session, key), devices::Answer::TimedOut);
  desk.ecr.clearFaults();
  EXPECT_EQ(deletePlu(desk.session, key), 0) << "the register had deleted it";
}

// The register refuses to delete a PLU as missing, and to insert another one as existing. A question for the PLU shows
// the opposite, so the program sends the command a second time.
TEST(ChosenPlus, StayRefusedWhereTheRegistersReasonIsWrong) {
  constexpr int bothTimes = 2;
  const PluKey firstPlu = PluKey::of({codeOfFirstPlu, CodeType::Ean13});
  PluDesk desk;
  desk.ecr.inject({.command = pluCommand::remove, .value = pluMissing, .times = bothTimes});
  EXPECT_EQ(deletePlu(desk.session, firstPlu), pluMissing);
  const char* const price = "9.90";
  desk.ecr.inject({.command = pluCommand::insert, .value = pluExists, .times = bothTimes});
  EXPECT_EQ(insertRice(desk, newCode, price), pluExists);
}

// A register does not fit a file if it would lose a value of a PLU: a price, or a link for which it has no place. The
// stock, the links to discounts and mark-ups, and names that are too long are left to each PLU that is sent.
TEST(PluFormat, FitsUnlessARegisterWouldLoseAValue) {
  constexpr int fits = 0;
  const struct {
    const char* item;
    int number;         // of the register's format
    int lowered;        // what the register has there, in place of the file's number
    int result = fits;  // of the check, if the full PLU has a value that would be lost
  } cases[] = {
      {"decimals", decimals, 1, 14},
      {"prices", prices, 3, 8},
      {"length of the name", textLength, 20},
      {"digits of a price", priceDigits, 7},
      {"department", department, 0, 11},
      {"logo", logo, 0, 9},
      {"promotion's number", promotionNumber, 0, 10},
      {"flags", flags, 0, 4},
      {"HALO", halo, 0, 5},
      {"LALO", lalo, 0, 6},
      {"promotion's type", promotionType, 0, 12},
      {"recycling fee", recyclingFee, 0, 13},
      {"stock", stockDigits, 0},
      {"discount's type", discountType, 0},
      {"discount's number", discountNumber, 0},
      {"mark-up's type", markUpType, 0},
      {"mark-up's number", markUpNumber, 0},
  };
  PluDesk desk;
  desk.ecr.setFormatNumberAt(pluDatabase, stockDigits, 6);
  addFullPlu(desk.ecr);
  desk.download();
  const PluFiles files(desk.session.configurationFolder);
  desk.change(fullPlu, [](Plu& plu) { plu.deleted = true; });
  const PluFiles filesWithoutFullPlu(desk.session.configurationFolder);
  for (const auto& [item, number, lowered, result] : cases) {
    const int same = desk.ecr.formatNumberAt(pluDatabase, number);
    const auto setNumber = [&, place = number](int value) { desk.ecr.setFormatNumberAt(pluDatabase, place, value); };
    setNumber(same + 1);
    EXPECT_EQ(checkPluFitRegister(desk.session, files), fits) << item << " higher";
    setNumber(lowered);
    EXPECT_EQ(checkPluFitRegister(desk.session, files), result) << item << " lower";
    const bool isInEveryPlu = number == decimals || number == department;
    EXPECT_EQ(checkPluFitRegister(desk.session, filesWithoutFullPlu), isInEveryPlu ? result : fits)
        << item << " lower, but no PLU has a value there";
    setNumber(same);
  }
}

// The program keeps each number of a format in 16 bits. The box names the routine that has failed, and the error.
TEST(PluFormat, WithANumberThatIsTooLargeIsReportedAndNotCompared) {
  constexpr int moreThan16Bits = 70'000;
  const QString routine = "INFOPLUBCRPERCLONING", overflow = "6";
  PluDesk desk;
  desk.download();
  const PluFiles files(desk.session.configurationFolder);
  desk.ecr.setFormatNumberAt(pluDatabase, stockDigits, moreThan16Bits);
  expectBox(' ' + routine + " :  " + overflow);
  EXPECT_EQ(checkPluFitRegister(desk.session, files), NotChecked);
}

// The side file, Descr.PE1, has the stock of each PLU and, for type 15, its long code. Here it has only zero bytes, so
// the first PLU keeps the code that stands in the main file.
TEST(PluFilesTest, HaveTheShortCodeAndNoStockWhereTheSideFileIsEmpty) {
  PluDesk desk("VELMORA 240");
  desk.download();
  QByteArray main = platform::readFile(desk.file("Descr.PEX"));
  constexpr int firstPluAt = 2 * pluRecordLength, typeAt = 64;
  platform::writeFile(desk.file("Descr.PEX"), main.replace(firstPluAt + typeAt, 2, "15"));
  platform::writeFile(desk.file("Descr.PE1"), QByteArray(3 * pluRecordLength, '\0'));
  const Plu plu = PluFiles(desk.session.configurationFolder).plu(1);
  EXPECT_EQ(plu.key, (PluKey{"15", codeOfFirstPlu}));
  EXPECT_EQ(plu.texts[pluField::stock], "");
}

TEST(PluFilesTest, AreNotWholeWithoutTheirLastByte) {
  PluDesk desk("VELMORA 240");
  desk.download();
  EXPECT_TRUE(barCodePluMover.isFileComplete(desk.session));
  platform::writeFile(desk.file("Descr.PEX"), platform::readFile(desk.file("Descr.PEX")).chopped(1));
  EXPECT_FALSE(barCodePluMover.isFileComplete(desk.session));
}

// A new configuration is a copy of a default one. A length of 0 for the names would mean that PLUs have no format.
TEST(PluDefaults, HaveTheFormatAndNoArticle) {
  const QString archive = platform::testing::inBuild("suite/Zizerivizozir/Clienti");
  const QStringList defaults = platform::folderNamesIn(archive).filter("DEFAULT", Qt::CaseInsensitive);
  EXPECT_FALSE(defaults.isEmpty());
  for (const QString& name : defaults) {
    const PluFiles files(archive + '/' + name);
    EXPECT_EQ(files.recordCount(), 0) << name.toStdString();
    EXPECT_GT(descriptionLength(barCodePlu, files.format()), 0) << name.toStdString();
  }
}

}  // namespace
