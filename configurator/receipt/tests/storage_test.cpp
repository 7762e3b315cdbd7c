#include <QDate>

#include "configurator/core/messages.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/printers.h"
#include "configurator/receipt/tests/layoutdesk.h"
#include "configurator/settings/transitionfiles.h"

namespace configurator::testing {
namespace {

using namespace parameters;
using Kind = ParameterKind;
using Ranges = std::initializer_list<IdRange>;

// Every parameter that a layout may have, each with its own identifier as its value.
void makeAllDiffer(Register& ecr) {
  for (const IdRange range : Ranges{{1, 44}, {82, 107}, {123, 169}}) {
    for (int id = range.first; id <= range.last; ++id) {
      ecr.removeParameter("text", id);
      ecr.setParameter("text", id, QString("TEXT %1").arg(id));
    }
  }
  for (const IdRange range : Ranges{{1, 191}, {196, 341}, {370, 434}, {483, 520}, {526, 537}}) {
    for (int id = range.first; id <= range.last; ++id) {
      // Centring, and the courtesy lines' attributes and fonts, are believed within bounds only.
      const int value = id >= 256 && id <= 270 ? id % 3 : id >= 296 && id <= 321 ? id % 21 : id;
      ecr.removeParameter("number", id);
      ecr.setParameter("number", id, QString::number(value));
    }
  }
  for (int id = 1; id <= 10; ++id)
    ecr.setParameter("flag", id, QString::number(id % 2));
}

// What the configuration holds, without the headers of its files, which tell when they were changed.
QByteArray records(const LayoutDesk& desk) {
  QByteArray all;
  for (const SettingsFile& file : settingsFiles())
    all += platform::readFile(file.data.path(desk.session)).mid(SettingsFile::headerLength);
  return all;
}

// On the register and in the files. The order of dates is 0 for the day first, 1 for the month and 2 for the year.
void setHeaderAndDates(LayoutDesk& desk, const QString& numbering, const QString& order) {
  desk.setNumbering(numbering);
  desk.ecr.setParameter("number", dateOrder, order);
  desk.putIntoConfiguration(Kind::Register, machineParameterItem, {.value = numbering, .code = 0});
  desk.putIntoConfiguration(Kind::Number, dateOrder, {.value = order, .code = 0});
}

class EveryModel : public ::testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(LayoutStorage, EveryModel,
                         ::testing::Range(0, static_cast<int>(common::configurableModels().size())));

TEST_P(EveryModel, HasNothingInItsFactoryLayoutThatTheChecksRefuse) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  ASSERT_TRUE(desk.readLayout());
  const auto check = [&desk](receipt::Check rule, std::size_t entries, int first = 0) {
    for (int entry = first; entry < int(entries); ++entry)
      EXPECT_FALSE(rule(desk.session, desk.layout, entry)) << entry;
  };
  check(receipt::findHeaderFaults, desk.layout.headerLines.size());
  check(receipt::findCourtesyFaults, desk.layout.courtesyLines.size());
  check(receipt::findPhraseFaults, desk.layout.holidays.size(), receipt::promotionEntry);
  check(receipt::findLotteryFaults, desk.layout.lotteryMessages.size());
  check(receipt::findAdditionalLineFaults, 1);
  check(receipt::findPreBillFaults, 1);
  check(receipt::findRecyclingFaults, 1);
  for (const receipt::Item& item : receipt::itemsOf(desk.layout))
    EXPECT_FALSE(item.value.isWrong()) << item.id << ' ' << item.value.text.toStdString();
}

// On the register and in the files, whatever the numbering of the header and the order of dates. Each parameter has its
// identifier as its value.
TEST_P(EveryModel, KeepsItsLayoutWhenThatIsOpenedAndSaved) {
  constexpr auto fontInShortHeader = "504", fontInLongHeader = "244";  // of the second additional line
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  makeAllDiffer(desk.ecr);
  ASSERT_EQ(desk.download(), 0);
  for (const QString numbering : {shortHeader, longHeader}) {
    for (const QString order : {"0", "1", "2"}) {
      SCOPED_TRACE(("header " + numbering + ", dates " + order).toStdString());
      setHeaderAndDates(desk, numbering, order);
      const QStringList onRegister = desk.ecr.dump();
      const QByteArray inFiles = records(desk);
      for (const Workplace place : {Workplace::Register, Workplace::Configuration}) {
        desk.session.workplace = place;
        ASSERT_TRUE(desk.readLayout());
        EXPECT_EQ(desk.layout.holidays[0].lastDay.text, order == "0" ? "2612" : "1226");
        EXPECT_EQ(desk.layout.additionalLines[1].font.text,
                  numbering == shortHeader ? fontInShortHeader : fontInLongHeader);
        EXPECT_TRUE(desk.writeLayout().succeeded());
      }
      EXPECT_EQ(desk.ecr.dump(), onRegister);
      EXPECT_EQ(records(desk), inFiles);
    }
  }
}

TEST_P(EveryModel, KeepsItsLayoutOnAPenDriveWhenThatIsOpenedAndSaved) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  if (!desk.session.has(common::Touch))
    return;  // takes no pen drive
  makeAllDiffer(desk.ecr);
  for (const char* order : {"0", "1", "2"}) {
    desk.ecr.setParameter("number", dateOrder, order);
    desk.workOnPenDrive();
    const QStringList before = desk.presetLines();
    ASSERT_TRUE(desk.readLayout() && desk.writeLayout().succeeded() && convertBackToPresetFiles(desk.session));
    EXPECT_EQ(desk.presetLines(), before);
  }
}

