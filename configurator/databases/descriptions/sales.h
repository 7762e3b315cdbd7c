#pragma once

#include "configurator/databases/descriptions/contents.h"

// What departments and articles have in common.
namespace configurator::contents {

inline constexpr int priceLists = 3;  // which number of a database's format is the number of prices

constexpr Availability price(int priceList) {
  return {priceLists, priceList};
}

// clang-format off
inline constexpr TotalNumbers salesTotals[] = {
    {sumCaption(Text{208}, ": "), 2, Listed::Always},  // sold
    {sumCaption(Text{147}, ": "), 2},                  // transfers
    {sumCaption(Text{854}), 2},                        // percentage discounts
    {sumCaption(Text{855}), 2},                        // absolute discounts
    {sumCaption(Text{856}), 2},                        // percentage mark-ups
    {sumCaption(Text{857}), 2},                        // absolute mark-ups
    {sumCaption(Text{858}), 2},                        // returned goods
    {sumCaption(Text{859}), 2},                        // voids
    {sumCaption(Text{860}), 2},                        // invoices
    {sumCaption(Text{861}), 2},                        // receipts
    {sumCaption(Text{862})},                           // customer accounts
    {sumCaption(Text{863})},                           // other documents
    {sumCaption(Text{864}, "  : "), 2},                // gifts
};

inline constexpr Comparison salesComparisons[] = {
    {Comparison::What::Count, 0, 1},
    {Comparison::What::FormatNumber, 9, 5},   // HALO
    {Comparison::What::FormatNumber, 10, 6},  // LALO
    {Comparison::What::FormatNumber, 4, 7},   // digits of an amount
};
// clang-format on

// The sizes in the format of internal PLUs, such as the length of the description. Bar-code PLUs have the same sizes in
// the same order. Only the caption for the link to a department differs, so it is passed as `department`.
constexpr auto articleFormatNumbers(Text department) {
  using enum Listed;
  // clang-format off
  return std::to_array<FormatNumber>({
      {{Text{250}}, 1, Always},  // 1 decimals
      {{Text{697}}, 3, Always},  // 2 length of the description
      {{Text{846}}, 2, Always},  // 3 prices
      {{Text{847}}, 4, Always},  // 4 digits of an amount
      {{Text{177}}, 6},          // 5 logo
      {{Text{157}}, 7},          // 6 promotion kind
      {{department}, 5},         // 7 department
      {{Text{163}}, 8, Always},  // 8 flags
      {{Text{849}}, 9},          // 9 HALO
      {{Text{850}}, 10},         // 10 LALO
      {{Text{156}}, 11},         // 11 promotion form
      {{Text{158}}, 12},         // 12 recycling fee
      {{Text{159}}, 14},         // 13 discount form
      {{Text{160}}, 15},         // 14 discount kind
      {{Text{851}}, 16},         // 15 mark-up form
      {{Text{852}}, 17},         // 16 mark-up kind
      {{"Stock"}, 13},           // 17
  });
  // clang-format on
}

inline constexpr TotalNumbers articlesOwnTotals[] = {
    {sumCaption(Text{702}, "A  : "), 2},  //
    {sumCaption(Text{702}, "B  : "), 2}, {sumCaption(Text{702}, "C  : "), 2},
    {sumCaption(Text{702}, "D  : ")},    {sumCaption(Text{702}, "E  : ")},
};
inline constexpr auto articleTotalSet = joined(salesTotals, articlesOwnTotals);
inline constexpr auto articleTotals = twice(articleTotalSet, Text{853});

}  // namespace configurator::contents
