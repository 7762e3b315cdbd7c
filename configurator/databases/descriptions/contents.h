#pragma once

#include <optional>

#include "configurator/core/limits.h"
#include "configurator/databases/editor/linkpickers.h"
#include "configurator/databases/engine/fieldrules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "configurator/shell/editors.h"

// Each database is described by constant tables, see engine/description.h. This file has what the tables of several
// databases use: kinds of fields, such as amounts and links, the checks of what the user types into them, and the texts
// of some messages.
namespace configurator {

// Whether the register prints only capitals. For the QLP120FX with firmware R2.1.0A to R2.1.0I this is not known:
// printsOnlyCapitals() then returns false, mayPrintOnlyCapitals() true.
bool printsOnlyCapitals(const Session& session);
bool mayPrintOnlyCapitals(const Session& session);

namespace contents {

using platform::boxes::Icon;

inline constexpr auto valueMissing = Text{1653};
inline constexpr auto priceOrCode = Text{2245};

bool hasForbiddenWord(const Check& check);
void checkDescription(Check& check);
void checkSalesDescription(Check& check);  // of a department or PLU: on the register, refuses an amount with decimals
// Refuses a number with too many digits. Some digits are reserved for decimals, even if fewer decimals were typed: with
// 6 digits, 2 of them reserved, 10000 is refused.
void checkNumber(Check& check, int maxDigits, int reservedDecimals = 2);
void checkNumberAndDecimals(Check& check, int maxDigits, int maxDecimals = 2);  // also refuses too many decimals
void checkAmount(Check& check);  // with the digits and decimals that the database's format allows
void checkPercentage(Check& check, int maxDigits, double max);
void checkLowestAmount(Check& check);  // check.partner is the highest amount
void checkAnyNumber(Check& check);
void checkWholeNumberInRange(Check& check);
// Checks a field that holds the number of another record, such as a department's VAT rate. The number is checked even
// if the user left it unchanged. The number may exceed the field's highest number by `tolerance`.
void checkLink(Check& check, int min, int tolerance = 0);
void checkRequiredLink(Check& check);                      // refuses 0
void checkLinkType(Check& check, const LinkTypes& types);  // check.partner is the number, see LinkType
void checkLinkFromNumberField(Check& check);
bool hasNewPartnerValue(const Check& check);
std::optional<int> parseWholeNumber(Check& check);  // nullopt: nothing was typed, or the number is refused
int decimalsInFormat(const Session& session, const Format& format);
int decimalsOfAmounts(const RecordContext& context);

int maxDescriptionLength(const RecordContext& context);
InputState hiddenIfDescriptionUnsupported(const RecordContext& context);  // hides a description if its length is 0
InputState disabledWithoutPromotions(const RecordContext& context);

// For a field whose width is the format number at `positionInFormat`. The field exists if this width is at least 1. In
// a file, the width must also not exceed maxValueInFile.
constexpr Availability width(int positionInFormat, int maxValueInFile) {
  return {positionInFormat, 1, maxValueInFile};
}

inline constexpr Caption maxHint{Text{707}, " %1"};

inline constexpr Coding keepingPadding{.keepsPadding = true};

inline constexpr Content text{.isText = true};
inline constexpr Content anyNumber{.check = checkAnyNumber};
inline constexpr Content description{.check = checkDescription,
                                     .maxLength = maxDescriptionLength,
                                     .hint = {Text{707}, " %1", Text{708}},
                                     .isText = true};
inline constexpr Content amount{.check = checkAmount, .decimals = decimalsOfAmounts};
inline constexpr Content stock = amount.with(&Content::changesWithSales, true);
inline constexpr Content lowestAmount{.check = checkLowestAmount, .decimals = decimalsOfAmounts};

template <LinkTypes (*types)(const Session&)>
constexpr Content linkTypeOf{
    .check = [](Check& check) { checkLinkType(check, types(check.context.session)); },
    .makeInput = [](const RecordContext& context) { return makeLinkTypePicker(types(context.session)); }};
inline constexpr Content promotionType =
    linkTypeOf<linkablePromotionTypes>.with(&Content::inputState, disabledWithoutPromotions);
inline constexpr Content promotionNumber{
    .check = checkLinkFromNumberField, .makeInput = makeLinkNumberPicker, .inputState = disabledWithoutPromotions};
inline constexpr Content discountType = linkTypeOf<linkableDiscountTypes>;
inline constexpr Content markUpType = linkTypeOf<linkableMarkUpTypes>;
inline constexpr Content numberInType{.check = checkLinkFromNumberField, .makeInput = makeLinkNumberPicker};

constexpr Content flagWord(std::span<const Flag> flags = {}, int maxFlagCount = 16) {
  return {.maxFlagCount = maxFlagCount, .flags = flags};
}

template <std::size_t count>
constexpr std::array<Field, count> allKeepingPadding(const Field (&fields)[count]) {
  std::array<Field, count> all = std::to_array(fields);
  for (Field& field : all)
    field.content.coding = keepingPadding;
  return all;
}

template <typename Item, std::size_t shared, std::size_t count>
constexpr auto joined(const Item (&first)[shared], const Item (&second)[count]) {
  std::array<Item, shared + count> all{};
  std::ranges::copy(second, std::ranges::copy(first, all.begin()).out);
  return all;
}

constexpr Caption amountCaption(Text totalName, const char* separator = "") {
  return {totalName, separator, Text{700}};
}

// Registers keep each total twice, in set 1 and in set 2. Returns both sets for the given totals.
constexpr std::array<TotalSet, 2> bothSets(std::span<const TotalNumbers> totals, Text heading = Text{698}) {
  return {{{{heading, "1"}, totals}, {{heading, "2"}, totals}}};
}

inline constexpr Caption infoMenu{Text{223}, " DB"};
inline constexpr Message notFormatted{{Text{762}}};
inline constexpr Message emptyAndClosing{{Text{709}, "\n", Text{710}}};

// A fixed Italian line with its meaning in the user's language below it.
constexpr Message explained(const char* fixedLine, Text meaning, Icon icon) {
  return {{fixedLine, "\n\n   ", meaning}, icon};
}
inline constexpr Message neverFormatted = explained(" DB non formattato ! ", Text{762}, Icon::Information);
inline constexpr auto chooseRecordAgain = Text{1033};
inline constexpr Message plainError = explained("Errore !!!", chooseRecordAgain, Icon::None);
inline constexpr Message plainNotRead{{chooseRecordAgain}, Icon::None};

}  // namespace contents
}  // namespace configurator
