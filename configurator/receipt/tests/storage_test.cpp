#include <QDate>

#include "configurator/core/messages.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/tests/layoutdesk.h"
#include "configurator/settings/workingfiles.h"

namespace configurator::testing {
namespace {

using namespace parameters;
using Kind = ParameterKind;
using Ranges = std::initializer_list<IdRange>;

// What setEachParameterToItsIdentifier() gives a number. Alignment, and the courtesy lines' attributes and fonts, are
// believed within bounds only, so they get a smaller number than their identifier.
int valueOfNumber(int id) {
  return id >= 256 && id <= 270 ? id % 3 : id >= 296 && id <= 321 ? id % 21 : id;
}
bool isFlagOn(int id) {
  return id % 2 == 1;
}

// Gives the register every parameter that a layout may have, each with its own identifier as its value.
void setEachParameterToItsIdentifier(Register& ecr) {
  for (const IdRange range : Ranges{{1, 44}, {82, 107}, {123, 169}}) {
    for (int id = range.first; id <= range.last; ++id) {
      ecr.removeParameter("text", id);
      ecr.setParameter("text", id, QString("TEXT %1").arg(id));
    }
  }
  for (const IdRange range : Ranges{{1, 191}, {196, 341}, {370, 434}, {483, 520}, {526, 537}}) {
    for (int id = range.first; id <= range.last; ++id) {
      ecr.removeParameter("number", id);
      ecr.setParameter("number", id, QString::number(valueOfNumber(id)));
    }
  }
  for (int id = 1; id <= 10; ++id)
    ecr.setParameter("flag", id, isFlagOn(id) ? "1" : "0");
}

// What the configuration holds, without the headers of its files, which tell when they were changed.
QByteArray records(const LayoutDesk& desk) {
  QByteArray all;
  for (const SettingsFileLayout& file : settingsFileLayouts())
    all += platform::readFile(file.dataFile.path(desk.session)).mid(SettingsFileLayout::headerLength);
  return all;
}

void setHeaderLineCountOnRegisterAndInFiles(LayoutDesk& desk, const QString& count) {
  desk.setHeaderLineCount(count);
  desk.putIntoConfiguration(Kind::Totalizer, headerLineCountId, {.value = count, .code = 0});
}

void setDateOrderOnRegisterAndInFiles(LayoutDesk& desk, const QString& order) {
  desk.ecr.setParameter("number", dateOrder, order);
  desk.putIntoConfiguration(Kind::Number, dateOrder, {.value = order, .code = 0});
}

struct FoundLayout {
  const char* place;  // where it was read
  receipt::Layout layout;
};
std::vector<FoundLayout> readFromRegisterAndFromFiles(LayoutDesk& desk) {
  std::vector<FoundLayout> found;
  for (const Workplace place : {Workplace::Register, Workplace::Configuration}) {
    desk.session.workplace = place;
    EXPECT_TRUE(desk.readLayout());
    found.push_back({place == Workplace::Register ? "read from the register" : "read from files", desk.layout});
  }
  return found;
}

class EveryModel : public ::testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(LayoutStorage, EveryModel,
                         ::testing::Range(0, static_cast<int>(common::configurableModels().size())));

TEST_P(EveryModel, HasNothingInItsFactoryLayoutThatTheChecksRefuse) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  ASSERT_TRUE(desk.readLayout());
  const auto expectNoFault = [&desk](const char* part, receipt::FindFaults check, std::size_t entries, int first = 0) {
    for (int entry = first; entry < int(entries); ++entry)
      EXPECT_FALSE(check(desk.session, desk.layout, entry)) << part << ' ' << entry;
  };
  expectNoFault("header line", receipt::findHeaderFaults, desk.layout.headerLines.size());
  expectNoFault("courtesy line", receipt::findCourtesyFaults, desk.layout.courtesyLines.size());
  expectNoFault("promotion (-1) or holiday", receipt::findPhraseFaults, desk.layout.holidays.size(),
                receipt::promotionIndex);
  expectNoFault("lottery message", receipt::findLotteryFaults, desk.layout.lotteryMessages.size());
  constexpr int allAtOnce = 1;  // these checks look at all their lines, whatever the entry
  expectNoFault("additional lines", receipt::findAdditionalLineFaults, allAtOnce);
  expectNoFault("pre-bill", receipt::findPreBillFaults, allAtOnce);
  expectNoFault("recycling lines", receipt::findRecyclingFaults, allAtOnce);
  for (const receipt::Item& item : receipt::itemsOf(desk.layout))
    EXPECT_FALSE(item.value.hasFault()) << item.id << ' ' << item.value.text.toStdString();
}

// A layout that nobody has changed is read and saved: on the register and in the files of a configuration, with 7 or 15
// lines in the header and with any order of dates. Every parameter must stay as it was.
TEST_P(EveryModel, KeepsItsLayoutWhenThatIsOpenedAndSaved) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  setEachParameterToItsIdentifier(desk.ecr);
  ASSERT_EQ(desk.download(), 0);
  for (const QString lineCount : {shortHeader, longHeader}) {
    for (const QString order : {dayFirst, monthFirst, yearFirst}) {
      SCOPED_TRACE(("header of " + lineCount + " lines, date order " + order).toStdString());
      setHeaderLineCountOnRegisterAndInFiles(desk, lineCount);
      setDateOrderOnRegisterAndInFiles(desk, order);
      const QStringList onRegister = desk.ecr.dump();
      const QByteArray inFiles = records(desk);
      for (const Workplace place : {Workplace::Register, Workplace::Configuration}) {
        SCOPED_TRACE(place == Workplace::Register ? "on the register" : "in the files");
        desk.session.workplace = place;
        ASSERT_TRUE(desk.readLayout());
        EXPECT_TRUE(desk.storeLayout().succeeded());
      }
      EXPECT_EQ(desk.ecr.dump(), onRegister);
      EXPECT_EQ(records(desk), inFiles);
    }
  }
}

