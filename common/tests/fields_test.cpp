#include "common/fields.h"

#include <gtest/gtest.h>

#include <QStringList>

#include "platform/errors.h"

namespace common {
namespace {

using platform::RunTimeError;

TEST(Fields, OpenWithTheirLength) {
  EXPECT_EQ(encodeField(u""), " ");
  EXPECT_EQ(encodeField(u"7"), "!7");
  EXPECT_EQ(encodeField(-15), "#-15");
  EXPECT_EQ(encodeField(QString::fromUtf8("è€")), "\"\xE8\x80");
  EXPECT_EQ(encodeField(QString(223, u'x')), "\xFF" + QByteArray(223, 'x'));
  EXPECT_THROW(encodeField(QString(224, u'x')), RunTimeError);
  EXPECT_EQ(Command("3220").add("0").add("").bytes(), "$3220!0 ");
}

TEST(Fields, OfAnAnswerAreSplit) {
  const Fields answer = parseAnswer(
      "$3220!0 #1.5! \x22"
      "caff\xE8");
  EXPECT_EQ(answer[0], "3220");
  EXPECT_EQ(answer.integer(1), 0);
  EXPECT_EQ(answer[2], "");
  EXPECT_EQ(answer.number(3), 1.5);
  EXPECT_EQ(answer[4], "");
  EXPECT_EQ(answer[5], "ca");
  EXPECT_EQ(answer[100], "");
}

TEST(Fields, OfADamagedAnswerAreNeverReadBeyondItsEnd) {
  EXPECT_EQ(parseAnswer("$32")[0], "32");
  EXPECT_EQ(parseAnswer(" !1")[0], " ");
  EXPECT_EQ(parseAnswer(QByteArray(101, ' '))[100], "");
  EXPECT_THROW(parseAnswer(QByteArray(102, ' ')), RunTimeError);
  EXPECT_THROW(parseAnswer(""), RunTimeError);
  EXPECT_THROW(parseAnswer("!1\x1F"), RunTimeError);
}

TEST(Fields, OfARecordAreSplitAtSemicolons) {
  const struct {
    const char* record;
    FirstField first;
    QStringList fields;
    bool separated;
    bool secondBlank;
  } cases[] = {
      {"A;B;C", FirstField::Text, {"A", "B", "C"}, true, false},
      {"A;;C", FirstField::Text, {"A", "", "C"}, true, true},
      {"A;B;", FirstField::Text, {"A", "B", ""}, true, false},
      {"0012;x", FirstField::Number, {"12", "x"}, true, false},
      {"1.50;x", FirstField::Number, {"1.5", "x"}, true, false},
      {"abc", FirstField::Text, {"0"}, false, false},
      {"", FirstField::Number, {"0"}, false, false},
  };
  for (const auto& [record, first, fields, separated, secondBlank] : cases) {
    const RecordSplit split = splitRecord(record, first);
    ASSERT_EQ(split.last, fields.size() - 1) << record;
    for (int field = 0; field < fields.size(); ++field)
      EXPECT_EQ(split.fields[field], fields[field]) << record;
    EXPECT_EQ(split.separated, separated) << record;
    EXPECT_EQ(split.secondBlank(), secondBlank) << record;
  }
  EXPECT_THROW(splitRecord(QString(101, u';'), FirstField::Text), RunTimeError);
}

}  // namespace
}  // namespace common
