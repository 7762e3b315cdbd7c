#include "common/fields.h"

#include "platform/errors.h"
#include "platform/testing/testing.h"

namespace common {
namespace {

using platform::RunTimeError;

constexpr int longestField = 223;
constexpr int mostFields = Fields::Count;

// A field is a character for its length and a text in Windows-1252. The character has the code 32 + length: a blank for
// 0, "!" for 1, a quotation mark for 2, "#" for 3. The highest code, 255, stands for 223 characters.
TEST(Fields, OpenWithTheirLength) {
  EXPECT_EQ(encodeField(u""), " ");
  EXPECT_EQ(encodeField(u"7"), "!7");
  EXPECT_EQ(encodeField(-15), "#-15");
  EXPECT_EQ(encodeField(QString::fromUtf8("è€")), "\"\xE8\x80");
  EXPECT_EQ(encodeField(QString(longestField, u'x')), "\xFF" + QByteArray(longestField, 'x'));
  EXPECT_THROW(encodeField(QString(longestField + 1, u'x')), RunTimeError);
  EXPECT_EQ(Command("3220").add("0").add("").bytes(), "$3220!0 ");
}

// A character with the code 32 + length stands before each field: a blank for 0, "!" for 1, "#" for 3, "$" for 4.
TEST(Fields, OfAnAnswerAreSplit) {
  const Fields answer = parseAnswer("$3220!0 #1.5! ");
  EXPECT_EQ(answer[0], "3220");
  EXPECT_EQ(answer.integer(1), 0);
  EXPECT_EQ(answer[2], "") << "its length is 0";
  EXPECT_EQ(answer.leadingNumber(3), 1.5);
  EXPECT_EQ(answer[4], "") << "a single blank counts as an empty text";
  EXPECT_EQ(answer[mostFields - 1], "") << "the answer has no such field";
}

// A character with the code 32 + length stands before each field: "$" for 4, a quotation mark for 2.
TEST(Fields, OfAnAnswerEndAfterTheirLength) {
  EXPECT_EQ(parseAnswer("$3220\"caff\xE8")[1], "ca");
}

// A character with the code 32 + length stands before each field. A last field that breaks off is read as far as it
// goes. An answer is refused if it is empty, has too many fields or a field with a length below 0.
TEST(Fields, OfADamagedAnswerAreNeverReadBeyondItsEnd) {
  EXPECT_EQ(parseAnswer("$32")[0], "32");  // two characters in place of four
  const QByteArray emptyField = " ";
  EXPECT_EQ(parseAnswer(emptyField.repeated(mostFields))[mostFields - 1], "");
  EXPECT_THROW(parseAnswer(emptyField.repeated(mostFields + 1)), RunTimeError);
  EXPECT_THROW(parseAnswer(""), RunTimeError);
  EXPECT_THROW(parseAnswer("!1\x1F"), RunTimeError);  // a length of -1
}

// A blank before a field says that the field has no text, so two blanks are two fields without a text. Only the first
// field, which repeats the number of the command, is never empty: without a text it is read as a blank.
TEST(Fields, WithoutATextAreEmptyButTheFirstIsReadAsABlank) {
  const QByteArray emptyField = " ";
  const Fields answer = parseAnswer(emptyField.repeated(2));
  EXPECT_EQ(answer[0], " ");
  EXPECT_EQ(answer[1], "");
}

QStringList allFields(const RecordSplit& split) {
  QStringList fields;
  for (int field = 0; field <= split.lastIndex; ++field)
    fields += split.fields[field];
  return fields;
}

// A record is `hasSeparator` if it has a semicolon.
TEST(Fields, OfARecordAreSplitAtSemicolons) {
  const struct {
    const char* record;
    QStringList fields;
  } cases[] = {
      {"A;B;C", {"A", "B", "C"}},
      {"A;;C", {"A", "", "C"}},
      {"A;B;", {"A", "B", ""}},
  };
  for (const auto& [record, fields] : cases) {
    const RecordSplit split = splitRecord(record, FirstField::Text);
    EXPECT_EQ(allFields(split), fields) << record;
    EXPECT_TRUE(split.hasSeparator) << record;
  }
}

// A record is `hasSeparator` if it has a semicolon.
TEST(Fields, OfARecordMayBeginWithANumberWhichLosesItsZeros) {
  const struct {
    const char* record;
    QStringList fields;
  } cases[] = {
      {"0012;x", {"12", "x"}},
      {"1.50;x", {"1.5", "x"}},
  };
  for (const auto& [record, fields] : cases) {
    const RecordSplit split = splitRecord(record, FirstField::Number);
    EXPECT_EQ(allFields(split), fields) << record;
    EXPECT_TRUE(split.hasSeparator) << record;
  }
}

// Without a semicolon the record is not `hasSeparator`. The whole record is then read as a number, even if its first
// field was to be a text. A text that is no number becomes 0.
TEST(Fields, OfARecordWithoutASemicolonAreOneNumber) {
  for (const auto& [record, readAs] : {std::pair("abc", FirstField::Text), std::pair("", FirstField::Number)}) {
    const RecordSplit split = splitRecord(record, readAs);
    EXPECT_EQ(allFields(split), QStringList("0")) << '"' << record << '"';
    EXPECT_FALSE(split.hasSeparator) << '"' << record << '"';
  }
}

// A record without a semicolon has no second field, so that field is not blank either.
TEST(Fields, OfARecordTellWhetherTheSecondIsBlank) {
  EXPECT_TRUE(splitRecord("A;;C", FirstField::Text).hasBlankSecondField());
  for (const char* record : {"A;B;C", "A;B;", "0012;x", "1.50;x", "abc", ""})
    EXPECT_FALSE(splitRecord(record, FirstField::Text).hasBlankSecondField()) << '"' << record << '"';
}

TEST(Fields, OfARecordWithMoreThanFitAreRefused) {
  const QString semicolonsBetweenTooManyFields(mostFields, u';');
  EXPECT_THROW(splitRecord(semicolonsBetweenTooManyFields, FirstField::Text), RunTimeError);
}

}  // namespace
}  // namespace common