// The register and the files keep each date with its day first, whatever the order in which the user reads dates. A
// holiday has no year, so with the year first, only the month and the day are left.
TEST_P(EveryModel, ShowsDatesInTheOrderThatTheRegisterIsSetTo) {
  constexpr auto december26 = "2612", december26WithMonthFirst = "1226";
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  desk.ecr.setParameter("date", christmasEnds, december26);
  ASSERT_EQ(desk.download(), 0);
  for (const auto& [name, order, shownDate] : {std::tuple{"day first", dayFirst, december26},
                                               {"month first", monthFirst, december26WithMonthFirst},
                                               {"year first", yearFirst, december26WithMonthFirst}}) {
    setDateOrderOnRegisterAndInFiles(desk, order);
    for (const auto& [place, layout] : readFromRegisterAndFromFiles(desk))
      EXPECT_EQ(layout.holidays[0].lastDay.text, shownDate) << name << ", " << place;
  }
}

// The additional lines have parameters of their own if the header has 7 lines, and those of the header's last lines if
// it has 15. Each parameter has its identifier as its value, so the value tells which one was read.
TEST_P(EveryModel, ReadsTheAdditionalLinesFromTheParametersForItsHeader) {
  constexpr auto fontInShortHeader = "504", fontInLongHeader = "244";  // of the second additional line
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  setEachParameterToItsIdentifier(desk.ecr);
  ASSERT_EQ(desk.download(), 0);
  for (const auto& [lineCount, font] : {std::pair{shortHeader, fontInShortHeader}, {longHeader, fontInLongHeader}}) {
    setHeaderLineCountOnRegisterAndInFiles(desk, lineCount);
    for (const auto& [place, layout] : readFromRegisterAndFromFiles(desk))
      EXPECT_EQ(layout.additionalLines[1].font.text, font) << "header of " << lineCount << " lines, " << place;
  }
}

