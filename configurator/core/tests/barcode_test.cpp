#include "configurator/core/barcode.h"

#include "configurator/core/session.h"
#include "platform/testing/testing.h"

namespace {

using namespace configurator;
using common::Language;

QString digits(int count) {
  return QString(count, u'1');
}

TEST(BarCodes, ReaderTellsTheKindByALetter) {
  const struct {
    QString scanned;
    bool flags;
    CodeType type;
    qsizetype length;
  } cases[] = {
      {"d" + digits(13), true, CodeType::Ean13, 13},
      {"d2" + digits(12), false, CodeType::Ean13, 13},
      {"d2" + digits(12), true, CodeType::Scales, 7},
      {"d" + digits(8), true, CodeType::Ean8, 8},
      {"c" + digits(12), true, CodeType::UpcA, 12},
      {"c" + digits(7), true, CodeType::UpcE, 7},
      {"b" + digits(9), true, CodeType::Pharmacy, 9},
      {"b" + digits(9), false, CodeType::Code39, 9},
      {"b" + digits(32), true, CodeType::Code39, 32},
      {"w" + digits(4), true, CodeType::Pharmacy, 4},
      {"a" + digits(70), true, CodeType::DataMatrix, 70},
      // None of these can be a PLU's.
      {"b1", true, CodeType::None, 1},
      {"b" + digits(33), true, CodeType::None, 33},
      {"d" + digits(12), true, CodeType::None, 12},
      {"x" + digits(13), true, CodeType::None, 13},
      {"a", true, CodeType::None, 0},
      {"", true, CodeType::None, 0},
  };
  const platform::testing::SuiteFolder suite;
  Session session("VELMORA 240", Language::Italian);
  for (const auto& [scanned, flags, type, length] : cases) {
    const BarCode read = readTypedBarCode(session.log, scanned, [set = flags](int) { return set; });
    EXPECT_EQ(read.type, type) << scanned.toStdString();
    EXPECT_EQ(read.code, scanned.mid(1, length)) << scanned.toStdString();
  }
  EXPECT_EQ(suite.read("Programma/Trace.txt").count("--- : ?"), 6);
}

TEST(BarCodes, TypedCodesFitTheirKind) {
  const struct {
    QString code;
    CodeType type;
    CodeFault italian, english;
  } cases[] = {
      {digits(13), CodeType::Ean13, CodeFault::None, CodeFault::None},
      {digits(11) + "A", CodeType::Ean13, CodeFault::Length, CodeFault::Length},
      {digits(12) + "A", CodeType::Ean13, CodeFault::Character, CodeFault::Character},
      {digits(9), CodeType::Pharmacy, CodeFault::None, CodeFault::Language},
      {digits(8), CodeType::Pharmacy, CodeFault::Length, CodeFault::Language},
      {"anything", CodeType::Scales, CodeFault::None, CodeFault::Language},
      {"AB-12 $/+%.", CodeType::Code39, CodeFault::None, CodeFault::None},
      {"ab-12", CodeType::Code39, CodeFault::Character, CodeFault::Character},
      {"AB", CodeType::Code39, CodeFault::Length, CodeFault::Length},
      {QString(64, u'\u00E8'), CodeType::DataMatrix, CodeFault::None, CodeFault::None},
      {digits(65), CodeType::DataMatrix, CodeFault::Length, CodeFault::Length},
  };
  for (const auto& [code, type, italian, english] : cases) {
    EXPECT_EQ(faultOf(code, type, Language::Italian), italian) << code.toStdString();
    EXPECT_EQ(faultOf(code, type, Language::English), english) << code.toStdString();
  }
}

}  // namespace
