#include "configurator/databases/descriptions/vatrates.h"

#include "configurator/databases/descriptions/contents.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

constexpr int reservedRateCount = 1;

void markProgrammed(Entry& flags) {
  flags.newValue = QString::number(flags.newValue.toInt() | 1);
}

// Checks a VAT rate. If it is new and valid, its flag "VAT programmed" is set, too. check.partner is the field with the
// flags.
void checkRate(Check& check) {
  const bool isItalian = check.context.session.language == common::Language::Italian;
  checkPercentage(check, check.amountDigits(), isItalian ? 99.99 : 99.98);
  if (check.isValid() && !check.entry.newValue.isEmpty() && check.isPartnerInFormat())
    markProgrammed(check.partner);
}

void markProgrammedIfOnRegister(Check& check) {
  if (check.context.isOnRegister())
    markProgrammed(check.entry);
}

InputState disabledOnRegister(const RecordContext& context) {
  return context.isOnRegister() ? InputState::Disabled : InputState::Enabled;
}

// Some models reserve their last VAT rates, so that the user cannot change them. The VELMORA 4200ITB reserves them only
// in files: on the linked register, the user can change them.
bool isReservedForRegister(const RecordContext& context) {
  constexpr int lastListedRate = 8;
  const bool reservesRates = context.session.has(common::International) ||
                             (!context.isOnRegister() && context.session.modelName == u"VELMORA 4200ITB");
  const int number = context.address.number;
  return reservesRates &&
         (number == lastListedRate || (number == lastListedRate + reservedRateCount && !context.isOnRegister()));
}

void setLimits(Session& session, const Format& format) {
  session.limits.sizes.vatRateCount = format.counts.back() - reservedRateCount;
}

constexpr Flag flags[] = {{.caption = {Text{439}}, .isReadOnly = true}, {.caption = {}, .isReadOnly = true}};

constexpr Content name = description.withCapitalsIf({.fromEditor = printsOnlyCapitals})
                             .withHint({Text{536}, ":  %1 chr."})
                             .with(&Content::inputState, hiddenIfDescriptionUnsupported);
constexpr Content rate{.check = checkRate};
constexpr Content rateFlags{
    .check = markProgrammedIfOnRegister, .inputState = disabledOnRegister, .maxFlagCount = 16, .flags = flags};

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{697}}, 2},          // 2 length of the description
    {{Text{179}}, 3},          // 3 digits of a rate
    {{Text{163}}, 4},          // 4 flags
    {{Text{223}, "A"}, 5},     // 5 Info A
    {{Text{223}, "B"}, 6},     // 6 Info B
};

constexpr auto fields = allKeepingPadding({
    // caption          place column availability        content, partner
    {{Text{60}},        {0, 30},  2, alwaysAvailable(2), name},
    {{Text{179}},       {30, 16}, 3, {},                 rate, +1},
    {{Text{163}},       {46, 8},  6, {4},                rateFlags},
    {{Text{223}, "_A"}, {54, 16}, 4, {5},                text},
    {{Text{223}, "_B"}, {70, 16}, 5, {6},                text},
});

constexpr TotalNumbers totals[] = {
    {amountCaption(Text{208}, ": "), 1, Always},
    {amountCaption(Text{864}), 1, Always},
    {amountCaption(Text{985}), 1, Always},
    {amountCaption(Text{734}, "    : "), 1, Always},
    {amountCaption(Text{969}, "                : "), 1, Always},
    {amountCaption(Text{986}), 2},
    {amountCaption(Text{987}), 2},
    {amountCaption(Text{702}, " (A): "), 1, Always},
    {amountCaption(Text{702}, " (B): "), 1, Always},
    {amountCaption(Text{702}, " (C): "), 2},
    {amountCaption(Text{702}, " (D): "), 2},
};
// clang-format on

constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{982}}, {Text{983}}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 1, 1},
    {Comparison::Kind::Count, 0, 2},
    {Comparison::Kind::FormatNumber, 3, 6},
};

constexpr const char* copies[] = {"DbVatReceiptDesc.csv", "DbVatInvoiceDesc.csv"};
constexpr ExchangeFiles exchangeFiles{.formatFile = "DbVatStruct.txt",
                                      .formatNumberCount = 4,
                                      .recordFile = "DbVatTicketDesc.csv",
                                      .recordFileCopies = copies};

constexpr Caption abortText{Text{543}, " (IVA) :  %1\n%2    "};

constexpr int recordLength = 90;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 15);
static_assert(fields[vatRateField::rate].content.check == checkRate);

}  // namespace

constinit const Database vatRates{
    .dataFile = datafiles::vatRates,
    .editorId = Editor::VatRates,
    .reportTexts = {.failureSuffix = "(Iva)",
                    .routines = {.module = "R_DBIVA",
                                 .probe = "INFOIVAPERCLONING",
                                 .readFormat = "INFOIVA",
                                 .check = "CONTROLLODATIIVA",
                                 .load = "LEGGIIVA_DAFILE",
                                 .save = "SCRIVIIVASUFILE"},
                    .download = {"TRANSFERDAECR_IVA", {"     %1", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFERDAFILE_IVA", {"     %1", Text{692}, " %2"}, abortText},
                    .unformatted = {.line = {" ", Text{762}, " (Iva)"}}},
    .protocol = {.number = 34,
                 .transport = Protocol::Transport::DatabaseControl,
                 .informationLayout = {{.formatNumberCount = 6, .totalsOffset = 8}},
                 .type = 1},
    .fileLayout = {.recordLength = recordLength, .headerRecordCount = 2, .countWidth = 3, .spareByteCount = 3},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.numbers = numbers,
                    .amountDigitsPosition = 3,
                    .totals = sets,
                    .countCaptions = counts,
                    .reservedRecordCount = reservedRateCount,
                    .comparisons = comparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", inCapitals(Text{116}), " - ", Text{541}},
                            .titleOnFile = {"DataBase ", inCapitals(Text{116}), " - ", inCapitals(Text{27})},
                            .recordMenu = {"Gestione IVA"},
                            .formatMenu = infoMenu,
                            .record = {Text{116}},
                            .row = {Text{116}, "  %1"}},
               .messages = {.notFormatted = notFormatted, .noFile = {Text{729}, "IVA !!     "}, .notRead = plainError},
               .errorNames = {"DBIVA", "Command1_Click", " Save Dati (Command1_Click) : "},
               .isLocked = isReservedForRegister},
};

}  // namespace configurator
