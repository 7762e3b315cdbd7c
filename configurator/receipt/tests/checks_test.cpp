#include "configurator/receipt/checks.h"

#include "platform/testing/testing.h"

namespace configurator::receipt {
namespace {

using common::Language;

constexpr int someHoliday = 4;
constexpr int allLines = 0;  // the entry of an editor that shows all its lines at once

// As it is read from a register that tells the greatest number of each kind. The first holiday's hold for all messages.
Layout layoutWithLimits() {
  Layout layout;
  layout.holidays[0].icon.maximum = 20;
  layout.holidays[0].number.maximum = 10;
  layout.holidays[0].lines[0].attribute.maximum = 3;
  layout.promotion.lines[0].attribute.maximum = 1;
  return layout;
}
constexpr auto highestHolidayAttribute = "3";
constexpr auto highestPromotionAttribute = "1";

void setHighestIconAndPhrase(Phrase& phrase) {
  phrase.icon.text = "20";
  phrase.number.text = "10";
  phrase.lines[3].attribute.text = "";  // counts as 0
}

// A register prints on one of two kinds of paper. How many characters a line may have depends on the model, on the
// paper and on the line's font. A font that the model lacks is a fault, too.
TEST(LayoutChecks, ALineIsAsLongAsModelPaperAndFontAllow) {
  const struct {
    QStringList models;
    std::vector<int> usualPaper, otherPaper;  // how many characters a line may have, in each font from 0 on
  } cases[] = {
      {{"VELMORA 120", "VELMORA 180"}, {19, 24}, {24, 29}},
      {{"VELMORA 360", "QLP60F", "QLP60FX"}, {25, 30, 36}, {36, 44, 52}},
      {{"QLP120FX", "VTAP", "VELMORA 4200", "VELMORA 4200I", "VELMORA 4200ITB"}, {36, 44, 52}, {25, 30, 36}},
      {{"VELMORA DART"}, {24, 24, 29, 29}, {24, 24, 29, 29}},
      {{"VELMORA 150", "VELMORA 240", "VELMORA 310", "VELMORA 420", "VELMORA 1800"}, {24, 29}, {24, 29}},
      {{"VELMORA 1800I"}, {24, 29}, {24, 29}},  // it cannot print texts in its third font
  };
  for (const auto& each : cases) {
    for (const QString& model : each.models) {
      SCOPED_TRACE(model.toStdString());
      const Session session(model, Language::Italian);
      Layout layout;
      PrintedLine& line = layout.headerLines[0];
      const auto hasFault = [&](qsizetype font, int length) {
        line.font.text = QString::number(font);
        line.description.text = QString(length, u'A');
        return findHeaderFaults(session, layout, 0);
      };
      for (const int paper : {0, 1}) {
        layout.paperKind = paper;
        SCOPED_TRACE(paper == 0 ? "usual paper" : "other paper");
        const std::vector<int>& widths = paper == 0 ? each.usualPaper : each.otherPaper;
        for (qsizetype font = 0; font < std::ssize(widths); ++font) {
          SCOPED_TRACE("font " + std::to_string(font));
          EXPECT_FALSE(hasFault(font, widths[font])) << "the line just fits";
          EXPECT_TRUE(hasFault(font, widths[font] + 1)) << "the line has one character too many";
          EXPECT_TRUE(line.description.hasFault());
          EXPECT_FALSE(line.font.hasFault());
        }
        EXPECT_TRUE(hasFault(std::ssize(widths), 1)) << "there is no font after the last";
        EXPECT_TRUE(line.font.hasFault());
        EXPECT_FALSE(line.description.hasFault());
      }
    }
  }
}

// Each number that is typed gets its plain form, or is marked and stays as it is. An empty box counts as 0, and so does
// one with a single blank.
TEST(LayoutChecks, NumbersAreWholeAndWithinTheirRange) {
  const Session session("VELMORA 240", Language::Italian);
  using Line = CourtesyLine;
  const struct {
    Value Line::*field;
    const char* typed;
    const char* plain;  // none: it is wrong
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
      {&Line::alignment, "2", "2"},
      {&Line::alignment, "3", nullptr},
      {&Line::attribute, "2", nullptr},
      {&Line::messageType, "", "0"},
      {&Line::messageType, "2x", nullptr},
      {&Line::messageType, "3", nullptr},
  };
  for (const auto& [field, typed, plain] : cases) {
    Layout layout;
    Value& value = layout.courtesyLines[0].*field;
    value.text = typed;
    EXPECT_EQ(findCourtesyFaults(session, layout, 0), plain == nullptr) << typed;
    EXPECT_EQ(value.hasFault(), plain == nullptr) << typed;
    EXPECT_EQ(value.text, plain != nullptr ? plain : typed);
  }
}

// The promotional message and those for holidays are printed or not, with words of the shop or of the register. If the
// boxes for these two choices are empty, a message is not printed, and its words are those that the register chooses.
TEST(LayoutChecks, AMessageWithoutChoicesIsNotPrintedAndHasTheRegistersWords) {
  const Session session("VELMORA 240", Language::Italian);
  for (const int message : {promotionIndex, someHoliday}) {
    SCOPED_TRACE(message == promotionIndex ? "promotional message" : "message for a holiday");
    Layout layout = layoutWithLimits();
    Phrase& phrase = phraseAt(layout, message);
    // Days, icon and predefined phrase have no such default: without them, the message would be wrong.
    layout.holidays[someHoliday].firstDay.text = layout.holidays[someHoliday].lastDay.text = "0101";
    phrase.icon.text = phrase.number.text = "1";

    phrase.activation.text = phrase.kind.text = "";
    EXPECT_FALSE(findPhraseFaults(session, layout, message));
    EXPECT_EQ(phrase.activation.text, "0");
    EXPECT_EQ(phrase.kind.text, QString::number(Phrase::ChosenByRegister));
  }
}

// A lottery message is enabled by a number: 0 for no message, 1 for the register's own, 2 for the lines of the layout.
TEST(LayoutChecks, ALotteryMessageWithAnEmptiedNumberIsTheRegistersOwn) {
  constexpr int someMessage = 1;
  const Session session("VELMORA 240", Language::Italian);
  Layout layout;
  Value& number = layout.lotteryMessages[someMessage].activation;
  number.text = "";
  EXPECT_FALSE(findLotteryFaults(session, layout, someMessage)) << "an emptied number is no fault";
  EXPECT_EQ(number.text, QString::number(registerMessage));
}

// A pen drive's files separate their fields by ';'. Other lines may have neither ';' nor '#' anywhere.
TEST(LayoutChecks, TaxNumberAndRecyclingLinesMayHaveAnyCharacterButAPenDrivesSeparator) {
  Session session("VELMORA 240", Language::Italian);
  Layout layout;
  layout.headerLines[0].description.text = "A;#B";
  EXPECT_TRUE(findHeaderFaults(session, layout, 0)) << "a usual line";

  layout.headerLines[Layout::taxNumberLineIndex].description.text = layout.recyclingLines.back().text = "A;#B";
  for (const bool onPenDrive : {true, false}) {
    session.workplace = onPenDrive ? Workplace::PenDrive : Workplace::Configuration;
    EXPECT_EQ(findHeaderFaults(session, layout, Layout::taxNumberLineIndex), onPenDrive);
    EXPECT_EQ(findRecyclingFaults(session, layout, allLines), onPenDrive);
  }
}

// In a header of 15 lines, the last additional line has the tax number, which may have any character, but on a pen
// drive no ';', because its files separate their fields by that. In a header of 7 lines, the last additional line is a
// usual one, which may have neither ';' nor '#' anywhere.
TEST(LayoutChecks, TheLastAdditionalLineMayHaveAnyCharacterInALongHeaderOnly) {
  Session session("VELMORA 240", Language::Italian);
  Layout layout;
  layout.additionalLines.back().description.text = "A;#B";
  layout.receiptHeaderLineCount = "15";
  EXPECT_FALSE(findAdditionalLineFaults(session, layout, allLines)) << "a tax number in a configuration";
  session.workplace = Workplace::PenDrive;
  EXPECT_TRUE(findAdditionalLineFaults(session, layout, allLines)) << "a tax number on a pen drive";

  session.workplace = Workplace::Configuration;
  layout.receiptHeaderLineCount = "7";
  EXPECT_TRUE(findAdditionalLineFaults(session, layout, allLines)) << "a usual line";
}

TEST(LayoutChecks, TheTaxNumberIsAsLongAsTheRegisterAllows) {
  const Session session("VELMORA 240", Language::Italian);
  Layout layout;
  Value& taxNumber = layout.headerLines[Layout::taxNumberLineIndex].description;
  taxNumber.maximum = 4;
  taxNumber.text = "1234";
  EXPECT_FALSE(findHeaderFaults(session, layout, Layout::taxNumberLineIndex));
  taxNumber.text = "12345";
  EXPECT_TRUE(findHeaderFaults(session, layout, Layout::taxNumberLineIndex));
}

// This register has icons up to 20 and phrases up to 10, and begins dates with the day.
TEST(LayoutChecks, AHolidaysMessageGoesByTheRegistersLimits) {
  const Session session("VELMORA 240", Language::Italian);
  Layout valid = layoutWithLimits();
  setHighestIconAndPhrase(valid.holidays[someHoliday]);
  valid.holidays[someHoliday].lines[3].attribute.text = highestHolidayAttribute;
  valid.holidays[someHoliday].firstDay.text = valid.holidays[someHoliday].lastDay.text = "2902";
  EXPECT_FALSE(findPhraseFaults(session, valid, someHoliday)) << "the highest values are still right";

  const struct {
    const char* fault;
    Value HolidayPhrase::*field;
    const char* typed;
  } cases[] = {
      {"whether it is printed is 0 or 1", &HolidayPhrase::activation, "2"},
      {"icon above the highest", &HolidayPhrase::icon, "21"},
      {"no icon", &HolidayPhrase::icon, ""},
      {"icon is no whole number", &HolidayPhrase::icon, "1.5"},
      {"phrase above the highest", &HolidayPhrase::number, "11"},
      {"phrases begin with 1", &HolidayPhrase::number, "0"},
      {"no first day", &HolidayPhrase::firstDay, ""},
      {"last day begins with the month", &HolidayPhrase::lastDay, "1225"},
  };
  for (const auto& [fault, field, typed] : cases) {
    SCOPED_TRACE(fault);
    Layout layout = valid;
    Value& value = layout.holidays[someHoliday].*field;
    value.text = typed;
    EXPECT_TRUE(findPhraseFaults(session, layout, someHoliday));
    EXPECT_TRUE(value.hasFault());
  }
}

// A register without icons tells no limits, and its messages have the icon 0.
TEST(LayoutChecks, AHolidaysMessageMayHaveAnyNumbersIfTheLimitsAreUnknown) {
  const Session session("VELMORA 240", Language::Italian);
  Layout layout;
  HolidayPhrase& phrase = layout.holidays[someHoliday];
  phrase.firstDay.text = phrase.lastDay.text = "2902";
  phrase.number.text = "10";
  phrase.lines[3].attribute.text = "3";
  EXPECT_FALSE(findPhraseFaults(session, layout, someHoliday));
  phrase.icon.text = "1.5";
  EXPECT_TRUE(findPhraseFaults(session, layout, someHoliday)) << "an icon still is a whole number";
}

// On this register, a line of a message has an attribute up to 3 for a holiday, but up to 1 for the promotion. The
// message needs a valid icon and phrase too, so that nothing but the attribute can be wrong.
TEST(LayoutChecks, ThePromotionHasAnAttributeLimitOfItsOwn) {
  const Session session("VELMORA 240", Language::Italian);
  Layout layout = layoutWithLimits();
  setHighestIconAndPhrase(layout.promotion);
  Value& attribute = layout.promotion.lines[3].attribute;
  EXPECT_FALSE(findPhraseFaults(session, layout, promotionIndex)) << "without an attribute";
  attribute.text = highestPromotionAttribute;
  EXPECT_FALSE(findPhraseFaults(session, layout, promotionIndex));
  attribute.text = highestHolidayAttribute;
  EXPECT_TRUE(findPhraseFaults(session, layout, promotionIndex));
}

// findPhraseFaults() checks all values of a holiday's message. Its icon and its phrase are valid here, so
// only the dates can be wrong. There is a 29th of February, but no 29th month.
TEST(LayoutChecks, DatesGoByTheOrderOfTheRegister) {
  Session session("VELMORA 240", Language::Italian);
  Layout layout = layoutWithLimits();
  setHighestIconAndPhrase(layout.holidays[someHoliday]);
  layout.holidays[someHoliday].firstDay.text = layout.holidays[someHoliday].lastDay.text = "2902";
  EXPECT_FALSE(findPhraseFaults(session, layout, someHoliday)) << "the day comes before the month";
  constexpr int monthBeforeDay = 2;
  session.dateOrder = monthBeforeDay;
  EXPECT_TRUE(findPhraseFaults(session, layout, someHoliday)) << "the month comes before the day";
}

}  // namespace
}  // namespace configurator::receipt
