#include <gtest/gtest.h>

#include <limits>

#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace platform {
namespace {

// Blanks do not count, wherever they stand. The number ends at the first character that cannot belong to it, such as a
// comma, a second point, or an "E" without digits behind it. A text that begins with no number gives 0.
TEST(Numbers, AreTakenFromTheStartOfAText) {
  const struct {
    const char* text;
    double number;
    qint64 integer;
  } cases[] = {
      {"0012", 12, 12},  {" 1 2ab", 12, 12},   {"1.50;x", 1.5, 1},
      {"12,5", 12, 12},  {"-.5", -.5, 0},      {"R1.5.0", 0, 0},
      {"1.5.0", 1.5, 1}, {"", 0, 0},           {"-", 0, 0},
      {"1E", 1, 1},      {"1.2e+3x", 1200, 1}, {"0 - 12H", 0, 0},
      {"+7", 7, 7},      {".", 0, 0},          {"8012345678901", 8012345678901, 8012345678901},
  };
  for (const auto& [text, number, integer] : cases) {
    EXPECT_EQ(leadingNumber(QString::fromLatin1(text)), number) << text;
    EXPECT_EQ(leadingInteger(QString::fromLatin1(text)), integer) << text;
  }
}

TEST(Numbers, ThatAreTooLongBecomeTheNearestThatFits) {
  EXPECT_EQ(leadingInteger(u"-99999999999999999999"), std::numeric_limits<qint64>::min());
}

TEST(Numbers, InHexAreTakenFromTheStartOfAText) {
  EXPECT_EQ(leadingHex(u"01fFg2"), 0x1ffu);
  EXPECT_EQ(leadingHex(u"xyz"), 0u);
}

// A strict conversion takes the whole text for a number, with a comma or a point as decimal sign and blanks around it.
TEST(Numbers, StrictConversionRefusesWhatIsNoNumber) {
  EXPECT_EQ(parseNumber(u" 12,50 "), 12.5);
  EXPECT_EQ(parseNumber(u"-2.5"), -2.5);
  for (const char* text : {"", " ", "12a", "1.2.3", "1.234,56", "1 2", ",", "-"})
    EXPECT_THROW(parseNumber(QString::fromLatin1(text)), RunTimeError) << text;
}

// A half goes to the even neighbour. A value is refused if it is no number, or outside of the range once it is rounded.
TEST(Numbers, NarrowToTheNearestWithinTheRange) {
  EXPECT_EQ(roundToInt16(2.5), 2);
  EXPECT_EQ(roundToInt16(3.5), 4);
  EXPECT_EQ(roundToInt16(-32768.5), -32768);
  EXPECT_EQ(roundToInt32(2147483647.4), 2147483647);
  EXPECT_THROW(roundToInt16(32767.5), RunTimeError);
  EXPECT_THROW(roundToInt32(-2147483649.0), RunTimeError);
  EXPECT_THROW(roundToInt32(std::numeric_limits<double>::quiet_NaN()), RunTimeError);
}

// A number has a blank in place of its plus sign, or is spelled as short as possible: without a 0 in front of the
// decimal point and without needless digits.
TEST(Numbers, AreSpelledTheSameOnEveryComputer) {
  EXPECT_EQ(withLeadingBlank(53), " 53");
  EXPECT_EQ(withLeadingBlank(-53), "-53");
  EXPECT_EQ(toShortText(12), "12");
  EXPECT_EQ(toShortText(0), "0");
  EXPECT_EQ(toShortText(-.5), "-.5");
  EXPECT_EQ(toShortText(.1 + .2), ".3");
  EXPECT_EQ(toShortText(3112261200), "3112261200");
  EXPECT_EQ(upperHex(255), "FF");
}

TEST(Blanks, AreTrimmedAtBothEndsAndTabsAreNone) {
  EXPECT_EQ(trimBlanks(u"  a b\t "), "a b\t");
}

// The list has the numbers of all errors that the programs report.
TEST(Errors, HaveADescriptionEach) {
  constexpr int unknown = 0;
  for (const char* language : {"GER", "ITA"}) {
    setErrorLanguage(language);
    for (const int number : {5, 6, 9, 13, 52, 53, 55, 61, 62, 68, 70, 75, 76})
      EXPECT_NE(runTimeErrorDescription(number), runTimeErrorDescription(unknown)) << number << " in " << language;
  }
}

TEST(Errors, AreDescribedInTheLanguageOfTheUser) {
  constexpr int fileNotFound = 53;
  setErrorLanguage("ITA");
  EXPECT_EQ(RunTimeError(ErrorNumber::FileNotFound).description(), "File non trovato");
  setErrorLanguage("ENG");
  EXPECT_EQ(runTimeErrorDescription(fileNotFound), "File not found");
  setErrorLanguage("ITA");
}

}  // namespace
}  // namespace platform