// A layout that nobody has changed is read from a pen drive and saved there. Every line of the drive's preset files
// must be what it was, with any order of dates.
TEST_P(EveryModel, KeepsItsLayoutOnAPenDriveWhenThatIsOpenedAndSaved) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  if (!desk.session.has(common::Touch))
    return;  // takes no pen drive
  setEachParameterToItsIdentifier(desk.ecr);
  for (const char* order : {dayFirst, monthFirst, yearFirst}) {
    SCOPED_TRACE(std::string("date order ") + order);
    desk.ecr.setParameter("number", dateOrder, order);
    desk.workOnPenDrive();
    const QStringList before = desk.presetLines();
    ASSERT_TRUE(desk.readLayout());
    ASSERT_TRUE(desk.storeLayout().succeeded());
    ASSERT_TRUE(updatePresetFiles(desk.session));
    EXPECT_EQ(desk.presetLines(), before);
  }
}

// Each parameter of the register has a value that is made from its identifier, so the layout shows which parameter it
// has read for each part. The tables have the identifiers of the parameters. A line of a message has no logo and no
// alignment, which counts as 0.
TEST(LayoutStorage, EachParameterHasItsPlaceInTheLayout) {
  LayoutDesk desk("VELMORA 4200");
  setEachParameterToItsIdentifier(desk.ecr);
  ASSERT_TRUE(desk.readLayout());
  const receipt::Layout& layout = desk.layout;
  constexpr int none = 0;
  const struct {
    const char* name;
    const receipt::PrintedLine& line;
    int text, logo, centring, attribute, font;
  } lines[] = {
      {"last header line", layout.headerLines[6], 88, 202, 262, 222, 242},
      {"last courtesy line", layout.courtesyLines[5], 107, 281, 341, 301, 321},
      {"first additional line", layout.additionalLines[0], 89, 203, 263, 223, 243},
      {"last line of the pre-bill", layout.preBillLines[2], 169, 534, 537, 528, 531},
      {"second line of the last lottery message", layout.lotteryMessages[2].lines[1], 134, 416, 421, 426, 431},
      {"third line for the last holiday", layout.holidays[8].lines[2], 35, none, none, 56, 128},
      {"last line of the promotion", layout.promotion.lines[3], 4, none, none, 5, 13},
  };
  for (const auto& [name, line, text, logo, centring, attribute, font] : lines) {
    SCOPED_TRACE(name);
    EXPECT_EQ(line.description.text, QString("TEXT %1").arg(text));
    EXPECT_EQ(line.logo.text, QString::number(valueOfNumber(logo)));
    EXPECT_EQ(line.alignment.text, QString::number(valueOfNumber(centring)));
    EXPECT_EQ(line.attribute.text, QString::number(valueOfNumber(attribute)));
    EXPECT_EQ(line.font.text, QString::number(valueOfNumber(font)));
  }
  constexpr int lastRecyclingLine = 153;
  EXPECT_EQ(layout.recyclingLines[5].text, QString("TEXT %1").arg(lastRecyclingLine));

  const struct {
    const char* name;
    const receipt::Phrase& message;
    int flag, icon, kind, phrase;
  } messages[] = {{"promotion", layout.promotion, 1, 1, 18, 19},
                  {"last holiday", layout.holidays[8], 10, 29, 182, 191}};
  for (const auto& [name, message, flag, icon, kind, phrase] : messages) {
    SCOPED_TRACE(name);
    EXPECT_EQ(message.activation.text, isFlagOn(flag) ? "1" : "0");
    EXPECT_EQ(message.icon.text, QString::number(valueOfNumber(icon)));
    EXPECT_EQ(message.kind.text, QString::number(valueOfNumber(kind)));
    EXPECT_EQ(message.number.text, QString::number(valueOfNumber(phrase)));
  }
}

