#pragma once

#include "configurator/databases/descriptions/contents.h"

// What departments and PLUs have in common.
namespace configurator::contents {

inline constexpr int priceCountPosition = 3;  // which number of a database's format is the number of prices

inline constexpr Content salesDescription = description.with(&Content::check, checkSalesDescription);

constexpr Availability price(int priceList) {
  return {priceCountPosition, priceList};
}

// clang-format off
inline constexpr TotalNumbers salesTotals[] = {
    {amountCaption(Text{208}, ": "), 2, DisplayRule::Always},  // sold
    {amountCaption(Text{147}, ": "), 2},                       // transfers
    {amountCaption(Text{854}), 2},                             // percentage discounts
    {amountCaption(Text{855}), 2},                             // absolute discounts
    {amountCaption(Text{856}), 2},                             // percentage mark-ups
    {amountCaption(Text{857}), 2},                             // absolute mark-ups
    {amountCaption(Text{858}), 2},                             // returned goods
    {amountCaption(Text{859}), 2},                             // voids
    {amountCaption(Text{860}), 2},                             // invoices
    {amountCaption(Text{861}), 2},                             // receipts
    {amountCaption(Text{862})},                                // customer accounts
    {amountCaption(Text{863})},                                // other documents
    {amountCaption(Text{864}, "  : "), 2},                     // gifts
};

inline constexpr Comparison salesComparisons[] = {
    {Comparison::Kind::Count, 0, 1},
    {Comparison::Kind::FormatNumber, 9, 5},   // HALO
    {Comparison::Kind::FormatNumber, 10, 6},  // LALO
    {Comparison::Kind::FormatNumber, 4, 7},   // digits of an amount
};
// clang-format on

// The sizes that the format of a PLU database lists, such as the length of the description. Internal and bar-code PLUs
// have the same list, except for the caption of the link to a department. The caller passes this caption.
constexpr auto numbersInPluFormat(Text departmentLinkCaption) {
  using enum DisplayRule;
  // clang-format off
  return std::to_array<FormatNumber>({
      {{Text{250}}, 1, Always},      // 1 decimals
      {{Text{697}}, 3, Always},      // 2 length of the description
      {{Text{846}}, 2, Always},      // 3 prices
      {{Text{847}}, 4, Always},      // 4 digits of an amount
      {{Text{177}}, 6},              // 5 logo
      {{Text{157}}, 7},              // 6 promotion number
      {{departmentLinkCaption}, 5},  // 7 department
      {{Text{163}}, 8, Always},      // 8 flags
      {{Text{849}}, 9},              // 9 HALO
      {{Text{850}}, 10},             // 10 LALO
      {{Text{156}}, 11},             // 11 promotion type
      {{Text{158}}, 12},             // 12 recycling fee
      {{Text{159}}, 14},             // 13 discount type
      {{Text{160}}, 15},             // 14 discount number
      {{Text{851}}, 16},             // 15 mark-up type
      {{Text{852}}, 17},             // 16 mark-up number
      {{"Stock"}, 13},               // 17
  });
  // clang-format on
}

inline constexpr TotalNumbers pluOwnTotals[] = {
    {amountCaption(Text{702}, "A  : "), 2},  //
    {amountCaption(Text{702}, "B  : "), 2}, {amountCaption(Text{702}, "C  : "), 2},
    {amountCaption(Text{702}, "D  : ")},    {amountCaption(Text{702}, "E  : ")},
};
inline constexpr auto pluTotalSet = joined(salesTotals, pluOwnTotals);
inline constexpr auto pluTotals = bothSets(pluTotalSet, Text{853});

}  // namespace configurator::contents
