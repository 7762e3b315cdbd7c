#include "common/fields.h"

#include <gtest/gtest.h>

#include <QStringList>

#include "platform/errors.h"

namespace common {
namespace {

using platform::RunTimeError;

constexpr int longestField = 223;
constexpr int mostFields = Fields::Count;

// The first character of a field has the code 32 + length: a blank for 0, "!" for 1, "#" for 3, "$" for 4.
TEST(Fields, OpenWithTheirLength) {
  EXPECT_EQ(encodeField(u""), " ");
  EXPECT_EQ(encodeField(u"7"), "!7");
  EXPECT_EQ(encodeField(-15), "#-15");
  EXPECT_EQ(encodeField(QString::fromUtf8("è€")), "\"\xE8\x80");
  EXPECT_EQ(encodeField(QString(longestField, u'x')), "\xFF" + QByteArray(longestField, 'x'));
  EXPECT_THROW(encodeField(QString(longestField + 1, u'x')), RunTimeError);
  EXPECT_EQ(Command("3220").add("0").add("").bytes(), "$3220!0 ");
}

// A character with the code 32 + length stands before each field.
TEST(Fields, OfAnAnswerAreSplit) {
  const Fields answer = parseAnswer(
      "$3220!0 #1.5! \x22"
      "caff\xE8");
  EXPECT_EQ(answer[0], "3220");
  EXPECT_EQ(answer.integer(1), 0);
  EXPECT_EQ(answer[2], "");
  EXPECT_EQ(answer.number(3), 1.5);
  EXPECT_EQ(answer[4], "");    // a lone blank stands for nothing
  EXPECT_EQ(answer[5], "ca");  // \x22 tells two characters; the next would begin with "f"
  EXPECT_EQ(answer[mostFields - 1], "");
}

// A character with the code 32 + length stands before each field.
TEST(Fields, OfADamagedAnswerAreNeverReadBeyondItsEnd) {
  EXPECT_EQ(parseAnswer("$32")[0], "32");  // two characters in place of four
  const QByteArray emptyField = " ";
  EXPECT_EQ(parseAnswer(emptyField.repeated(mostFields))[mostFields - 1], "");
  EXPECT_THROW(parseAnswer(emptyField.repeated(mostFields + 1)), RunTimeError);
  EXPECT_THROW(parseAnswer(""), RunTimeError);
  EXPECT_THROW(parseAnswer("!1\x1F"), RunTimeError);  // a length of -1
}

// A field without a text is only a blank, which is its length. The first field repeats the number of the command.
TEST(Fields, WithoutATextAreEmptyButTheFirstIsReadAsABlank) {
  const QByteArray emptyField = " ";
  const Fields answer = parseAnswer(emptyField.repeated(2));
  EXPECT_EQ(answer[0], " ");
  EXPECT_EQ(answer[1], "");
}

TEST(Fields, OfARecordAreSplitAtSemicolons) {
  const struct {
    const char* record;
    FirstField first;
    QStringList fields;
    bool separated;
    bool isSecondFieldBlank;
  } cases[] = {
      {"A;B;C", FirstField::Text, {"A", "B", "C"}, true, false},
      {"A;;C", FirstField::Text, {"A", "", "C"}, true, true},
      {"A;B;", FirstField::Text, {"A", "B", ""}, true, false},
      {"0012;x", FirstField::Number, {"12", "x"}, true, false},
      {"1.50;x", FirstField::Number, {"1.5", "x"}, true, false},
      {"abc", FirstField::Text, {"0"}, false, false},  // without a semicolon only a number counts
      {"", FirstField::Number, {"0"}, false, false},
  };
  for (const auto& [record, first, fields, separated, isSecondFieldBlank] : cases) {
    const RecordSplit split = splitRecord(record, first);
    ASSERT_EQ(split.last, fields.size() - 1) << record;
    for (int field = 0; field < fields.size(); ++field)
      EXPECT_EQ(split.fields[field], fields[field]) << record;
    EXPECT_EQ(split.separated, separated) << record;
    EXPECT_EQ(split.isSecondFieldBlank(), isSecondFieldBlank) << record;
  }
  EXPECT_THROW(splitRecord(QString(mostFields, u';'), FirstField::Text), RunTimeError);  // one field too many
}

}  // namespace
}  // namespace common
