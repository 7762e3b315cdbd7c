#pragma once

#include "configurator/databases/descriptions/contents.h"

// What departments and articles have in common.
namespace configurator::contents {

constexpr Kept price(int list) {
  constexpr int priceLists = 3;
  return {priceLists, list};
}

// A younger field, whose format number tells its width.
constexpr Kept width(int formatNumber, int most) {
  return {formatNumber, 1, most};
}

// clang-format off
inline constexpr TotalNumbers salesTotals[] = {
    {sumOf(Text{208}, ": "), 2, Listed::Always},  // sold
    {sumOf(Text{147}, ": "), 2},                  // transfers
    {sumOf(Text{854}), 2},                        // percentage discounts
    {sumOf(Text{855}), 2},                        // absolute discounts
    {sumOf(Text{856}), 2},                        // percentage mark-ups
    {sumOf(Text{857}), 2},                        // absolute mark-ups
    {sumOf(Text{858}), 2},                        // returned goods
    {sumOf(Text{859}), 2},                        // voids
    {sumOf(Text{860}), 2},                        // invoices
    {sumOf(Text{861}), 2},                        // receipts
    {sumOf(Text{862})},                           // customer accounts
    {sumOf(Text{863})},                           // other documents
    {sumOf(Text{864}, "  : "), 2},                // gifts
};

inline constexpr Comparison salesComparisons[] = {
    {Comparison::What::Count, 0, 1},
    {Comparison::What::FormatNumber, 9, 5},   // HALO
    {Comparison::What::FormatNumber, 10, 6},  // LALO
    {Comparison::What::FormatNumber, 4, 7},   // digits of an amount
};
// clang-format on

template <std::size_t count>
constexpr auto afterSalesTotals(const TotalNumbers (&own)[count]) {
  std::array<TotalNumbers, std::size(salesTotals) + count> totals{};
  std::ranges::copy(own, std::ranges::copy(salesTotals, totals.begin()).out);
  return totals;
}

// Internal and bar-code PLUs count alike.
inline constexpr TotalNumbers articlesOwnTotals[] = {
    {sumOf(Text{702}, "A  : "), 2},  //
    {sumOf(Text{702}, "B  : "), 2}, {sumOf(Text{702}, "C  : "), 2},
    {sumOf(Text{702}, "D  : ")},    {sumOf(Text{702}, "E  : ")},
};
inline constexpr auto articleTotalSet = afterSalesTotals(articlesOwnTotals);
inline constexpr auto articleTotals = twice(articleTotalSet, Text{853});

}  // namespace configurator::contents
