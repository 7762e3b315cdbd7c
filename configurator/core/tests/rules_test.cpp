#include "configurator/core/rules.h"

#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;

constexpr bool wrong = true;

// A date has two digits for the day and two for the month, without a year. So 29 February exists.
TEST(Rules, DatesAreFourDigitsOfADayThatExistsInTheRegistersOrder) {
  constexpr int dayFirst = 0, monthFirst = 1, yearFirst = 2;  // with yearFirst, the month comes before the day
  const struct {
    const char* date;
    int order;
    bool result;
  } cases[] = {
      {"2902", dayFirst, !wrong}, {"3002", dayFirst, wrong},    {"3104", dayFirst, wrong},  {"3112", dayFirst, !wrong},
      {"0013", dayFirst, wrong},  {"0113", dayFirst, wrong},    {"01.2", dayFirst, wrong},  {"123", dayFirst, wrong},
      {"", dayFirst, wrong},      {"0229", monthFirst, !wrong}, {"2902", yearFirst, wrong},
  };
  Session session("VELMORA 240", Language::Italian);
  for (const auto& [date, order, result] : cases) {
    session.dateOrder = order;
    EXPECT_EQ(isInvalidDate(session, date), result) << date << " in order " << order;
  }
}

// If the program speaks Italian, the VELMORA 240 prints only letters without accents, digits and a few signs. The
// VELMORA 420 prints every character of Latin-1, and so does any model in another language.
TEST(Rules, CharactersThatTheRegisterCannotPrintAreForbidden) {
  const struct {
    const char* model;
    Language language;
    const char16_t* text;
    bool result;
  } cases[] = {
      {"VELMORA 240", Language::Italian, u"CAFFE' 2 (x_y).,=*&-/%@", !wrong},
      {"VELMORA 240", Language::Italian, u"CAFF\u00C8", wrong},
      {"VELMORA 240", Language::Italian, u"50 #", wrong},
      {"VELMORA 240", Language::Italian, u"", !wrong},
      {"VELMORA 420", Language::Italian, u"CAFF\u00C8 #", !wrong},
      {"VELMORA 240", Language::English, u"CAFF\u00C8 #", !wrong},
      {"VELMORA 240", Language::English, u"5 \u20AC", wrong},
      {"VELMORA 240", Language::English, u"A\tB", wrong},
  };
  for (const auto& [model, language, text, result] : cases)
    EXPECT_EQ(hasForbiddenCharacter(Session(model, language), QString::fromUtf16(text)), result)
        << model << ": " << QString::fromUtf16(text).toStdString();
}

// A place takes the characters of Windows-1252, a byte for each, and the euro sign is one of them. A line break counts
// as a foreign letter, because it would cut a record of a file in two.
TEST(Rules, PlaceOfFiveBytesLosesTheEndOfATextOrItsForeignLetters) {
  const struct {
    const char16_t* text;
    Loss loss;
  } cases[] = {
      {u"", Loss::None},
      {u"12345", Loss::None},
      {u"123456", Loss::Truncation},
      {u" 1234 ", Loss::None},  // the blank at its end fills a place anyway
      {u" 12345", Loss::Truncation},
      {u"5 \u20AC", Loss::None},
      {u"\u0141\u00F3d\u017A", Loss::Characters},
      {u"A\nB", Loss::Characters},
  };
  for (const auto& [text, loss] : cases)
    EXPECT_EQ(lossWhenStored(QString::fromUtf16(text), 5), loss) << QString::fromUtf16(text).toStdString();
}

// An empty text is not wrong, because nothing was typed. A whole number has no decimal sign.
TEST(Rules, ANumberHasDigitsAndAtMostOneDecimalSign) {
  const struct {
    const char* value;
    bool decimal, whole;  // the results for either kind of number
  } cases[] = {
      {"12.50", !wrong, wrong}, {"12,50", !wrong, wrong}, {"007", !wrong, !wrong},   {"", !wrong, !wrong},
      {",5", !wrong, wrong},    {"1.2.3", wrong, wrong},  {"1.234,5", wrong, wrong}, {",", wrong, wrong},
      {"-5", wrong, wrong},     {" 5", wrong, wrong},     {"4a", wrong, wrong},
  };
  for (const auto& [value, decimal, whole] : cases) {
    EXPECT_EQ(isInvalidNumber(value), decimal) << value;
    EXPECT_EQ(isInvalidNumber(value, NumberKind::Integer), whole) << value;
  }
}

// A number can be too long as it was typed, or once both decimals are added: "12345" is "12345,00" then. Zeros in front
// count only in a whole number as it was typed. A text that is no number is wrong in each way, an empty text in none.
TEST(Rules, AmountsHaveSixDigitsAtMostAndTwoOfThemDecimals) {
  constexpr int digits = 6, decimals = 2;
  const struct {
    const char* value;
    bool tooLong;        // as typed
    bool tooLongInFull;  // with both decimals
    bool tooManyDecimals;
  } cases[] = {
      {"1234.56", !wrong, !wrong, !wrong}, {"12345,67", wrong, wrong, !wrong}, {"12345", !wrong, wrong, !wrong},
      {"0012,50", !wrong, !wrong, !wrong}, {"0000000", wrong, !wrong, !wrong}, {",99", !wrong, !wrong, !wrong},
      {"10,125", !wrong, !wrong, wrong},   {"10.125", !wrong, !wrong, wrong},  {"1.2.3", wrong, wrong, wrong},
      {"abc,1", wrong, wrong, wrong},      {"", !wrong, !wrong, !wrong},
  };
  for (const auto& [value, tooLong, tooLongInFull, tooManyDecimals] : cases) {
    EXPECT_EQ(hasTooManyDigits(value, digits), tooLong) << value;
    EXPECT_EQ(isTooLongWithDecimals(value, digits, decimals), tooLongInFull) << value;
    EXPECT_EQ(hasTooManyDecimals(value), tooManyDecimals) << value;
  }
}

TEST(Rules, TheDecimalSignCountsForNoDigit) {
  constexpr int mostDigits = 9;
  EXPECT_FALSE(hasTooManyDigits("12345678.5", mostDigits));
}

}  // namespace
