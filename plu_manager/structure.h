#pragma once

#include <QString>
#include <array>
#include <limits>
#include <span>

#include "plu_manager/texts.h"

namespace plu_manager {

// Two numbers for each counter of a PLU: the length of its value and the length of its quantity. Both are 0 if the PLUs
// do not have this counter.
using CounterLengths = std::array<qint16, 22>;

// The format of the database: which fields every PLU has, and how long these fields are.
struct Structure {
  QString identifier;  // blank if the register has formatted the database itself
  qint16 decimals = 0;
  qint16 descriptionLength = 0;
  qint16 priceLists = 0;
  qint16 priceLength = 0;
  qint16 departmentLink = 0;
  qint16 logoLink = 0;
  qint16 promotionLink = 0;
  qint16 flags = 0;
  qint16 haloLength = 0;
  qint16 laloLength = 0;
  CounterLengths firstPeriod{};
  CounterLengths secondPeriod{};

  bool isInitialised() const { return descriptionLength != 0; }
  bool operator==(const Structure&) const = default;
};

struct StructureField {
  qint16 Structure::*number;
  Words caption;
  int offset;       // in the PLU file's record that describes the fields
  bool isOptional;  // 0 means that PLUs lack this field
  bool isFloat = false;
  int maxSaved = std::numeric_limits<qint16>::max();  // how much of the field a PLU file can hold for each PLU
};

struct PeriodCounterSet {
  CounterLengths Structure::*lengths;
  Words caption;
  int offset;
};

// structureFields() returns the fields of a `Structure` except the counters, and periodCounterSets() the counters of
// both periods. They are transferred and shown in this order.
std::span<const StructureField> structureFields();
std::span<const PeriodCounterSet> periodCounterSets();

// The captions of a PLU's counters, in the order in which CounterLengths has the lengths of the counters. The first
// counter is obligatory, the others are optional.
inline constexpr std::array<Words, 6> counterCaptions{{{"Venduto", "Sold"},
                                                       {"Bonifico"},
                                                       {"Sconto", "Discount"},
                                                       {"Maggiorazione", "Add On"},
                                                       {"Storno", "Refound"},
                                                       {"Reso Merce", "Returned merchandise"}}};

// Returns the format that the register gets before a PLU file is restored. This is the format in the file, but with one
// price list, without HALO and LALO, and without the counters that counterCaptions lacks. An optional counter is also
// left out if the length of its value is less than 1.
Structure reducedForRestore(Structure structure);

}  // namespace plu_manager
