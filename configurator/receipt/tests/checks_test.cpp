#include "configurator/receipt/checks.h"

#include "platform/testing/testing.h"

namespace configurator::receipt {
namespace {

using common::Language;

TEST(LayoutChecks, ALineIsAsLongAsModelPaperAndFontAllow) {
  const struct {
    QStringList models;
    std::vector<int> usual, otherPaper;
  } cases[] = {
      {{"VELMORA 120", "VELMORA 180"}, {19, 24}, {24, 29}},
      {{"VELMORA 360", "QLP60F", "QLP60FX"}, {25, 30, 36}, {36, 44, 52}},
      {{"QLP120FX", "VTAP", "VELMORA 4200", "VELMORA 4200I", "VELMORA 4200ITB"}, {36, 44, 52}, {25, 30, 36}},
      {{"VELMORA DART"}, {24, 24, 29, 29}, {24, 24, 29, 29}},
      {{"VELMORA 150", "VELMORA 240", "VELMORA 310", "VELMORA 420", "VELMORA 1800"}, {24, 29}, {24, 29}},
      {{"VELMORA 1800I"}, {24, 29, 0}, {24, 29, 0}},
  };
  for (const auto& each : cases) {
    for (const QString& model : each.models) {
      SCOPED_TRACE(model.toStdString());
      const Session session(model, Language::Italian);
      Layout layout;
      PrintedLine& line = layout.headerLines[0];
      const auto isWrong = [&](qsizetype font, int length) {
        line.font.text = QString::number(font);
        line.description.text = QString(length, u'A');
        return findHeaderFaults(session, layout, 0);
      };
      for (const int paper : {0, 1}) {
        layout.paperKind = paper;
        const std::vector<int>& widths = paper == 0 ? each.usual : each.otherPaper;
        for (qsizetype font = 0; font < std::ssize(widths); ++font) {
          EXPECT_FALSE(isWrong(font, widths[font]));
          EXPECT_TRUE(isWrong(font, widths[font] + 1) && line.description.isWrong() && !line.font.isWrong());
        }
        EXPECT_TRUE(isWrong(std::ssize(widths), 0) && line.font.isWrong());
      }
    }
  }
}

TEST(LayoutChecks, NumbersAreWholeAndWithinTheirRange) {
  const Session session("VELMORA 240", Language::Italian);
  using Line = CourtesyLine;
  const struct {
    Value Line::*field;
    const char* typed;
    const char* stored;  // none: marked
  } cases[] = {
      {&Line::logo, "", "0"},
      {&Line::logo, " ", "0"},
      {&Line::logo, "007", "7"},
      {&Line::logo, "32767", "32767"},
      {&Line::logo, "32768", nullptr},
      {&Line::logo, "  ", nullptr},
      {&Line::logo, "1.5", nullptr},
      {&Line::logo, "-1", nullptr},
      {&Line::logo, "4294967296", nullptr},
      {&Line::centring, "2", "2"},
      {&Line::centring, "3", nullptr},
      {&Line::attribute, "2", nullptr},
      {&Line::messageType, "", "0"},
      {&Line::messageType, "2x", nullptr},
      {&Line::messageType, "3", nullptr},
  };
  for (const auto& [field, typed, stored] : cases) {
    Layout layout;
    Value& value = layout.courtesyLines[0].*field;
    value.text = typed;
    EXPECT_EQ(findCourtesyFaults(session, layout, 0), stored == nullptr) << typed;
    EXPECT_EQ(value.isWrong(), stored == nullptr) << typed;
    EXPECT_EQ(value.text, stored != nullptr ? stored : typed);
  }
}

TEST(LayoutChecks, AnEmptiedChoiceLeavesTheWordsToTheRegister) {
  const Session session("VELMORA 240", Language::Italian);
  Layout layout;
  for (const int entry : {promotionEntry, 4}) {
    Phrase& phrase = phraseOf(layout, entry);
    phrase.icon.text = phrase.number.text = "1";
    phrase.enabling.text = phrase.kind.text = "";
  }
  layout.holidays[0].icon.maximum = layout.holidays[0].number.maximum = 1;
  layout.holidays[4].firstDay.text = layout.holidays[4].lastDay.text = "0101";
  layout.lotteryMessages[1].enabling.text = "";
  EXPECT_FALSE(findPhraseFaults(session, layout, promotionEntry));
  EXPECT_FALSE(findPhraseFaults(session, layout, 4));
  EXPECT_FALSE(findLotteryFaults(session, layout, 1));
  for (const int entry : {promotionEntry, 4})
    EXPECT_EQ(phraseOf(layout, entry).enabling.text + phraseOf(layout, entry).kind.text, "01");
  EXPECT_EQ(layout.lotteryMessages[1].enabling.text, "1");
}

TEST(LayoutChecks, TheTaxNumberMayHaveAnyCharacterButAPenDrivesSeparator) {
  Session session("VELMORA 240", Language::Italian);
  Layout layout;
  layout.headerNumbering = "15";
  Value& seventh = layout.headerLines[6].description;
  seventh.maximum = 4;
  seventh.text = layout.headerLines[0].description.text = layout.recyclingLines[4].text =
      layout.additionalLines[7].description.text = "A;#B";
  EXPECT_TRUE(findHeaderFaults(session, layout, 0));
  for (const bool onPenDrive : {true, false}) {
    session.workplace = onPenDrive ? Workplace::PenDrive : Workplace::Configuration;
    EXPECT_EQ(findHeaderFaults(session, layout, 6), onPenDrive);
    EXPECT_EQ(findRecyclingFaults(session, layout, 0), onPenDrive);
    EXPECT_EQ(findAdditionalFaults(session, layout, 0), onPenDrive);
  }
  seventh.text += 'C';
  EXPECT_TRUE(findHeaderFaults(session, layout, 6));
  layout.headerNumbering = "7";
  EXPECT_TRUE(findAdditionalFaults(session, layout, 0));
}

TEST(LayoutChecks, MessagesGoByTheRegistersLimitsAndOrderOfDates) {
  Session session("VELMORA 240", Language::Italian);
  Layout valid;
  valid.holidays[0].icon.maximum = 20;
  valid.holidays[0].number.maximum = 10;
  valid.holidays[0].lines[0].attribute.maximum = 3;
  valid.promotion.lines[0].attribute.maximum = 1;
  for (const int entry : {promotionEntry, 4}) {
    phraseOf(valid, entry).icon.text = "20";
    phraseOf(valid, entry).number.text = "10";
    phraseOf(valid, entry).lines[3].attribute.text = "3";
  }
  valid.holidays[4].firstDay.text = valid.holidays[4].lastDay.text = "2902";
  EXPECT_FALSE(findPhraseFaults(session, valid, 4));
  EXPECT_TRUE(findPhraseFaults(session, valid, promotionEntry));
  valid.promotion.lines[3].attribute.text = "";
  EXPECT_FALSE(findPhraseFaults(session, valid, promotionEntry));

  const std::pair<Value HolidayPhrase::*, const char*> faults[] = {
      {&HolidayPhrase::enabling, "2"}, {&HolidayPhrase::icon, "21"},     {&HolidayPhrase::icon, ""},
      {&HolidayPhrase::icon, "1.5"},   {&HolidayPhrase::number, "11"},   {&HolidayPhrase::number, "0"},
      {&HolidayPhrase::firstDay, ""},  {&HolidayPhrase::lastDay, "1225"}};
  for (const auto& [field, typed] : faults) {
    Layout layout = valid;
    (layout.holidays[4].*field).text = typed;
    EXPECT_TRUE(findPhraseFaults(session, layout, 4) && (layout.holidays[4].*field).isWrong()) << typed;
  }
  session.dateOrder = 2;
  EXPECT_TRUE(findPhraseFaults(session, valid, 4));
}

}  // namespace
}  // namespace configurator::receipt
