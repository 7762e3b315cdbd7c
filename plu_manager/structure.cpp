#include "plu_manager/structure.h"

#include <algorithm>

#include "platform/numbers.h"

namespace plu_manager {
namespace {

using S = StrutturaDba;

// clang-format off
constexpr StructureField fields[] = {
    //                         caption                                                offset optional float saved
    {&S::Decimali,             {"Decimali", "Decimal"},                               138,   true},
    {&S::LunghezzaDescrizione, {"Lunghezza per descrizione", "Len. for description"}, 140,   false},
    {&S::ListiniTrattati,      {"Listini Trattati", "'Listini' Managed"},             142,   false,   false, 1},
    {&S::LunghezzaPrezzo,      {"Lunghezza Prezzo", "Price length"},                  144,   false},
    {&S::LinkReparti,          {"Link Reparti", "Link Department"},                   146,   false},
    {&S::LinkLogo,             {"Link Logo"},                                         148,   true,    false, 0},
    {&S::LinkPromo,            {"Link PROMO"},                                        150,   true,    false, 0},
    {&S::Flag,                 {"Flag"},                                              152,   true,    true,  0},
    {&S::LunghezzaHalo,        {"Lunghezza HALO", "Length HALO"},                     156,   true,    false, 0},
    {&S::LunghezzaLalo,        {"Lunghezza LALO", "Length LALO"},                     158,   true,    false, 0},
};
// clang-format on

constexpr PeriodSet sets[] = {
    {&S::Periodico1, {"Valori per Periodico 1", "Value for 'Periodico' 1"}, 160},
    {&S::Periodico2, {"Valori per Periodico 2", "Value for 'Periodico' 2"}, 204},
};

}  // namespace

std::span<const StructureField> structureFields() {
  return fields;
}

std::span<const PeriodSet> periodSets() {
  return sets;
}

StrutturaDba structureToRestore(StrutturaDba saved) {
  saved.ListiniTrattati = 1;
  saved.LunghezzaHalo = saved.LunghezzaLalo = 0;
  for (const PeriodSet& set : sets) {
    LunghezzePeriodico& lengths = saved.*set.lengths;
    for (std::size_t counter = 1; counter < counters.size(); ++counter) {
      if (lengths[2 * counter] < 1)
        lengths[2 * counter] = lengths[2 * counter + 1] = 0;
    }
    std::fill(lengths.begin() + 2 * counters.size(), lengths.end(), qint16{0});
  }
  return saved;
}

}  // namespace plu_manager