// The register has each parameter's identifier as its value, so a line of the layout shows where it comes from. Flags
// and numbers with narrow bounds have the remainder of their identifier, and 0 stands where there is no parameter.
TEST(LayoutStorage, EachParameterHasItsPlaceInTheLayout) {
  LayoutDesk desk("VELMORA 4200");
  makeAllDiffer(desk.ecr);
  ASSERT_TRUE(desk.readLayout());
  const receipt::Layout& layout = desk.layout;
  const auto textLogoCentringAttributeFont = [](const receipt::PrintedLine& line) {
    return QStringList{line.description.text, line.logo.text, line.centring.text, line.attribute.text, line.font.text}
        .join(u' ');
  };
  EXPECT_EQ(textLogoCentringAttributeFont(layout.headerLines[6]), "TEXT 88 202 1 222 242");
  EXPECT_EQ(textLogoCentringAttributeFont(layout.courtesyLines[5]), "TEXT 107 281 341 7 6");
  EXPECT_EQ(textLogoCentringAttributeFont(layout.additionalLines[0]), "TEXT 89 203 2 223 243");
  EXPECT_EQ(textLogoCentringAttributeFont(layout.preBillLines[2]), "TEXT 169 534 537 528 531");
  EXPECT_EQ(textLogoCentringAttributeFont(layout.lotteryMessages[2].lines[1]), "TEXT 134 416 421 426 431");
  EXPECT_EQ(textLogoCentringAttributeFont(layout.holidays[8].lines[2]), "TEXT 35 0 0 56 128");
  EXPECT_EQ(textLogoCentringAttributeFont(layout.promotion.lines[3]), "TEXT 4 0 0 5 13");
  EXPECT_EQ(layout.recyclingLines[5].text, "TEXT 153");

  const auto flagIconKindNumber = [](const receipt::Phrase& phrase) {
    return QStringList{phrase.enabling.text, phrase.icon.text, phrase.kind.text, phrase.number.text}.join(u' ');
  };
  EXPECT_EQ(flagIconKindNumber(layout.promotion), "1 1 18 19");
  EXPECT_EQ(flagIconKindNumber(layout.holidays[8]), "0 29 182 191");
}