// All values of the layout count as changed, so all are sent. The table has the identifiers of their parameters.
TEST(LayoutStorage, ParametersAreSentInTheOrderThatTheRegisterWants) {
  LayoutDesk desk("VELMORA 4200");
  setEachParameterToItsIdentifier(desk.ecr);
  ASSERT_TRUE(desk.readLayout());
  desk.markAllAsChanged();
  EXPECT_TRUE(desk.storeLayout().succeeded());
  expectSentInTurns(
      desk.sentParameters(),
      {
          {"pre-bill, texts", "WriteText", idsFrom(167, 169)},
          {"pre-bill, attributes, fonts, logos and centring", "WriteNumber", idsFrom(526, 537)},
          {"additional lines, texts", "WriteText", idsFrom(89, 96)},
          {"additional lines, logos", "WriteNumber", idsFrom(203, 209)},
          {"additional lines, attributes", "WriteNumber", idsFrom(223, 230)},
          {"additional lines, fonts", "WriteNumber", idsFrom(243, 250)},
          {"additional lines, centring", "WriteNumber", idsFrom(263, 270)},
          {"recycling lines", "WriteText", idsFrom(148, 153)},
          {"promotion, texts", "WriteText", idsFrom(1, 4)},
          {"holidays, texts", "WriteText", idsFrom(9, 44)},
          {"header, texts", "WriteText", idsFrom(82, 88)},
          {"courtesy lines, texts", "WriteText", idsFrom(102, 107)},
          {"holidays, first and last days", "WriteDate", idsFrom(1, 18)},
          {"promotion and holidays, whether they are printed", "WriteFlag", idsFrom(1, 10)},
          {"promotion, icon, kind and phrase", "WriteNumber", {1, 18, 19}},
          {"promotion, attributes and fonts", "WriteNumber", idsFrom(2, 5) + idsFrom(10, 13)},
          {"holidays, icons", "WriteNumber", idsFrom(21, 29)},
          {"holidays, attributes and fonts of first lines", "WriteNumber", idsFrom(30, 38) + idsFrom(102, 110)},
          {"holidays, attributes and fonts of second lines", "WriteNumber", idsFrom(39, 47) + idsFrom(111, 119)},
          {"holidays, attributes and fonts of third lines", "WriteNumber", idsFrom(48, 56) + idsFrom(120, 128)},
          {"holidays, attributes and fonts of fourth lines", "WriteNumber", idsFrom(57, 65) + idsFrom(129, 137)},
          {"holidays, kinds and phrases", "WriteNumber", idsFrom(174, 191)},
          {"header, logos", "WriteNumber", idsFrom(196, 202)},
          {"header, attributes", "WriteNumber", idsFrom(216, 222)},
          {"header, fonts", "WriteNumber", idsFrom(236, 242)},
          {"header, centring", "WriteNumber", idsFrom(256, 262)},
          {"courtesy lines, type of the message", "WriteNumber", {357}},
          {"courtesy lines, logos", "WriteNumber", idsFrom(276, 281)},
          {"courtesy lines, attributes", "WriteNumber", idsFrom(296, 301)},
          {"courtesy lines, fonts", "WriteNumber", idsFrom(316, 321)},
          {"courtesy lines, centring", "WriteNumber", idsFrom(336, 341)},
          {"three lottery messages, texts", "WriteText", idsFrom(123, 137)},
          {"three lottery messages, logos", "WriteNumber", idsFrom(375, 379) + idsFrom(395, 399) + idsFrom(415, 419)},
          {"three lottery messages, centring", "WriteNumber",
           idsFrom(380, 384) + idsFrom(400, 404) + idsFrom(420, 424)},
          {"three lottery messages, attributes", "WriteNumber",
           idsFrom(385, 389) + idsFrom(405, 409) + idsFrom(425, 429)},
          {"three lottery messages, fonts", "WriteNumber", idsFrom(390, 394) + idsFrom(410, 414) + idsFrom(430, 434)},
          {"three lottery messages, whether they are printed", "WriteNumber", idsFrom(370, 372)},
      });
}

// All values of the layout count as changed, so the date is sent too.
TEST(LayoutStorage, ADayIsSentWithTheCurrentYear) {
  const QString december26 = "2612";
  LayoutDesk desk("VELMORA 4200");
  desk.ecr.setParameter("date", christmasEnds, december26);
  ASSERT_TRUE(desk.readLayout());
  desk.markAllAsChanged();
  EXPECT_TRUE(desk.storeLayout().succeeded());
  EXPECT_EQ(desk.valuesSent("WriteDate", christmasEnds),
            QStringList{december26 + QDate::currentDate().toString("yyyy")});
}

