#include "plu_manager/structure.h"

#include <algorithm>

namespace plu_manager {
namespace {

// clang-format off
constexpr StructureField fields[] = {
    //                              caption                                                offset optional float saved
    {&Structure::decimals,          {"Decimali", "Decimal"},                               138,   true},
    {&Structure::descriptionLength, {"Lunghezza per descrizione", "Len. for description"}, 140,   false},
    {&Structure::priceLists,        {"Listini Trattati", "'Listini' Managed"},             142,   false,   false, 1},
    {&Structure::priceLength,       {"Lunghezza Prezzo", "Price length"},                  144,   false},
    {&Structure::departmentLink,    {"Link Reparti", "Link Department"},                   146,   false},
    {&Structure::logoLink,          {"Link Logo"},                                         148,   true,    false, 0},
    {&Structure::promotionLink,     {"Link PROMO"},                                        150,   true,    false, 0},
    {&Structure::flags,             {"Flag"},                                              152,   true,    true,  0},
    {&Structure::haloLength,        {"Lunghezza HALO", "Length HALO"},                     156,   true,    false, 0},
    {&Structure::laloLength,        {"Lunghezza LALO", "Length LALO"},                     158,   true,    false, 0},
};
// clang-format on

constexpr PeriodCounterSet counterSets[] = {
    {&Structure::firstPeriod, {"Valori per Periodico 1", "Value for 'Periodico' 1"}, 160},
    {&Structure::secondPeriod, {"Valori per Periodico 2", "Value for 'Periodico' 2"}, 204},
};

}  // namespace

std::span<const StructureField> structureFields() {
  return fields;
}

std::span<const PeriodCounterSet> periodCounterSets() {
  return counterSets;
}

Structure reducedForRestore(Structure structure) {
  structure.priceLists = 1;
  structure.haloLength = structure.laloLength = 0;
  for (const PeriodCounterSet& set : counterSets) {
    CounterLengths& lengths = structure.*set.lengths;
    for (std::size_t counter = 1; counter < counterCaptions.size(); ++counter) {
      if (lengths[2 * counter] < 1)
        lengths[2 * counter] = lengths[2 * counter + 1] = 0;
    }
    std::fill(lengths.begin() + 2 * counterCaptions.size(), lengths.end(), qint16{0});
  }
  return structure;
}

}  // namespace plu_manager
