#pragma once

#include <QStringList>
#include <span>

#include "configurator/databases/engine/format.h"

// While a bar-code PLU database is empty, the user can choose which fields its PLUs have, and the lengths of these
// fields.
namespace configurator {

struct ChosenFormat {
  Format format{};        // the numbers that the PLU file keeps in its first two records
  bool hasStock = false;  // whether the user can choose the digits of the stock
  bool isConfirmed = false;
  QString descriptiveHistoryLine{};  // the choices of each group, as the history lists them
  QString dailyHistoryLine{};
  QString periodicHistoryLine{};
};

struct FormatChoice {
  enum class Group { Descriptive, Daily, Periodic };
  struct Range {
    int min, max;
    bool allowsZero = false;  // whether 0 can be chosen, too
    int step = 1;
  };

  Text caption;
  Group group;
  // Position of the number that the user chooses, counted from 1: in Format::formatNumbers for the group Descriptive,
  // in Format::lengthsOfTotals for the other groups.
  int position;
  Range range;
  int (*toShownValue)(int stored) = nullptr;  // not null: converts the stored value into the one that is shown

  QStringList entries() const;
  bool isAvailable(const ChosenFormat& chosenFormat) const;
  QString shownValue(const Format& format) const;  // entries() may lack this value
};
std::span<const FormatChoice> formatChoices();

// Stores what the user has entered, one text for each choice. If he has left an available choice empty, returns false
// and stores nothing.
[[nodiscard]] bool storeChoices(ChosenFormat& chosenFormat, const QStringList& entries);

}  // namespace configurator