// Some models print what an empty line holds. So the program gives such a line "LINEA" and its number, or the line of
// the tax number words for that. The VELMORA 240 is given nothing. When the layout is read again, it shows the lines as
// empty, except for the words in place of the tax number. In the sixth header line, "CCIAA:" counts as empty on the
// models that are given words.
TEST(LayoutStorage, SomeModelsHoldWordsInPlaceOfAnEmptyLine) {
  constexpr auto nothing = "", dashed = "P.IVA-C.F.", slashed = "P.IVA/C.F.";
  const struct {
    const char* model;
    const char* receiptHeaderLineCount;
    // The second line of the promotion, the sixth and the last one of the header, the third courtesy line, the second
    // one of the second lottery message, and the last additional line.
    QStringList onRegister, inFiles;
  } cases[] = {
      {"VELMORA 120",
       shortHeader,
       {"LINEA 2", "LINEA 6", dashed, "LINEA 3", nothing, "LINEA 8"},
       {"LINEA 2", "LINEA 6", dashed, "LINEA 3", nothing, dashed}},
      {"VELMORA 150",
       longHeader,
       {"LINEA 2", "LINEA 6", dashed, "LINEA 3", nothing, dashed},
       {"LINEA 2", "LINEA 6", slashed, "LINEA 3", nothing, slashed}},
      {"VELMORA DART",
       longHeader,
       {"LINEA 2", "LINEA 6", slashed, "LINEA 3", "LINEA 2", slashed},
       {"LINEA 2", "LINEA 6", slashed, "LINEA 3", "LINEA 2", nothing}},
      {"VELMORA 240",
       shortHeader,
       {nothing, "CCIAA:", nothing, nothing, nothing, nothing},
       {nothing, "CCIAA:", nothing, nothing, nothing, nothing}},
  };
  constexpr int secondPromotionLine = 2, lotteryLine = 129;
  for (const auto& [model, lineCount, onRegister, inFiles] : cases) {
    SCOPED_TRACE(model);
    LayoutDesk desk(model);
    desk.setHeaderLineCount(lineCount);
    const int lastAdditional = lineCount == QString(shortHeader) ? additionalLine(8) : taxNumberOfLongHeader;
    desk.ecr.setParameter("text", headerLine(6), "CCIAA:");
    for (const int id : {headerLine(7), lastAdditional})
      desk.ecr.setParameter("text", id, "");
    ASSERT_EQ(desk.download(), 0);
    for (const Workplace place : {Workplace::Register, Workplace::Configuration}) {
      SCOPED_TRACE(place == Workplace::Register ? "on the register" : "in the files");
      desk.session.workplace = place;
      const auto held = [&](int id) {
        return place == Workplace::Register ? desk.onRegister("text", id) : desk.inConfiguration(Kind::Text, id).value;
      };
      ASSERT_TRUE(desk.readLayout() && desk.storeLayout().succeeded());
      EXPECT_EQ(held(headerLine(7)), "") << "nobody has touched it";

      desk.markAllAsChanged();
      ASSERT_TRUE(desk.storeLayout().complete);  // some registers keep a value fixed
      QStringList found;
      for (const int id :
           {secondPromotionLine, headerLine(6), headerLine(7), courtesyLine(3), lotteryLine, lastAdditional})
        found += held(id);
      EXPECT_EQ(found, place == Workplace::Register ? onRegister : inFiles);
      EXPECT_EQ(desk.layout.promotion.lines[1].description.text, found[0]) << "shown until the layout is read again";

      ASSERT_TRUE(desk.readLayout());
      EXPECT_EQ(desk.layout.promotion.lines[1].description.text, "");
      EXPECT_EQ(desk.layout.courtesyLines[2].description.text, "");
      EXPECT_EQ(desk.layout.lotteryMessages[1].lines[1].description.text, "");
      const QString wordsForTaxNumber = found[2];
      EXPECT_EQ(desk.layout.headerLines[6].description.text, model == QString("VELMORA DART") ? "" : wordsForTaxNumber)
          << "only a layout of the VELMORA DART shows the line of the tax number as empty";
    }
  }
}

