#pragma once

#include <QString>
#include <array>
#include <limits>
#include <span>

#include "plu_manager/texts.h"

namespace plu_manager {

// For each counter the length of its value and of its quantity; both 0: a PLU does not keep it.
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
  bool isOptional;  // 0 means that PLUs do not have it
  bool isFloat = false;
  int mostSaved = std::numeric_limits<qint16>::max();  // a save file has no place for more of it in each PLU
};

struct PeriodSet {
  PeriodLengths Structure::*lengths;
  Words caption;
  int offset;
};

// Both in the order in which they travel and are shown.
std::span<const StructureField> structureFields();
std::span<const PeriodSet> periodSets();

// In the order of their pairs of lengths. Every PLU keeps the first.
inline constexpr std::array<Words, 6> counters{{{"Venduto", "Sold"},
                                                {"Bonifico"},
                                                {"Sconto", "Discount"},
                                                {"Maggiorazione", "Add On"},
                                                {"Storno", "Refound"},
                                                {"Reso Merce", "Returned merchandise"}}};

// What a register is formatted with to take the PLUs of a file: one price list, no HALO and LALO, whole counters.
Structure structureToRestore(Structure saved);

}  // namespace plu_manager
