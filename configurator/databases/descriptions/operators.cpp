#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/contents.h"
#include "configurator/databases/descriptions/secretcodewindow.h"
#include "configurator/databases/editor/input.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

constexpr auto threeLevels = Text{227};
constexpr auto codeTooLong = Text{970};
constexpr auto noSuchLevel = Text{971};
constexpr auto furtherLevels = Text{1132};

bool wantsNameInCapitals(const Session& session) {
  return printsOnlyCapitals(session) || session.modelName == u"VELMORA 420";
}

int maxCodeLength(const RecordContext& context) {
  constexpr int positionInFormat = 3;
  return context.format.formatNumberAt(positionInFormat);
}

InputState hiddenIfCodeUnsupported(const RecordContext& context) {
  return maxCodeLength(context) == 0 ? InputState::Hidden : InputState::Enabled;
}

Input* makeCodeInput(const RecordContext& context) {
  return makeSecretCodeInput(context, maxCodeLength(context));
}

// Checks an operator's new code. A valid code also sets the first flag in check.partner, the field of the operator's
// flags. This flag says that he has a code.
void checkCode(Check& check) {
  QString& code = check.entry.newValue;
  if (code.isEmpty())
    return;
  if (code == u" ")
    code = noSecretCode;
  else if (isInvalidNumber(code, NumberKind::Integer))
    check.refuse(reasons::badCharacter);
  else if (code.size() > maxSecretCodeLength)
    check.refuse(codeTooLong);
  else if (check.isPartnerInFormat())
    check.partner.newValue = QString::number(platform::leadingInteger(check.partner.newValue) | 1);
}

bool hasEightLevels(const Session& session) {
  return session.has(common::AcceptsParameterTables);
}

void checkLevel(Check& check) {
  if (isInvalidNumber(check.entry.newValue, NumberKind::Integer))
    check.refuse(reasons::badCharacter);
  else if (platform::leadingNumber(check.entry.newValue) > (hasEightLevels(check.context.session) ? 7 : 2))
    check.refuse(noSuchLevel);
  else
    parseWholeNumber(check);
}

Input* makeLevelInput(const RecordContext& context) {
  const Caption hint =
      hasEightLevels(context.session) ? Caption{"0 - 7  : ( 3 - 7 ) ", furtherLevels} : Caption{threeLevels};
  auto* input = new Input;
  input->control->setToolTip(captionText(context.session.texts, hint));
  return input;
}

// Returns "5" for "005", and "0" for an empty text. A text that would lose digits or decimals is returned unchanged.
QString inShortestForm(const QString& text) {
  constexpr int maxDigits = std::numeric_limits<double>::digits10;
  const bool isExact = !isInvalidNumber(text, NumberKind::Integer) && text.size() <= maxDigits;
  return isExact ? platform::toShortText(platform::leadingNumber(text)) : text;
}

constexpr Coding asNumber{.encode = inShortestForm};
constexpr Capitals nameCapitals{.fromEditor = wantsNameInCapitals};
constexpr Flag flags[] = {{{Text{225}}}, {{Text{226}}}, {{"Training Mode"}}};

constexpr Content name = description.withCapitalsIf(nameCapitals).with(&Content::coding, keepingPadding);
constexpr Content code{.check = checkCode,
                       .maxLength = maxCodeLength,
                       .hint = description.hint,
                       .coding = keepingPadding,
                       .isSecret = true,
                       .makeInput = makeCodeInput,
                       .inputState = hiddenIfCodeUnsupported};
constexpr Content permissions = flagWord(flags).with(&Content::coding, asNumber);
constexpr Content level{.check = checkLevel, .coding = asNumber, .makeInput = makeLevelInput};
constexpr Content info = anyNumber.with(&Content::coding, asNumber);

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{697}}, 2, Always},  // 2 length of the name
    {{Text{954}}, 3},          // 3 length of the code
    {{Text{163}}, 4},          // 4 flags
    {{Text{222}}, 5},          // 5 level
    {{Text{223}, "B"}, 6},     // 6 to 9 Info B to E
    {{Text{223}, "C"}, 7},
    {{Text{223}, "D"}, 8},
    {{Text{223}, "E"}, 9},
};