// Some registers answer anything for a number that was never set.
TEST(LayoutStorage, ANumberBeyondItsBoundsCountsAsZero) {
  constexpr int headerCentring = 256, courtesyAttribute = 296, nextCourtesyAttribute = 297, courtesyFont = 316;
  constexpr int highestCentring = 2, highestAttribute = 50, highestFont = 20;
  LayoutDesk desk;
  for (const auto& [id, value] : {std::pair{headerCentring, highestCentring + 1},
                                  {courtesyAttribute, highestAttribute + 1},
                                  {nextCourtesyAttribute, highestAttribute},
                                  {courtesyFont, highestFont + 1}})
    desk.ecr.setParameter("number", id, QString::number(value));
  ASSERT_TRUE(desk.readLayout());
  EXPECT_EQ(desk.layout.headerLines[0].alignment.text, "0");
  EXPECT_EQ(desk.layout.courtesyLines[0].attribute.text, "0");
  EXPECT_EQ(desk.layout.courtesyLines[1].attribute.text, QString::number(highestAttribute));
  EXPECT_EQ(desk.layout.courtesyLines[0].font.text, "0");
}

// Each parameter has its identifier as its value. If it were compared with a default, and not with what was read, it
// would be sent. The register refuses to tell the text and the logo of the second header line; these are not sent
// either, as long as nobody changes them.
TEST(LayoutStorage, OnlyChangesAreSent) {
  LayoutDesk desk("VELMORA 4200");
  setEachParameterToItsIdentifier(desk.ecr);
  desk.refuse("ReadText", headerLine(2));
  desk.refuse("ReadNumber", headerLogo(2));
  ASSERT_TRUE(desk.readLayout());
  EXPECT_TRUE(desk.storeLayout().succeeded());
  EXPECT_EQ(desk.sentParameters(), QStringList()) << "nothing has changed";

  desk.layout.courtesyLines[2].logo.text = "4";
  EXPECT_TRUE(desk.storeLayout().succeeded());
  EXPECT_EQ(desk.valuesSent("WriteNumber", courtesyLogo(3)), QStringList{"4"});
  EXPECT_EQ(desk.sentParameters().size(), 1);
}

// The download got no answer about a header line, and the register had no such font yet. The user enters both in the
// configuration, so an upload must send them.
TEST(LayoutStorage, AChangeInAConfigurationIsSentEvenIfTheDownloadGotNoValue) {
  constexpr int fontOfShopName = 236;
  LayoutDesk desk;
  desk.refuse("QueryText", shopName);
  desk.download();
  desk.putIntoConfiguration(Kind::Number, fontOfShopName, {.value = "0", .code = Parameter::Missing});
  desk.session.workplace = Workplace::Configuration;
  ASSERT_TRUE(desk.readLayout());
  desk.layout.headerLines[0].description.text = "BAR ROSSI";
  desk.layout.headerLines[0].font.text = "1";
  EXPECT_TRUE(desk.storeLayout().succeeded());
  desk.session.workplace = Workplace::Register;
  desk.upload();
  EXPECT_EQ(desk.valuesSent("WriteText", shopName), QStringList{"BAR ROSSI"});
  EXPECT_EQ(desk.valuesSent("WriteNumber", fontOfShopName), QStringList{"1"});
}

TEST(LayoutStorage, ARefusedChangeIsNamedAndSentAgain) {
  LayoutDesk desk;
  ASSERT_TRUE(desk.readLayout());
  desk.refuseOnce("WriteText", headerLine(3));
  desk.layout.headerLines[2].description.text = "NO";
  desk.layout.courtesyLines[2].logo.text = "4";
  EXPECT_EQ(desk.storeLayout().refusedNames, QStringList{"Linea Intestazione 3: Descrizione"});
  EXPECT_TRUE(desk.listed.contains("Linea Intestazione 3: Descrizione" + refusalInList(headerLine(3))));
  EXPECT_TRUE(desk.layout.headerLines[2].description.hasFault()) << "the refused text is not marked";

  desk.storeLayout();
  EXPECT_EQ(desk.valuesSent("WriteText", headerLine(3)), QStringList{"NO"});
  EXPECT_EQ(desk.sentParameters().size(), 1) << "the register has taken the logo";
  EXPECT_FALSE(desk.layout.headerLines[2].description.hasFault()) << "the text is marked though the register took it";
}