// The ranges of identifiers stand as the register wants them, one kind of parameter after the other.
TEST(LayoutStorage, ParametersAreSentInTheRegistersOrder) {
  QStringList expected;
  const auto add = [&expected](const char* kind, Ranges ranges) {
    for (const IdRange range : ranges)
      for (int id = range.first; id <= range.last; ++id)
        expected += QString("Write%1 %2").arg(kind).arg(id);
  };
  add("Text", {{167, 169}}), add("Number", {{526, 537}});                                    // pre-bill
  add("Text", {{89, 96}}), add("Number", {{203, 209}, {223, 230}, {243, 250}, {263, 270}});  // additional lines
  add("Text", {{148, 153}});                                                                 // recycling lines
  add("Text", {{1, 4}, {9, 44}, {82, 88}, {102, 107}});  // promotion, holidays, header, courtesy lines
  add("Date", {{1, 18}});                                // holidays
  add("Flag", {{1, 10}});                                // promotion, holidays
  add("Number", {{1, 1}, {18, 19}, {2, 5}, {10, 13}});   // promotion
  add("Number", {{21, 29}});  // holidays: their icons, the attributes and fonts of their lines, and their phrases
  add("Number", {{30, 38}, {102, 110}, {39, 47}, {111, 119}, {48, 56}, {120, 128}, {57, 65}, {129, 137}, {174, 191}});
  add("Number", {{196, 202}, {216, 222}, {236, 242}, {256, 262}});              // header
  add("Number", {{357, 357}, {276, 281}, {296, 301}, {316, 321}, {336, 341}});  // courtesy lines
  add("Text", {{123, 137}});                                                    // lottery messages
  for (const int first : {375, 380, 385, 390})
    add("Number", {{first, first + 4}, {first + 20, first + 24}, {first + 40, first + 44}});
  add("Number", {{370, 372}});

  LayoutDesk desk("VELMORA 4200");
  makeAllDiffer(desk.ecr);
  ASSERT_TRUE(desk.readLayout());
  desk.makeAllChanged();
  EXPECT_TRUE(desk.writeLayout().succeeded());
  QStringList sent = desk.sentParameters();
  for (QString& each : sent)
    each = each.section(u' ', 0, 1);  // without its value
  EXPECT_EQ(sent, expected) << "a new item has its turn among those above";
}

TEST(LayoutStorage, ADayIsSentWithTheCurrentYear) {
  constexpr int christmasEnds = 10;
  LayoutDesk desk("VELMORA 4200");
  ASSERT_TRUE(desk.readLayout());
  desk.makeAllChanged();
  EXPECT_TRUE(desk.writeLayout().succeeded());
  EXPECT_EQ(desk.valuesSent("WriteDate", christmasEnds), QStringList{"2612" + QDate::currentDate().toString("yyyy")});
}

// Some models print what an empty line holds, and are given "LINEA" and its number, or words for the tax number. The
// layout shows these lines as empty.
TEST(LayoutStorage, SomeModelsHoldWordsInPlaceOfAnEmptyLine) {
  const struct {
    const char* model;
    const char* numbering;
    // The second line of the promotion, the sixth and the last one of the header, the third courtesy line, the second
    // one of the second lottery message, and the last additional line.
    const char* onRegister;
    const char* inFiles;
  } cases[] = {
      {"VELMORA 120", shortHeader, "LINEA 2|LINEA 6|P.IVA-C.F.|LINEA 3||LINEA 8",
       "LINEA 2|LINEA 6|P.IVA-C.F.|LINEA 3||P.IVA-C.F."},
      {"VELMORA 150", longHeader, "LINEA 2|LINEA 6|P.IVA-C.F.|LINEA 3||P.IVA-C.F.",
       "LINEA 2|LINEA 6|P.IVA/C.F.|LINEA 3||P.IVA/C.F."},
      {"VELMORA DART", longHeader, "LINEA 2|LINEA 6|P.IVA/C.F.|LINEA 3|LINEA 2|P.IVA/C.F.",
       "LINEA 2|LINEA 6|P.IVA/C.F.|LINEA 3|LINEA 2|"},
      {"VELMORA 240", shortHeader, "|CCIAA:||||", "|CCIAA:||||"},
  };
  for (const auto& [model, numbering, onRegister, inFiles] : cases) {
    SCOPED_TRACE(model);
    LayoutDesk desk(model);
    desk.setNumbering(numbering);
    const int lastAdditional = numbering == QString(shortHeader) ? additionalLine(8) : taxNumberOfLongHeader;
    desk.ecr.setParameter("text", headerLine(6), "CCIAA:");
    for (const int id : {headerLine(7), lastAdditional})
      desk.ecr.setParameter("text", id, "");
    ASSERT_EQ(desk.download(), 0);
    for (const Workplace place : {Workplace::Register, Workplace::Configuration}) {
      desk.session.workplace = place;
      const auto held = [&](int id) {
        return place == Workplace::Register ? desk.onRegister("text", id) : desk.inConfiguration(Kind::Text, id).value;
      };
      ASSERT_TRUE(desk.readLayout() && desk.writeLayout().succeeded());
      EXPECT_EQ(held(headerLine(7)), "") << "nobody has touched it";
      desk.makeAllChanged();
      ASSERT_TRUE(desk.writeLayout().complete);  // some registers keep a value fixed
      QStringList found;
      for (const int id : {2, headerLine(6), headerLine(7), courtesyLine(3), 129, lastAdditional})
        found += held(id);
      EXPECT_EQ(found.join(u'|'), place == Workplace::Register ? onRegister : inFiles);
      EXPECT_EQ(desk.layout.promotion.lines[1].description.text, found[0]);

      ASSERT_TRUE(desk.readLayout());
      EXPECT_EQ(desk.layout.promotion.lines[1].description.text, "");
      EXPECT_EQ(desk.layout.courtesyLines[2].description.text, "");
      EXPECT_EQ(desk.layout.lotteryMessages[1].lines[1].description.text, "");
      EXPECT_EQ(desk.layout.headerLines[6].description.text, model == QString("VELMORA DART") ? "" : found[2]);
    }
  }
}

