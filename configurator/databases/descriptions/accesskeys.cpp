#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/descriptions/keys.h"

namespace configurator {
namespace {

using namespace contents;

constexpr auto numberOutOfRange = Text{1014};
constexpr auto codeTooLong = Text{1550};
constexpr auto notAColour = Text{1652};

// Whether nothing was typed. A single blank counts as nothing.
bool countsAsEmpty(const Check& check) {
  return check.entry.newValue.isEmpty() || check.entry.newValue == u" ";
}

// Returns nullopt if no number was typed or if it was refused.
std::optional<int> parseNumber(Check& check) {
  if (countsAsEmpty(check))
    return {};
  QString& newValue = check.entry.newValue;
  bool fitsInt = false;
  const int number = newValue.toInt(&fitsInt);
  if (!std::ranges::all_of(newValue, [](QChar character) { return QStringView(u"0123456789.,").contains(character); }))
    check.refuse(reasons::badCharacter);
  else if (!fitsInt)
    check.refuse(numberOutOfRange);
  else
    newValue = QString::number(number);
  return check.isValid() ? std::optional(number) : std::nullopt;
}

template <int lowest>
void checkNumberInRange(Check& check) {
  if (const std::optional<int> number = parseNumber(check); number && (*number < lowest || check.isTooHigh(*number)))
    check.refuseWithRange(lowest, check.maxNumber(), numberOutOfRange);
}

void checkPluType(Check& check) {
  if (const int type = parseNumber(check).value_or(0); type != 0 && !isPluType(type))
    check.refuse(numberOutOfRange);
}

// Refuses a code that does not fit into the file. The code would be cut off, and what is left could be the code of
// another article.
void checkCodeLength(Check& check) {
  if (check.entry.newValue.size() > check.field.location.width)
    check.refuse(codeTooLong);
}

void checkText(Check& check) {
  if (hasForbiddenCharacter(check.context.session, check.entry.newValue))
    check.refuse(reasons::badCharacter);
}

// A colour is a hexadecimal number such as "FF8000", with two digits each for red, green and blue. Fewer digits are
// accepted, because stored colours may have fewer, too.
void checkColour(Check& check) {
  constexpr int maxDigits = 6;
  const QString& newValue = check.entry.newValue;
  const auto isDigit = [](QChar character) { return QStringView(u"0123456789ABCDEFabcdef").contains(character); };
  if (!countsAsEmpty(check) && (newValue.size() > maxDigits || !std::ranges::all_of(newValue, isDigit)))
    check.refuse(notAColour);
}

template <int value>
int fixedLimit(const RecordContext&) {
  return value;
}

template <int number>
int textLengthLimit(const RecordContext& context) {
  return context.format.formatNumberAt(number);
}

template <int Limits::Sizes::*size>
int linkedDatabaseSize(const RecordContext& context) {
  return context.session.limits.sizes.*size;
}

int keysPerPage(const RecordContext& context) {
  return screenOf(context.session).accessKeyCount;
}

void setFileVersion(platform::Record& preamble) {
  constexpr qsizetype fileVersionOffset = 44;
  constexpr qsizetype reservedOffset = 194;
  preamble.setText(fileVersionOffset, 2, u"02");
  preamble.setWord(reservedOffset, 0);
}

using Limit = int (*)(const RecordContext&);

constexpr Content textContent(Limit maxLength) {
  return {.check = checkText, .clearedText = " ", .maxLength = maxLength, .hint = maxHint, .isText = true};
}

constexpr Content wholeNumberContent(void (*check)(Check&), Limit maxLength, Limit maxNumber) {
  return {.check = check, .clearedText = "0", .maxLength = maxLength, .maxNumber = maxNumber, .hint = maxHint};
}

constexpr Content type{.check = checkPluType,
                       .clearedText = " ",
                       .hint = {Text{972}},
                       .capitals = {.fromFile = [](const Session&) { return true; }}};
constexpr Content code{.check = checkCodeLength,
                       .clearedText = " ",
                       .capitals = {.fromFile = printsOnlyCapitals},
                       .coding = endMarkCoding};
constexpr Content position = wholeNumberContent(checkNumberInRange<1>, fixedLimit<5>, keysPerPage);
constexpr Content page = wholeNumberContent(checkNumberInRange<1>, fixedLimit<5>, fixedLimit<255>);
constexpr Content colour{.check = checkColour, .clearedText = "0", .hint = {"0 - FFFFFF"}};
constexpr Content shortCode = wholeNumberContent(checkNumberInRange<1>, fixedLimit<6>, fixedLimit<65000>);
constexpr Content department =
    wholeNumberContent(checkNumberInRange<0>, fixedLimit<4>, linkedDatabaseSize<&Limits::Sizes::departmentCount>);
constexpr Content group =
    wholeNumberContent(checkNumberInRange<1>, fixedLimit<4>, linkedDatabaseSize<&Limits::Sizes::merchandiseGroupCount>);

// For fields that are transferred but not shown: no format fulfils this condition.
constexpr Availability neverAvailable{.positionInFormat = 1, .minValue = std::numeric_limits<int>::max()};

// clang-format off
constexpr FormatNumber ownNumbers[] = {
    {{Text{223}, "_A"}, 12},
    {{Text{223}, "_B"}, 13},
    {{}, 14},
    {{}, 15},
};
constexpr auto numbers = joined(keyNumbers, ownNumbers);

constexpr Field fields[] = {
    // caption          place    column availability content
    {{Text{413}},       {0, 2},     2, {1},         type},
    {{Text{414}},       {2, 70},    3, {2},         code},
    {{Text{415}},       {72, 36},   4, {3},         textContent(textLengthLimit<3>)},   // description
    {{Text{416}},       {108, 6},   5, {4},         position},
    {{Text{417}},       {114, 5},   6, {5},         page},
    {{Text{418}},       {119, 12},  7, {6},         colour},                            // background
    {{Text{419}},       {131, 12},  8, {7},         colour},                            // text
    {{Text{49}},        {143, 5},   9, {8},         shortCode},
    {{Text{166}},       {148, 4},  10, {9},         department},
    {{Text{420}},       {152, 3},  11, {10},        group},
    {{Text{421}},       {155, 38}, 14, {11},        textContent(textLengthLimit<11>)},  // the group's descriptor
    {{Text{223}, " A"}, {193, 10}, 12, neverAvailable},
    {{Text{223}, " B"}, {203, 10}, 13, neverAvailable},
    hiddenField({213, 10}, Sent::Never),
    hiddenField({223, 10}, Sent::Never),
};
// clang-format on

constexpr int rowOrder[] = {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 14};
constexpr Caption counts[] = {{Text{1107}}};
constexpr Caption attemptTexts[] = {{"    %1", Text{692}, " %2 (PIA)"}, {"    %1", Text{692}, " %2 (PIA) - 2 "}};
constexpr Caption abortText{Text{543}, "(PIA) :  %1"};
constexpr ExchangeFiles exchangeFiles{.formatFile = "DbInternalPluLinkStruct.txt",
                                      .formatNumberCount = 13,
                                      .recordFile = "DBInternalPluLinkDesc.csv",
                                      .countsEmptyLines = true};

static_assert(fieldsFillRecord(fields, keyRecordLength));

}  // namespace

constinit const Database accessKeys{
    .dataFile = datafiles::indirectAccess,
    .editorId = Editor::IndirectAccess,
    .reportTexts = {.failureSuffix = "(PIA)",
                    .routines = {.module = "R_DBPluIndAcc",
                                 .probe = "INFOPLUINDACCPERCLONING",
                                 .readFormat = "INFOPLUINDACC",
                                 .check = "CONTROLLODATIPIA",
                                 .load = "LEGGIPLUINDACCSUFILE",
                                 .save = "SCRIVIPLUINDIRECTACCESSSUFILE"},
                    .download = {.routine = "TRANSFDAECR_PIA", .refusalText = keyNotRead, .abortText = abortText},
                    .upload = {.routine = "TRANSFDAFILE_PIA",
                               .refusalText = keyNotWritten,
                               .abortText = abortText,
                               .attemptTexts = attemptTexts},
                    .unavailable = {.line = {" ", Text{711}, " (", Text{14}, ") "}}},
    .protocol = {.number = 43,
                 .transport = Protocol::Transport::Commands,
                 .hasProbe = true,
                 .maxAttempts = std::size(attemptTexts),
                 .needsName = true},
    .fileLayout = {.recordLength = keyRecordLength,
                   .countWidth = 5,
                   .mayLackCount = true,
                   .spareByteCount = 3,
                   .fillPreamble = setFileVersion},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.heading = {Text{696}}},
                    .numbers = numbers,
                    .totals = {},
                    .countCaptions = counts,
                    .comparisons = keyComparisons},
    .fields = fields,
    .editor = {.captions = {.title = {Text{422}},
                            .titleOnFile = {"DataBase ", inCapitals(Text{14}), "-  ", inCapitals(Text{27})},
                            .recordMenu = {"GestionePLU"},
                            .record = {Text{13}},
                            .row = {Text{14}, " %1"}},
               .messages = {.noFile = {Text{729}, " Plu Indirect Access !!     "}, .notRead = {}},
               .errorNames = {},
               .rowOrder = rowOrder},
};

}  // namespace configurator
