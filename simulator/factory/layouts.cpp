#include "simulator/factory/layouts.h"

namespace simulator {
namespace {

using common::Trait;

constexpr int amountDigits = 8;  // of an amount

// The following functions each make a field of a record. The database's format is a list of numbers, counted from 1:
// the number at `lengthPosition` is the length of the field, and the number at `presencePosition` tells whether the
// register has the field.
constexpr Field title(int lengthPosition) {
  return {Content::Text, lengthPosition};  // records have a name even if its length is 0 in the format
}
constexpr Field text(int lengthPosition) {
  return {Content::Text, lengthPosition, lengthPosition};
}
constexpr Field unlimitedText(int presencePosition) {
  return {Content::Text, 0, presencePosition};
}
constexpr Field number(int presencePosition) {
  return {Content::Number, 0, presencePosition};
}
constexpr Field amount(int lengthPosition) {
  return {Content::Amount, lengthPosition, lengthPosition};
}
constexpr Field flags(int presencePosition) {
  return {Content::Flags, 0, presencePosition};
}
constexpr Field price(int priceNumber) {
  return {Content::Amount, 4, 2, priceNumber};  // format number 2 is the number of prices, format number 4 their digits
}
constexpr Field anyText = {Content::Text};

}  // namespace

std::vector<Layout> databaseLayouts(const Profile& profile, const common::RegisterModel& model) {
  const FormatNumber prices{profile.priceCount, 1, profile.priceCount};
  const FormatNumber textLength{profile.textLength, 0, 24};
  const bool hasLongDiscountNames = model.has(Trait::FormatQuery) || model.has(Trait::ExtendedCharacters);
  const FormatNumber discountLength = hasLongDiscountNames ? textLength : FormatNumber{8};
  const FormatNumber groups{profile.groupCount > 0};
  const FormatNumber promotions{!profile.promotionCounts.empty()};
  const FormatNumber services{profile.vatLinkCount > 1};
  const FormatNumber recycling{model.has(Trait::International) ? 0 : 6};
  const FormatNumber stock{model.has(Trait::International) ? 6 : 0};
  const FormatNumber adjustments{model.has(Trait::FormatQuery)};
  const FormatNumber present{1};
  const FormatNumber absent{0};
  const FormatNumber amountLength{amountDigits};
  const FormatNumber decimals{2};
  const FormatNumber flagCount{8};  // of the flags
  const int touchKeyCount = model.has(Trait::TouchKeyTable) ? 300 : 0;
  const int accessKeyCount = model.has(Trait::Touch) ? 120 : 0;

  // Internal PLUs and bar-code PLUs have the same format numbers and fields.
  const std::vector<FormatNumber> pluFormat{decimals,   prices,      textLength,   amountLength, present,    present,
                                            promotions, flagCount,   amountLength, amountLength, promotions, recycling,
                                            stock,      adjustments, adjustments,  adjustments,  adjustments};
  const std::vector<Field> pluFields{title(3),   price(1),   price(2),   price(3),   price(4),   number(5),
                                     number(6),  number(7),  flags(8),   amount(9),  amount(10), number(11),
                                     amount(12), number(13), number(14), number(15), number(16), number(17)};

  return {
      {.databaseNumber = 30,
       .name = "PIN",
       .formatItem = 2,
       .format = pluFormat,
       .infoNumberCount = 12,
       .totalSetSizes = {32, 32},
       .recordCounts = {profile.internalPluCount},
       .maxRecordCount = 2000,
       .fields = pluFields,
       .transferFieldCount = 13},
      {.databaseNumber = 31,
       .name = "PEX",
       .format = pluFormat,
       .infoNumberCount = 12,
       .totalSetSizes = {32, 32},
       .recordCounts = {profile.barCodePluCount},
       .hasCodes = true,
       .fields = pluFields,
       .transferFieldCount = 13,
       .optionalFieldIndex = 13},
      {.databaseNumber = 32,
       .name = "REP",
       .formatItem = 1,
       .format = {decimals, prices, textLength, amountLength, present, services, groups, flagCount, amountLength,
                  amountLength, promotions, promotions, recycling, stock, adjustments, adjustments, adjustments,
                  adjustments},
       .infoNumberCount = 14,
       .totalSetSizes = {46, 46},
       .recordCounts = {profile.departmentCount},
       .maxRecordCount = 250,
       .fields = {title(3), price(1), price(2), price(3), price(4), number(5), number(6), number(7), flags(8),
                  amount(9), amount(10), number(11), number(12), amount(13), number(14), number(15), number(16),
                  number(17), number(18)},
       .transferFieldCount = 14,
       .optionalFieldIndex = 14},
      {.databaseNumber = 33,
       .name = "PAY",
       .formatItem = 3,
       .format = {present,
                  present,
                  textLength,
                  {6},
                  present,
                  present,
                  {4},
                  amountLength,
                  amountLength,
                  absent,
                  absent,
                  absent},
       .infoNumberCount = 12,
       .totalSetSizes = {49, 49},
       .recordCounts = {profile.currencyCount, 1, 1, 5, 1, 10, 1, 1},
       .infoTypeCount = 20,
       .fields = {number(1), number(2), title(3), amount(4), number(5), number(6), flags(7), amount(8), amount(9),
                  text(10), text(11), text(12)},
       .transferFieldCount = 12},
      {.databaseNumber = 34,
       .name = "IVA",
       .formatItem = 8,
       .format = {decimals, textLength, {4}, present, absent, absent},
       .infoNumberCount = 6,
       .totalSetSizes = {15, 15},
       .recordCounts = {9},
       .fields = {title(2), amount(3), flags(4), text(5), text(6)},
       .transferFieldCount = 5},
      {.databaseNumber = 35,
       .name = "SCM",
       .formatItem = 6,
       .format = {decimals, discountLength, amountLength, {4}, absent, absent},
       .infoNumberCount = 6,
       .totalSetSizes = {8, 8},
       .recordCounts = profile.adjustmentCounts,
       .infoTypeCount = 12,
       .maxRecordCount = 20,
       .fields = {title(2), amount(3), flags(4), text(5), text(6)},
       .transferFieldCount = 5},
      {.databaseNumber = 36,
       .name = "ORA",
       .format = {absent, textLength, {4}, absent},
       .infoNumberCount = 4,
       .totalSetSizes = {4, 4},
       .recordCounts = {3},
       .fields = {title(2), flags(3), text(4)},
       .transferFieldCount = 3},
      {.databaseNumber = 37,
       .name = "GRM",
       .formatItem = 7,
       .format = {absent, textLength, {4}, absent},
       .infoNumberCount = 4,
       .totalSetSizes = {3, 3},
       .recordCounts = {profile.groupCount},
       .maxRecordCount = 99,
       .fields = {title(2), flags(3), text(4)},
       .transferFieldCount = 3},
      {.databaseNumber = 38,
       .name = "OPE",
       .formatItem = 4,
       .format = {absent, textLength, {4}, {16}, present, present, present, present, present},
       .totalSetSizes = {54, 54},
       .recordCounts = {profile.operatorCount},
       .maxRecordCount = 99,
       .fields = {title(2), text(3), flags(4), number(5), number(6), number(7), number(8), number(9)}},
      {.databaseNumber = 39,
       .name = "CCI",
       .formatItem = 10,
       .format = {absent,
                  textLength,
                  present,
                  {16},
                  amountLength,
                  present,
                  present,
                  present,
                  present,
                  present,
                  flagCount,
                  present,
                  present,
                  present,
                  absent},
       .totalSetSizes = {26, 26, 8},
       .recordCounts = {profile.accountCount},
       .maxRecordCount = 500,
       .fields = {title(2), unlimitedText(3), text(4), amount(5), number(6), number(7), number(8), number(9),
                  number(10), flags(11), unlimitedText(12), unlimitedText(13), unlimitedText(14), unlimitedText(15)},
       .stateFields = {{Content::Amount}, anyText, anyText, anyText, anyText, anyText, {Content::Amount}, anyText}},
      {.databaseNumber = 40,
       .name = "PRM",
       .formatItem = 5,
       .format = {{0, 0, 3}, textLength, present, present, present, flagCount, present, present, present, present,
                  present,   present,    present, present, present, present,   absent,  absent,  absent,  absent},
       .totalSetSizes = {10, 10},
       .recordCounts = profile.promotionCounts,
       .infoTypeCount = 20,
       .fields = {title(2),   unlimitedText(3), unlimitedText(4), unlimitedText(5),  flags(6),
                  number(7),  number(8),        number(9),        number(10),        number(11),
                  number(12), number(13),       number(14),       unlimitedText(15), unlimitedText(16),
                  anyText,    anyText,          anyText,          anyText,           anyText,
                  anyText}},
      {.databaseNumber = 41,
       .name = "TIK",
       .format = {absent, textLength, present, {6}, {4}, {16}, {16}, absent, absent},
       .totalSetSizes = {28, 28},
       .recordCounts = {profile.ticketCount},
       .fields = {title(2), number(3), amount(4), flags(5), text(6), text(7), text(8), text(9)}},
      {.databaseNumber = 43,
       .name = "PIA",
       .formatItem = 11,
       .format = {present, present, textLength, present, present, present, present, present, present, present,
                  textLength, absent, absent, absent, absent},
       .totalSetSizes = {0, 0},
       .recordCounts = {accessKeyCount},
       .maxRecordCount = 500,
       .fields = {number(1), unlimitedText(2), title(3), number(4), number(5), unlimitedText(6), unlimitedText(7),
                  number(8), number(9), number(10), text(11), anyText, anyText, anyText, anyText}},
      {.databaseNumber = 44,
       .name = "TAS",
       .formatItem = 12,
       .format = {present, present, textLength, present, present, present, present, present, present, present,
                  textLength, present, present, absent, absent, absent, absent},
       .totalSetSizes = {0, 0},
       .recordCounts = {touchKeyCount},
       .maxRecordCount = 1100,
       .fields = {number(1), unlimitedText(2), title(3), number(4), number(5), unlimitedText(6), unlimitedText(7),
                  number(8), number(9), number(10), text(11), number(12), number(13), anyText, anyText, anyText}},
  };
}

}  // namespace simulator
