#include "simulator/factory/layouts.h"

namespace simulator {
namespace {

using common::Trait;

constexpr int digits = 8;  // of an amount

// Each of these functions makes a field of a record. The `format` of a database is a list of numbers. The number at
// lengthPositionInFormat in this list is the length of the field, the number at presencePositionInFormat tells whether
// the register has the field. Positions are counted from 1.
constexpr Field title(int lengthPositionInFormat) {
  return {Content::Text, lengthPositionInFormat};  // records have a name even if its length is 0 in the format
}
constexpr Field text(int lengthPositionInFormat) {
  return {Content::Text, lengthPositionInFormat, lengthPositionInFormat};
}
constexpr Field unlimitedText(int presencePositionInFormat) {
  return {Content::Text, 0, presencePositionInFormat};
}
constexpr Field number(int presencePositionInFormat) {
  return {Content::Number, 0, presencePositionInFormat};
}
constexpr Field amount(int lengthPositionInFormat) {
  return {Content::Amount, lengthPositionInFormat, lengthPositionInFormat};
}
constexpr Field flags(int presencePositionInFormat) {
  return {Content::Flags, 0, presencePositionInFormat};
}
constexpr Field price(int priceNumber) {
  return {Content::Amount, 4, 2, priceNumber};  // format number 2 is the number of prices, format number 4 their digits
}
constexpr Field anyText = {Content::Text};

}  // namespace

std::vector<Layout> databaseLayouts(const Profile& profile, const common::RegisterModel& model) {
  const FormatNumber prices{profile.prices, 1, profile.prices};
  const FormatNumber length{profile.textLength, 0, 24};
  const bool isYounger = model.has(Trait::FormatQuery) || model.has(Trait::ExtendedCharacters);
  const FormatNumber discountLength = isYounger ? length : FormatNumber{8};
  const FormatNumber groups{profile.groups > 0};
  const FormatNumber promotional{!profile.promotions.empty()};
  const FormatNumber services{profile.vatLinks > 1};
  const FormatNumber recycling{model.has(Trait::International) ? 0 : 6};
  const FormatNumber stock{model.has(Trait::International) ? 6 : 0};
  const FormatNumber adjusted{model.has(Trait::FormatQuery)};
  const FormatNumber yes{1};
  const FormatNumber no{0};
  const FormatNumber money{digits};
  const FormatNumber decimals{2};
  const FormatNumber bits{8};  // of the flags
  const int touchKeys = model.has(Trait::TouchKeyTable) ? 300 : 0;
  const int accessKeys = model.has(Trait::Touch) ? 120 : 0;

  // Internal PLUs and bar-code PLUs have the same format numbers and fields.
  const std::vector<FormatNumber> pluFormat{decimals,    prices,   length,   money,    yes,         yes,
                                            promotional, bits,     money,    money,    promotional, recycling,
                                            stock,       adjusted, adjusted, adjusted, adjusted};
  const std::vector<Field> pluFields{title(3),   price(1),   price(2),   price(3),   price(4),   number(5),
                                     number(6),  number(7),  flags(8),   amount(9),  amount(10), number(11),
                                     amount(12), number(13), number(14), number(15), number(16), number(17)};

  return {
      {.database = 30,
       .name = "PIN",
       .formatItem = 2,
       .format = pluFormat,
       .infoNumbers = 12,
       .totalSets = {32, 32},
       .recordCounts = {profile.internalPlus},
       .mostRecords = 2000,
       .fields = pluFields,
       .transferred = 13},
      {.database = 31,
       .name = "PEX",
       .format = pluFormat,
       .infoNumbers = 12,
       .totalSets = {32, 32},
       .recordCounts = {profile.barCodePlus},
       .byCode = true,
       .fields = pluFields,
       .transferred = 13,
       .optionalField = 13},
      {.database = 32,
       .name = "REP",
       .formatItem = 1,
       .format = {decimals, prices, length, money, yes, services, groups, bits, money, money, promotional, promotional,
                  recycling, stock, adjusted, adjusted, adjusted, adjusted},
       .infoNumbers = 14,
       .totalSets = {46, 46},
       .recordCounts = {profile.departments},
       .mostRecords = 250,
       .fields = {title(3), price(1), price(2), price(3), price(4), number(5), number(6), number(7), flags(8),
                  amount(9), amount(10), number(11), number(12), amount(13), number(14), number(15), number(16),
                  number(17), number(18)},
       .transferred = 14,
       .optionalField = 14},
      {.database = 33,
       .name = "PAY",
       .formatItem = 3,
       .format = {yes, yes, length, {6}, yes, yes, {4}, money, money, no, no, no},
       .infoNumbers = 12,
       .totalSets = {49, 49},
       .recordCounts = {profile.cash, 1, 1, 5, 1, 10, 1, 1},
       .infoTypes = 20,
       .fields = {number(1), number(2), title(3), amount(4), number(5), number(6), flags(7), amount(8), amount(9),
                  text(10), text(11), text(12)},
       .transferred = 12},
      {.database = 34,
       .name = "IVA",
       .formatItem = 8,
       .format = {decimals, length, {4}, yes, no, no},
       .infoNumbers = 6,
       .totalSets = {15, 15},
       .recordCounts = {9},
       .fields = {title(2), amount(3), flags(4), text(5), text(6)},
       .transferred = 5},
      {.database = 35,
       .name = "SCM",
       .formatItem = 6,
       .format = {decimals, discountLength, money, {4}, no, no},
       .infoNumbers = 6,
       .totalSets = {8, 8},
       .recordCounts = profile.adjustments,
       .infoTypes = 12,
       .mostRecords = 20,
       .fields = {title(2), amount(3), flags(4), text(5), text(6)},
       .transferred = 5},
      {.database = 36,
       .name = "ORA",
       .format = {no, length, {4}, no},
       .infoNumbers = 4,
       .totalSets = {4, 4},
       .recordCounts = {3},
       .fields = {title(2), flags(3), text(4)},
       .transferred = 3},
      {.database = 37,
       .name = "GRM",
       .formatItem = 7,
       .format = {no, length, {4}, no},
       .infoNumbers = 4,
       .totalSets = {3, 3},
       .recordCounts = {profile.groups},
       .mostRecords = 99,
       .fields = {title(2), flags(3), text(4)},
       .transferred = 3},
      {.database = 38,
       .name = "OPE",
       .formatItem = 4,
       .format = {no, length, {4}, {16}, yes, yes, yes, yes, yes},
       .totalSets = {54, 54},
       .recordCounts = {profile.operators},
       .mostRecords = 99,
       .fields = {title(2), text(3), flags(4), number(5), number(6), number(7), number(8), number(9)}},
      {.database = 39,
       .name = "CCI",
       .formatItem = 10,
       .format = {no, length, yes, {16}, money, yes, yes, yes, yes, yes, bits, yes, yes, yes, no},
       .totalSets = {26, 26, 8},
       .recordCounts = {profile.accounts},
       .mostRecords = 500,
       .fields = {title(2), unlimitedText(3), text(4), amount(5), number(6), number(7), number(8), number(9),
                  number(10), flags(11), unlimitedText(12), unlimitedText(13), unlimitedText(14), unlimitedText(15)},
       .state = {{Content::Amount}, anyText, anyText, anyText, anyText, anyText, {Content::Amount}, anyText}},
      {.database = 40,
       .name = "PRM",
       .formatItem = 5,
       .format = {{0, 0, 3}, length, yes, yes, yes, bits, yes, yes, yes, yes,
                  yes,       yes,    yes, yes, yes, yes,  no,  no,  no,  no},
       .totalSets = {10, 10},
       .recordCounts = profile.promotions,
       .infoTypes = 20,
       .fields = {title(2),   unlimitedText(3), unlimitedText(4), unlimitedText(5),  flags(6),
                  number(7),  number(8),        number(9),        number(10),        number(11),
                  number(12), number(13),       number(14),       unlimitedText(15), unlimitedText(16),
                  anyText,    anyText,          anyText,          anyText,           anyText,
                  anyText}},
      {.database = 41,
       .name = "TIK",
       .format = {no, length, yes, {6}, {4}, {16}, {16}, no, no},
       .totalSets = {28, 28},
       .recordCounts = {profile.tickets},
       .fields = {title(2), number(3), amount(4), flags(5), text(6), text(7), text(8), text(9)}},
      {.database = 43,
       .name = "PIA",
       .formatItem = 11,
       .format = {yes, yes, length, yes, yes, yes, yes, yes, yes, yes, length, no, no, no, no},
       .totalSets = {0, 0},
       .recordCounts = {accessKeys},
       .mostRecords = 500,
       .fields = {number(1), unlimitedText(2), title(3), number(4), number(5), unlimitedText(6), unlimitedText(7),
                  number(8), number(9), number(10), text(11), anyText, anyText, anyText, anyText}},
      {.database = 44,
       .name = "TAS",
       .formatItem = 12,
       .format = {yes, yes, length, yes, yes, yes, yes, yes, yes, yes, length, yes, yes, no, no, no, no},
       .totalSets = {0, 0},
       .recordCounts = {touchKeys},
       .mostRecords = 1100,
       .fields = {number(1), unlimitedText(2), title(3), number(4), number(5), unlimitedText(6), unlimitedText(7),
                  number(8), number(9), number(10), text(11), number(12), number(13), anyText, anyText, anyText}},
  };
}

}  // namespace simulator
