#include "configurator/core/barcode.h"

#include "configurator/core/session.h"
#include "platform/files.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;

QString digits(int count) {
  return QString(count, u'1');
}

// The letter in front of a code tells its kind: d is EAN, c UPC, b Code 39, w a pharmacy's code, a Data Matrix. The
// length tells the rest, but for two flags of the register: whether nine characters of Code 39 are a pharmacy's code,
// and whether an EAN 13 that begins with 2 comes from scales, which print the weight behind its first seven digits.
TEST(BarCodes, ReaderTellsTheKindByALetter) {
  constexpr bool flagsAreSet = true;
  const struct {
    QString scanned;
    bool flags;
    CodeType type;
    qsizetype length;  // of what counts as the code
  } cases[] = {
      {"d" + digits(13), flagsAreSet, CodeType::Ean13, 13},      {"d2" + digits(12), !flagsAreSet, CodeType::Ean13, 13},
      {"d2" + digits(12), flagsAreSet, CodeType::Scales, 7},     {"d" + digits(8), flagsAreSet, CodeType::Ean8, 8},
      {"c" + digits(12), flagsAreSet, CodeType::UpcA, 12},       {"c" + digits(7), flagsAreSet, CodeType::UpcE, 7},
      {"b" + digits(9), flagsAreSet, CodeType::Pharmacy, 9},     {"b" + digits(9), !flagsAreSet, CodeType::Code39, 9},
      {"b" + digits(32), flagsAreSet, CodeType::Code39, 32},     {"w" + digits(4), flagsAreSet, CodeType::Pharmacy, 4},
      {"a" + digits(70), flagsAreSet, CodeType::DataMatrix, 70},
  };
  const platform::testing::SuiteFolder suite;
  Session session("VELMORA 240", Language::Italian);
  for (const auto& [scanned, flags, type, length] : cases) {
    const BarCode read = decodeBarCodeFromKeyboard(session.log, scanned, [set = flags](int) { return set; });
    EXPECT_EQ(read.type, type) << scanned.toStdString();
    EXPECT_EQ(read.code, scanned.mid(1, length)) << scanned.toStdString();
  }
  EXPECT_FALSE(platform::fileExists(suite.program() + "/Trace.txt")) << "a code was traced as not understood";
}

// The letter in front tells the kind of the code: d is EAN, b is Code 39.
TEST(BarCodes, ThatNoPluCanHaveAreTraced) {
  const std::pair<QString, const char*> codes[] = {
      {"b1", "a Code 39 has two characters at least"},
      {"b" + digits(33), "a Code 39 has 32 characters at most"},
      {"d" + digits(12), "an EAN has 13 digits or 8"},
      {"x" + digits(13), "no kind has this letter"},
      {"a", "the code is missing"},
      {"", "letter and code are missing"},
  };
  const platform::testing::SuiteFolder suite;
  Session session("VELMORA 240", Language::Italian);
  const FlagReader everyFlagIsSet = [](int) { return true; };  // so that codes of pharmacies and scales count too
  for (const auto& [scanned, reason] : codes) {
    const BarCode read = decodeBarCodeFromKeyboard(session.log, scanned, everyFlagIsSet);
    EXPECT_EQ(read.type, CodeType::None) << reason;
    EXPECT_EQ(read.code, scanned.mid(1)) << reason;
    EXPECT_TRUE(suite.read("Programma/Trace.txt").endsWith(" ---" + scanned.toLatin1() + "--- : ?\r\n")) << reason;
  }
}

// An EAN 13 has 13 digits, a pharmacy's code has 9. A Code 39 has 3 to 32 capital letters, digits and signs, a Data
// Matrix 3 to 64 characters of any kind, and scales have codes of any form. Only a program that speaks Italian takes
// the codes of pharmacies and scales.
TEST(BarCodes, TypedCodesFitTheirKind) {
  const struct {
    QString code;
    CodeType type;
    CodeFault italian, english;
  } cases[] = {
      {digits(13), CodeType::Ean13, CodeFault::None, CodeFault::None},
      {digits(11) + "A", CodeType::Ean13, CodeFault::Length, CodeFault::Length},
      {digits(12) + "A", CodeType::Ean13, CodeFault::Character, CodeFault::Character},
      {digits(9), CodeType::Pharmacy, CodeFault::None, CodeFault::UnsupportedType},
      {digits(8), CodeType::Pharmacy, CodeFault::Length, CodeFault::UnsupportedType},
      {"anything", CodeType::Scales, CodeFault::None, CodeFault::UnsupportedType},
      {"AB-12 $/+%.", CodeType::Code39, CodeFault::None, CodeFault::None},
      {"ab-12", CodeType::Code39, CodeFault::Character, CodeFault::Character},
      {"AB", CodeType::Code39, CodeFault::Length, CodeFault::Length},
      {QString(64, u'\u00E8'), CodeType::DataMatrix, CodeFault::None, CodeFault::None},
      {digits(65), CodeType::DataMatrix, CodeFault::Length, CodeFault::Length},
  };
  for (const auto& [code, type, italian, english] : cases) {
    EXPECT_EQ(checkBarCode(code, type, Language::Italian), italian) << code.toStdString();
    EXPECT_EQ(checkBarCode(code, type, Language::English), english) << code.toStdString();
  }
}

}  // namespace