// A query tells the limits of a parameter, and some registers refuse it for lines that they have.
TEST(LayoutStorage, ALineThatCanBeReadIsAvailableWhateverItsQueryAnswers) {
  for (const int code : {Parameter::ReadOnly, Parameter::Missing}) {
    SCOPED_TRACE(code == Parameter::Missing ? "refused as missing" : "refused as read-only");
    LayoutDesk desk;
    desk.ecr.setParameter("text", recyclingLine(1), "RAEE");
    desk.refuse("QueryText", recyclingLine(1), code);
    ASSERT_TRUE(desk.readLayout());
    EXPECT_TRUE(desk.layout.hasRecyclingLines());
    EXPECT_EQ(desk.layout.recyclingLines[0].text, "RAEE");
  }
}

// Blanks in front centre a text; those behind it only fill the line. Saving what nobody has changed sends nothing, so
// the register keeps both.
TEST(LayoutStorage, BlanksThatFillALineAreNotShownAndStayOnTheRegister) {
  LayoutDesk desk("VELMORA 4200");
  desk.setHeaderLineCount(shortHeader);  // with a long one, the additional lines have other parameters
  desk.ecr.setParameter("text", additionalLine(1), "   VIA PO 2  ");
  desk.ecr.setParameter("text", preBillLine(1), "   PRECONTO  ");
  desk.ecr.setParameter("text", preBillLine(2), " ");
  ASSERT_TRUE(desk.readLayout());
  ASSERT_TRUE(desk.storeLayout().succeeded());
  EXPECT_EQ(desk.layout.additionalLines[0].description.text, "   VIA PO 2");
  EXPECT_EQ(desk.layout.preBillLines[0].description.text, "   PRECONTO");
  EXPECT_EQ(desk.onRegister("text", additionalLine(1)), "   VIA PO 2  ");
  EXPECT_EQ(desk.onRegister("text", preBillLine(1)), "   PRECONTO  ");
  EXPECT_EQ(desk.onRegister("text", preBillLine(2)), " ");
}

class SmallestRegister : public ::testing::Test {
 protected:
  SmallestRegister() { EXPECT_TRUE(desk.readLayout()); }

  void applyHeaderInWindow() { desk.layout.isHeaderChanged = true; }  // which is how the window notes it
  void sendChangedHeader() {
    desk.layout.headerLines[0].description.text += 'A';
    desk.storeLayout();
  }
  // The command that tells of the header has no answer that the program would wait for.
  bool wasToldThatItsHeaderIsNew() {
    platform::testing::waitFor([this] { return desk.ecr.commands().back() == headerIsNew; }, 50);
    return desk.ecr.commands().back() == headerIsNew;
  }

  LayoutDesk desk{"VELMORA 120"};
};

// The second variant of the smallest model wants a command after it has been sent a new header of the receipt. It gets
// the command once for each time that the user has applied a header in the window.
TEST_F(SmallestRegister, IsToldOnceThatItsHeaderIsNew) {
  desk.session.registerFacts.isSecondVariant = true;
  applyHeaderInWindow();
  sendChangedHeader();
  EXPECT_TRUE(wasToldThatItsHeaderIsNew());
  sendChangedHeader();
  EXPECT_FALSE(wasToldThatItsHeaderIsNew()) << "the user has not applied another header";
}

// Only the second variant of the smallest model wants a command after it has been sent a new header of the receipt.
TEST_F(SmallestRegister, IsNotToldInItsFirstVariantThatItsHeaderIsNew) {
  desk.session.registerFacts.isSecondVariant = false;
  applyHeaderInWindow();
  sendChangedHeader();
  EXPECT_FALSE(wasToldThatItsHeaderIsNew());
}