// Some registers answer anything for a number that was never set.
TEST(LayoutStorage, ANumberBeyondItsBoundsCountsAsZero) {
  constexpr int headerCentring = 256, courtesyAttribute = 296, nextCourtesyAttribute = 297, courtesyFont = 316;
  LayoutDesk desk;
  desk.ecr.setParameter("number", headerCentring, "3");
  desk.ecr.setParameter("number", courtesyAttribute, "51");
  desk.ecr.setParameter("number", nextCourtesyAttribute, "50");
  desk.ecr.setParameter("number", courtesyFont, "21");
  ASSERT_TRUE(desk.readLayout());
  EXPECT_EQ(desk.layout.headerLines[0].centring.text, "0");
  EXPECT_EQ(desk.layout.courtesyLines[0].attribute.text, "0");
  EXPECT_EQ(desk.layout.courtesyLines[1].attribute.text, "50");
  EXPECT_EQ(desk.layout.courtesyLines[0].font.text, "0");
}

TEST(LayoutStorage, OnlyChangesAreSent) {
  LayoutDesk desk("VELMORA 4200");
  makeAllDiffer(desk.ecr);
  desk.refuse("ReadText", headerLine(2));
  desk.refuse("ReadNumber", headerLogo(2));
  ASSERT_TRUE(desk.readLayout());
  EXPECT_TRUE(desk.writeLayout().succeeded());
  EXPECT_EQ(desk.sentParameters(), QStringList()) << "not even what the register did not tell";

  desk.layout.courtesyLines[2].logo.text = "4";
  EXPECT_TRUE(desk.writeLayout().succeeded());
  EXPECT_EQ(desk.valuesSent("WriteNumber", courtesyLogo(3)), QStringList{"4"});
  EXPECT_EQ(desk.sentParameters().size(), 1);
}

TEST(LayoutStorage, ARefusedChangeIsNamedAndSentAgain) {
  LayoutDesk desk;
  ASSERT_TRUE(desk.readLayout());
  desk.refuse("WriteText", headerLine(3), 5);
  desk.layout.headerLines[2].description.text = "NO";
  desk.layout.courtesyLines[2].logo.text = "4";
  EXPECT_EQ(desk.writeLayout().refused, QStringList{"Linea Intestazione 3: Descrizione"});
  EXPECT_TRUE(desk.listed.contains("Linea Intestazione 3: Descrizione : 5  Id = " + QString::number(headerLine(3))));

  desk.writeLayout();
  EXPECT_EQ(desk.valuesSent("WriteText", headerLine(3)), QStringList{"NO"});
  EXPECT_EQ(desk.sentParameters().size(), 1) << "the register has taken the logo";
}

// A query tells the limits of a parameter, and some registers refuse it for lines that they have.
TEST(LayoutStorage, ALineThatCanBeReadIsAvailableWhateverItsQueryAnswers) {
  for (const int code : {Parameter::ReadOnly, Parameter::Missing}) {
    LayoutDesk desk;
    desk.refuse("QueryText", recyclingLine(1), code);
    ASSERT_TRUE(desk.readLayout());
    EXPECT_TRUE(desk.layout.hasRecyclingLines()) << code;
    EXPECT_EQ(desk.layout.recyclingLines[0].text, "RAEE");
  }
}

