#pragma once

#include <QString>
#include <array>
#include <limits>
#include <span>

#include "plu_manager/texts.h"

namespace plu_manager {

// Two numbers for each counter of a PLU: the length of its value and the length of its quantity. Both are 0 if the PLUs
// do not have this counter.
using PeriodLengths = std::array<qint16, 22>;

// The fields that every PLU of the database has, as the dealer chose them when he formatted it.
struct Structure {
  QString identifier;  // blank when the register formatted itself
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
  PeriodLengths firstPeriod{};
  PeriodLengths secondPeriod{};

  bool isInitialised() const { return descriptionLength != 0; }
  bool operator==(const Structure&) const = default;
};

struct StructureField {
  qint16 Structure::*number;
  Words caption;
  int offset;       // in the save file's structure record
  bool isOptional;  // 0 means that PLUs lack this field
  bool isFloat = false;
  int mostSaved = std::numeric_limits<qint16>::max();  // how much of the field a save file can hold for each PLU
};

struct PeriodSet {
  PeriodLengths Structure::*lengths;
  Words caption;
  int offset;
};

// Both lists have the order in which the fields are transferred and shown.
std::span<const StructureField> structureFields();
std::span<const PeriodSet> periodSets();

// The captions of the counters, in the order of PeriodLengths. Every PLU keeps the first counter; the others are
// optional.
inline constexpr std::array<Words, 6> counters{{{"Venduto", "Sold"},
                                                {"Bonifico"},
                                                {"Sconto", "Discount"},
                                                {"Maggiorazione", "Add On"},
                                                {"Storno", "Refound"},
                                                {"Reso Merce", "Returned merchandise"}}};

// Returns the format that is sent to the register before the PLUs of a save file. This is the saved format, but with
// one price list and without HALO and LALO. Of the optional counters, only those in `counters` that keep a value
// remain.
Structure restorableStructure(Structure saved);

}  // namespace plu_manager