// The second variant of the smallest model wants a command after it has been sent a new header of the receipt. The
// command needs no answer.
TEST_F(SmallestRegister, StaysConnectedWhenItDoesNotAnswerThatItsHeaderIsNew) {
  desk.session.registerFacts.isSecondVariant = true;
  applyHeaderInWindow();
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = headerIsNew});
  sendChangedHeader();
  EXPECT_TRUE(wasToldThatItsHeaderIsNew());
  EXPECT_TRUE(desk.session.link().isLineOpen());
}

// Descr.TOT, the file with the totalizers, also tells how many lines the header has. Older configurations lack the
// file, so their header counts as short. What other files tell stays known, such as how recent the register is.
TEST(LayoutStorage, AConfigurationWithoutTotalizersHasAShortHeader) {
  LayoutDesk desk;
  desk.setHeaderLineCount(longHeader);
  desk.workOnFiles();
  platform::deleteFile(desk.file("Descr.TOT"));
  ASSERT_TRUE(desk.readLayout());
  EXPECT_EQ(desk.layout.receiptHeaderLineCount, shortHeader);
  EXPECT_EQ(desk.session.registerFacts.receiptHeaderLineCount, longHeader) << "the register's own stays known";
  EXPECT_TRUE(desk.layout.hasLotteryFirmware) << "the file with the flags tells this";
}

// Descr.TOT is the file with the totalizers. Older configurations lack it.
TEST(LayoutStorage, AConfigurationWithoutTotalizersIsSavedWithoutThem) {
  LayoutDesk desk;
  desk.workOnFiles();
  platform::deleteFile(desk.file("Descr.TOT"));
  ASSERT_TRUE(desk.readLayout());
  EXPECT_TRUE(desk.storeLayout().succeeded());
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));
}

// A text in Descr.DES has a result code: what the register answered when it was asked for the text. Blanks in its place
// mean that the register lacks the text.
TEST(LayoutStorage, LinesWithoutTheRegistersResultCodeAreNotOffered) {
  LayoutDesk desk;
  desk.workOnFiles();
  constexpr qsizetype header = 80, recordLength = 80, codeAt = 76, codeLength = 2;
  constexpr auto noCode = "  ";
  QByteArray texts = platform::readFile(desk.file("Descr.DES"));
  for (const int id : {recyclingLine(1), additionalLine(1)})
    texts.replace(header + recordLength * (id - 1) + codeAt, codeLength, noCode);
  platform::writeFile(desk.file("Descr.DES"), texts);
  ASSERT_TRUE(desk.readLayout());
  EXPECT_FALSE(desk.layout.hasRecyclingLines());
  EXPECT_FALSE(desk.layout.hasAdditionalLines());
}

TEST(LayoutStorage, ChangesNoFileWhenOneOfThemIsMissing) {
  LayoutDesk desk;
  desk.workOnFiles();
  ASSERT_TRUE(desk.readLayout());
  platform::deleteFile(desk.file("Descr.NUM"));
  const auto before = desk.files();
  desk.layout.headerLines[0].description.text = "BAR";
  desk.layout.headerLines[0].logo.text = "3";
  EXPECT_FALSE(desk.storeLayout().complete);
  EXPECT_EQ(desk.files(), before);
}

TEST(LayoutStorage, ShowsNothingOfAConfigurationWithAMissingFileAndListsTheError) {
  LayoutDesk desk;
  desk.workOnFiles();
  platform::deleteFile(desk.file("Descr.NUM"));
  EXPECT_FALSE(desk.readLayout());
  EXPECT_EQ(desk.layout.headerLines[0].description.text, "");
  EXPECT_TRUE(
      desk.listed.contains("    (LEGGIINFOPERLINEESCONTRINO) " + desk.text(words::errorOccurred).trimmed() + " 53"))
      << "the routine and the error, 53: file not found";
}

}  // namespace
}  // namespace configurator::testing