// Blanks in front centre a text; those behind it only fill the line.
TEST(LayoutStorage, BlanksThatFillALineAreNotShownAndStayOnTheRegister) {
  LayoutDesk desk("VELMORA 4200");
  desk.setNumbering(shortHeader);
  desk.ecr.setParameter("text", additionalLine(1), "   VIA PO 2  ");
  desk.ecr.setParameter("text", preBillLine(1), "   PRECONTO  ");
  desk.ecr.setParameter("text", preBillLine(2), " ");
  ASSERT_TRUE(desk.readLayout() && desk.writeLayout().succeeded());
  EXPECT_EQ(desk.layout.additionalLines[0].description.text, "   VIA PO 2");
  EXPECT_EQ(desk.layout.preBillLines[0].description.text, "   PRECONTO");
  EXPECT_EQ(desk.onRegister("text", additionalLine(1)), "   VIA PO 2  ");
  EXPECT_EQ(desk.onRegister("text", preBillLine(1)), "   PRECONTO  ");
}

// The smallest model has a second variant, which wants to be told of a new header.
class SmallestRegister : public ::testing::Test {
 protected:
  SmallestRegister() { EXPECT_TRUE(desk.readLayout()); }

  // Changes the header and sends it. The command has no answer that the program would wait for.
  bool isToldOfNewHeader() {
    desk.layout.headerLines[0].description.text += 'A';
    desk.writeLayout();
    platform::testing::waitFor([this] { return desk.ecr.commands().back() == headerIsNew; }, 50);
    return desk.ecr.commands().back() == headerIsNew;
  }

  LayoutDesk desk{"VELMORA 120"};
};

// Only the second variant of the smallest model wants to be told.
TEST_F(SmallestRegister, IsToldOnceOfAHeaderThatTheUserApplied) {
  desk.session.facts.isSecondVariant = true;
  desk.layout.isHeaderChanged = true;  // as the window notes it
  EXPECT_TRUE(isToldOfNewHeader());
  EXPECT_FALSE(isToldOfNewHeader());
}

TEST_F(SmallestRegister, IsToldNothingInItsFirstVariant) {
  desk.session.facts.isSecondVariant = false;
  desk.layout.isHeaderChanged = true;
  EXPECT_FALSE(isToldOfNewHeader());
}

// The command that tells of a new header needs no answer.
TEST_F(SmallestRegister, KeepsItsLineWhenItDoesNotAnswer) {
  desk.session.facts.isSecondVariant = true;
  desk.layout.isHeaderChanged = true;
  desk.ecr.inject({.kind = Fault::Kind::Silence, .command = headerIsNew});
  EXPECT_TRUE(isToldOfNewHeader());
  EXPECT_TRUE(desk.session.link().isLineOpen());
}

// The file with the totalizers tells the numbering; older configurations do not have it.
TEST(LayoutStorage, AConfigurationWithoutTotalizersHasAShortHeader) {
  LayoutDesk desk;
  desk.setNumbering(longHeader);
  desk.workOnFiles();
  platform::deleteFile(desk.file("Descr.TOT"));
  ASSERT_TRUE(desk.readLayout());
  EXPECT_EQ(desk.layout.headerLineCount, shortHeader);
  EXPECT_EQ(desk.session.facts.headerLineCount, longHeader) << "the register's own stays known";
  EXPECT_TRUE(desk.layout.isRecent);
  EXPECT_TRUE(desk.writeLayout().succeeded());
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));
}

TEST(LayoutStorage, LinesWithoutARegistersCodeAreNotOffered) {
  LayoutDesk desk;
  desk.workOnFiles();
  constexpr qsizetype header = 80, recordLength = 80, codeAt = 76;
  QByteArray texts = platform::readFile(desk.file("Descr.DES"));
  for (const int id : {recyclingLine(1), additionalLine(1)})
    texts.replace(header + recordLength * (id - 1) + codeAt, 2, "  ");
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
  EXPECT_FALSE(desk.writeLayout().complete);
  EXPECT_EQ(desk.files(), before);
}

TEST(LayoutStorage, ShowsNothingOfAConfigurationWithAMissingFile) {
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