constexpr Field fields[] = {
    // caption         place  column availability         content, partner
    {{Text{149}},      {0, 30},   2, alwaysOnRegister(2), name},
    {{Text{221}},      {30, 10},  3, {},                  code, +1},
    {{Text{163}},      {40, 8},   9, {4},                 permissions},
    {{Text{222}},      {48, 30},  4, {5},                 level},
    {{Text{223}, "B"}, {78, 30},  5, {6},                 info.withClearedText("0")},
    {{Text{223}, "C"}, {108, 30}, 6, {7},                 info.withClearedText("0")},
    {{Text{223}, "D"}, {138, 30}, 7, {8},                 info.withClearedText("0")},
    {{Text{223}, "E"}, {168, 30}, 8, {9},                 info},
};

constexpr TotalNumbers totals[] = {
    {{Text{955}}},    {{Text{956}}},    {{Text{957}}},    {{Text{958}}},    {{Text{959}}},    {{Text{960}}},
    {{Text{208}}},    {{Text{145}}},    {{Text{453}}},    {{Text{969}}},
    {{Text{146}}, 2}, {{Text{961}}, 2}, {{Text{962}}, 2}, {{Text{963}}, 2}, {{Text{147}}, 2}, {{Text{964}}, 2},
    {{Text{965}}, 2}, {{Text{966}}, 2}, {{Text{967}}, 2}, {{Text{968}}, 2}, {{Text{904}}, 2}, {{Text{731}}, 2},
    {{Text{905}}, 2}, {{Text{906}}, 2}, {{Text{132}}, 2}, {{Text{732}}, 2}, {{Text{864}}, 2}, {{Text{248}}, 2},
    {{Text{867}, "B"}, 2}, {{Text{179}, "A"}}, {{Text{179}, "B"}},
    {{Text{867}, "C"}, 2}, {{Text{179}, "C"}}, {{Text{179}, "D"}},
};
// clang-format on

constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{695}, Text{119}}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1},
    {Comparison::Kind::FormatNumber, 3, 5},
};

constexpr ExchangeFiles exchangeFiles{.formatFile = "DbOperatorStruct.txt",
                                      .formatNumberCount = 9,
                                      .recordFile = "DbOperatorDesc.csv",
                                      .countsEmptyLines = true};

constexpr Caption abortText{Text{543}, "(OPE)  %1"};

constexpr int recordLength = 230;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 54);

}  // namespace

constinit const Database operators{
    .dataFile = datafiles::operators,
    .editorId = Editor::Operators,
    .reportTexts = {.failureSuffix = "(OPE) ",
                    .routines = {.module = "R_DBOperatori",
                                 .probe = "INFOOPERATORIPERCLONING",
                                 .readFormat = "INFOOPERATORI",
                                 .check = "CONTROLLODATIOPE",
                                 .load = "LEGGIOPERATORIDAFILE",
                                 .save = "SCRIVIOPERATORISUFILE"},
                    .download = {"TRANSFDAECR_OPE", {"   %1", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFDAFILE_OPE", {"   %1", Text{692}, " %2"}, abortText},
                    .unavailable = {.boxText = {Text{953}}, .isListed = false},
                    .unformatted = {.boxText = notFormatted.text}},
    .protocol = {.number = 38, .transport = Protocol::Transport::Commands, .hasProbe = true, .readSuffix = "0"},
    .fileLayout = {.recordLength = recordLength, .countWidth = 3, .spareByteCount = 3},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.numbers = numbers,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .comparisons = comparisons},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", Text{119}, " -", Text{541}},
                            .titleOnFile = {Text{997}},
                            .recordMenu = {"Gestione Operatori"},
                            .record = {Text{220}},
                            .row = {Text{220}, " %1"},
                            .newValues = Text{224}},
               .messages = {.noFile = {Text{729}, " OPERATORI !!     "}, .notRead = plainError, .failureSuffix = ""},
               .errorNames = {"DBOperatori", "Command3_Click", " Save Dati (Command3_Click) : "},
               .probeOptions = {.ignoresDescriptionLength = true, .totalSetCount = 2},
               .helpPage = "HelpOPE.txt"},
};

}  // namespace configurator
