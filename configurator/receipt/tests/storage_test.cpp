#include <QDate>

#include "configurator/core/messages.h"
#include "configurator/receipt/checks.h"
#include "configurator/receipt/printers.h"
#include "configurator/receipt/tests/layoutdesk.h"
#include "configurator/settings/transitionfiles.h"

namespace configurator::testing {
namespace {

using Kind = ParameterKind;
using Ranges = std::initializer_list<IdRange>;

// Every parameter that a layout may have, each with a value of its own.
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

QByteArray records(const LayoutDesk& desk) {
  QByteArray all;
  for (const SettingsFile& file : settingsFiles())
    all += platform::readFile(file.data.path(desk.session)).mid(80);
  return all;
}

class EveryModel : public ::testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(LayoutStorage, EveryModel,
                         ::testing::Range(0, static_cast<int>(common::configurableModels().size())));

TEST_P(EveryModel, PrintsWhatANewRegisterHasAsItStands) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  ASSERT_TRUE(desk.read());
  const auto check = [&desk](receipt::Check rule, std::size_t entries, int first = 0) {
    for (int entry = first; entry < int(entries); ++entry)
      EXPECT_FALSE(rule(desk.session, desk.layout, entry)) << entry;
  };
  check(receipt::findHeaderFaults, desk.layout.headerLines.size());
  check(receipt::findCourtesyFaults, desk.layout.courtesyLines.size());
  check(receipt::findPhraseFaults, desk.layout.holidays.size(), receipt::promotionEntry);
  check(receipt::findLotteryFaults, desk.layout.lotteryMessages.size());
  check(receipt::findAdditionalFaults, 1);
  check(receipt::findPreBillFaults, 1);
  check(receipt::findRecyclingFaults, 1);
  for (const receipt::Item& item : receipt::itemsOf(desk.layout))
    EXPECT_FALSE(item.value.isWrong()) << item.id << ' ' << item.value.text.toStdString();
}

TEST_P(EveryModel, OpeningAndSavingChangesNothingInAnyPlace) {
  LayoutDesk desk(common::configurableModels()[GetParam()].name);
  makeAllDiffer(desk.ecr);
  ASSERT_EQ(desk.download(), 0);
  for (const char* numbering : {"7", "15"}) {
    for (const char* order : {"0", "1", "2"}) {
      SCOPED_TRACE(desk.session.modelName.toStdString() + ' ' + numbering + ' ' + order);
      desk.setNumbering(numbering);
      desk.ecr.setParameter("number", 540, order);
      desk.store(Kind::Register, machineParameterItem, {.value = numbering, .code = 0});
      desk.store(Kind::Number, 540, {.value = order, .code = 0});
      const QStringList onRegister = desk.ecr.dump();
      const QByteArray inFiles = records(desk);
      for (const bool linked : {true, false}) {
        desk.session.workplace = linked ? Workplace::Register : Workplace::Configuration;
        ASSERT_TRUE(desk.read());
        EXPECT_EQ(desk.layout.holidays[0].lastDay.text, *order == '0' ? "2612" : "1226");
        EXPECT_EQ(desk.layout.additionalLines[1].font.text, *numbering == '7' ? "504" : "244");
        EXPECT_TRUE(desk.write().succeeded());
      }
      EXPECT_EQ(desk.ecr.dump(), onRegister);
      EXPECT_EQ(records(desk), inFiles);
    }
  }
  if (!desk.session.has(common::Touch))
    return;
  for (const char* order : {"0", "1", "2"}) {
    desk.ecr.setParameter("number", 540, order);
    desk.workOnPenDrive();
    const QStringList before = desk.presetLines();
    ASSERT_TRUE(desk.read() && desk.write().succeeded() && completePresets(desk.session));
    EXPECT_EQ(desk.presetLines(), before);
  }
}

TEST(LayoutStorage, EachParameterHasItsPlaceAndTheyAreSentInOrder) {
  LayoutDesk desk("VELMORA 4200");
  makeAllDiffer(desk.ecr);
  ASSERT_TRUE(desk.read());
  const receipt::Layout& layout = desk.layout;
  const auto line = [](const receipt::PrintedLine& each) {
    return QStringList{each.description.text, each.logo.text, each.centring.text, each.attribute.text, each.font.text}
        .join(u' ');
  };
  const auto phrase = [](const receipt::Phrase& each) {
    return QStringList{each.enabling.text, each.icon.text, each.kind.text, each.number.text}.join(u' ');
  };
  EXPECT_EQ(line(layout.headerLines[6]), "TEXT 88 202 1 222 242");
  EXPECT_EQ(line(layout.courtesyLines[5]), "TEXT 107 281 341 7 6");
  EXPECT_EQ(line(layout.additionalLines[0]), "TEXT 89 203 2 223 243");
  EXPECT_EQ(line(layout.preBillLines[2]), "TEXT 169 534 537 528 531");
  EXPECT_EQ(line(layout.lotteryMessages[2].lines[1]), "TEXT 134 416 421 426 431");
  EXPECT_EQ(line(layout.holidays[8].lines[2]), "TEXT 35 0 0 56 128");
  EXPECT_EQ(line(layout.promotion.lines[3]), "TEXT 4 0 0 5 13");
  EXPECT_EQ(phrase(layout.promotion), "1 1 18 19");
  EXPECT_EQ(phrase(layout.holidays[8]), "0 29 182 191");
  EXPECT_EQ(layout.recyclingLines[5].text, "TEXT 153");

  QStringList expected;
  const auto add = [&expected](const char* kind, Ranges ranges) {
    for (const IdRange range : ranges)
      for (int id = range.first; id <= range.last; ++id)
        expected += QString("Write%1 %2").arg(kind).arg(id);
  };
  add("Text", {{167, 169}}), add("Number", {{526, 537}}), add("Text", {{89, 96}});
  add("Number", {{203, 209}, {223, 230}, {243, 250}, {263, 270}});
  add("Text", {{148, 153}, {1, 4}, {9, 44}, {82, 88}, {102, 107}}), add("Date", {{1, 18}}), add("Flag", {{1, 10}});
  add("Number", {{1, 1}, {18, 19}, {2, 5}, {10, 13}, {21, 38}, {102, 110}, {39, 47}, {111, 119}, {48, 56}, {120, 128}});
  add("Number", {{57, 65}, {129, 137}, {174, 191}, {196, 202}, {216, 222}, {236, 242}, {256, 262}, {357, 357}});
  add("Number", {{276, 281}, {296, 301}, {316, 321}, {336, 341}}), add("Text", {{123, 137}});
  for (const int first : {375, 380, 385, 390})
    add("Number", {{first, first + 4}, {first + 20, first + 24}, {first + 40, first + 44}});
  add("Number", {{370, 372}});
  EXPECT_TRUE(desk.write().succeeded());
  EXPECT_EQ(desk.writes(), QStringList());
  desk.makeAllChanged();
  EXPECT_TRUE(desk.write().succeeded());
  QStringList sent = desk.writes();
  EXPECT_TRUE(sent.contains("WriteDate 10 2612" + QDate::currentDate().toString("yyyy")));
  for (QString& each : sent)
    each = each.section(u' ', 0, 1);
  EXPECT_EQ(sent, expected) << "a new item has its turn among those above";
}

TEST(LayoutStorage, SomeRegistersHoldWordsInPlaceOfAnEmptyLine) {
  const struct {
    const char* model;
    const char* numbering;
    const char* onRegister;
    const char* inFiles;
  } cases[] = {
      {"VELMORA 120", "7", "LINEA 2|LINEA 6|P.IVA-C.F.|LINEA 3||LINEA 8",
       "LINEA 2|LINEA 6|P.IVA-C.F.|LINEA 3||P.IVA-C.F."},
      {"VELMORA 150", "15", "LINEA 2|LINEA 6|P.IVA-C.F.|LINEA 3||P.IVA-C.F.",
       "LINEA 2|LINEA 6|P.IVA/C.F.|LINEA 3||P.IVA/C.F."},
      {"VELMORA DART", "15", "LINEA 2|LINEA 6|P.IVA/C.F.|LINEA 3|LINEA 2|P.IVA/C.F.",
       "LINEA 2|LINEA 6|P.IVA/C.F.|LINEA 3|LINEA 2|"},
      {"VELMORA 240", "7", "|CCIAA:||||", "|CCIAA:||||"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.model);
    LayoutDesk desk(each.model);
    desk.setNumbering(each.numbering);
    const int lastAdditional = *each.numbering == '7' ? 164 : 96;
    desk.ecr.setParameter("text", lastAdditional, "");
    desk.ecr.setParameter("text", 87, "CCIAA:");
    desk.ecr.setParameter("text", 88, "");
    ASSERT_EQ(desk.download(), 0);
    for (const bool linked : {true, false}) {
      desk.session.workplace = linked ? Workplace::Register : Workplace::Configuration;
      ASSERT_TRUE(desk.read() && desk.write().succeeded());
      EXPECT_EQ(linked ? desk.held("text", 88) : desk.stored(Kind::Text, 88).value, "");  // nobody has touched it
      desk.makeAllChanged();
      ASSERT_TRUE(desk.write().complete);  // some registers keep a value fixed
      QStringList found;
      for (const int id : {2, 87, 88, 104, 129, lastAdditional})
        found += linked ? desk.held("text", id) : desk.stored(Kind::Text, id).value;
      EXPECT_EQ(found.join(u'|'), linked ? each.onRegister : each.inFiles);
      EXPECT_EQ(desk.layout.promotion.lines[1].description.text, found[0]);
      ASSERT_TRUE(desk.read());
      EXPECT_EQ(desk.layout.promotion.lines[1].description.text, "");
      EXPECT_EQ(desk.layout.courtesyLines[2].description.text, "");
      EXPECT_EQ(desk.layout.lotteryMessages[1].lines[1].description.text, "");
      EXPECT_EQ(desk.layout.headerLines[6].description.text, each.model == QString("VELMORA DART") ? "" : found[2]);
    }
  }
}

TEST(LayoutStorage, OnlyChangesAreSentAndARefusedOneIsNamed) {
  LayoutDesk desk;
  desk.refuse("ReadText", 83, 7);
  desk.refuse("ReadNumber", 197, 7);
  for (const auto& [id, nonsense] : {std::pair{256, "3"}, {296, "51"}, {316, "21"}, {297, "50"}})
    desk.ecr.setParameter("number", id, nonsense);
  ASSERT_TRUE(desk.read());
  EXPECT_EQ(desk.layout.headerLines[0].centring.text + desk.layout.courtesyLines[0].attribute.text +
                desk.layout.courtesyLines[0].font.text + desk.layout.courtesyLines[1].attribute.text,
            "00050");
  desk.refuse("WriteText", 84, 5);
  desk.layout.headerLines[2].description.text = "NO";
  desk.layout.courtesyLines[2].logo.text = "4";
  EXPECT_EQ(desk.write().refused, QStringList{"Linea Intestazione 3: Descrizione"});
  EXPECT_TRUE(desk.listed.contains("Linea Intestazione 3: Descrizione : 5  Id = 84"));
  EXPECT_EQ(desk.writes(), (QStringList{"WriteText 84 NO", "WriteNumber 278 4"}));
  desk.write();
  EXPECT_EQ(desk.writes(), QStringList{"WriteText 84 NO"});
}

TEST(LayoutStorage, ALineThatCanBeReadIsOfferedWhateverItsQueryAnswers) {
  for (const int code : {Parameter::ReadOnly, Parameter::Missing}) {
    LayoutDesk desk;
    desk.refuse("QueryText", 148, code);
    ASSERT_TRUE(desk.read());
    EXPECT_TRUE(desk.layout.hasRecyclingLines()) << code;
    EXPECT_EQ(desk.layout.recyclingLines[0].text, "RAEE");
  }
}

TEST(LayoutStorage, BlanksThatFillASpecialLineAreNotShownAndStay) {
  LayoutDesk desk("VELMORA 4200");
  desk.setNumbering("7");
  desk.ecr.setParameter("text", 157, "   VIA PO 2  ");
  desk.ecr.setParameter("text", 167, "   PRECONTO  ");
  desk.ecr.setParameter("text", 168, " ");
  ASSERT_TRUE(desk.read() && desk.write().succeeded());
  EXPECT_EQ(desk.layout.additionalLines[0].description.text, "   VIA PO 2");
  EXPECT_EQ(desk.layout.preBillLines[0].description.text, "   PRECONTO");
  EXPECT_EQ(desk.held("text", 157) + desk.held("text", 167), "   VIA PO 2     PRECONTO  ");
}

TEST(LayoutStorage, TheSmallestRegisterIsToldOfANewHeaderOnce) {
  LayoutDesk desk("VELMORA 120");
  ASSERT_TRUE(desk.read());
  const auto isTold = [&desk](bool isSecondVariant, bool applied) {
    desk.session.facts.isSecondVariant = isSecondVariant;
    desk.layout.isHeaderChanged |= applied;
    desk.layout.headerLines[0].description.text += 'A';
    desk.write();
    platform::testing::waitFor([&] { return desk.ecr.commands().back().startsWith('$'); }, 50);
    return desk.ecr.commands().back() == "$1090\"19";
  };
  EXPECT_TRUE(isTold(true, true));
  EXPECT_FALSE(isTold(true, false));
  EXPECT_FALSE(isTold(false, true));

  // It need not answer, which is no reason to give up the line.
  desk.ecr.inject({.kind = simulator::Register::Fault::Kind::Silence, .command = "$1090"});
  EXPECT_TRUE(isTold(true, true));
  EXPECT_TRUE(desk.session.link().isUp());
}

TEST(LayoutStorage, FilesThatAreMissingOrGarbled) {
  LayoutDesk desk;
  desk.setNumbering("15");
  desk.workOnFiles();
  platform::deleteFile(desk.file("Descr.TOT"));
  QByteArray texts = platform::readFile(desk.file("Descr.DES"));
  for (const int id : {148, 157})
    texts.replace(80 * id + 76, 2, "  ");
  platform::writeFile(desk.file("Descr.DES"), texts);
  ASSERT_TRUE(desk.read());
  EXPECT_EQ(desk.layout.headerNumbering, "7");
  EXPECT_EQ(desk.session.facts.headerNumbering, "15");
  EXPECT_TRUE(desk.layout.isRecent);
  EXPECT_FALSE(desk.layout.hasRecyclingLines() || desk.layout.hasAdditionalLines());
  EXPECT_TRUE(desk.write().succeeded());
  EXPECT_FALSE(platform::fileExists(desk.file("Descr.TOT")));

  platform::deleteFile(desk.file("Descr.NUM"));
  const auto before = desk.files();
  desk.layout.headerLines[0].description.text = "BAR";
  desk.layout.headerLines[0].logo.text = "3";
  EXPECT_FALSE(desk.write().complete);
  EXPECT_EQ(desk.files(), before);
  EXPECT_FALSE(desk.read());
  EXPECT_EQ(desk.layout.headerLines[0].description.text, "");
  EXPECT_TRUE(
      desk.listed.contains("    (LEGGIINFOPERLINEESCONTRINO) " + desk.text(words::errorOccurred).trimmed() + " 53"));
}

}  // namespace
}  // namespace configurator::testing
