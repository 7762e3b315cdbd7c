#pragma once

#include <QStringList>
#include <span>

#include "configurator/databases/engine/format.h"

// What the user may choose of the format of a bar-code PLU database that is still empty.
namespace configurator {

struct ChosenFormat {
  Format format{};         // the numbers of the file's header and of its validity record
  bool withStock = false;  // the stock is among the choices
  bool isSaved = false;
  QString descriptive{};  // the choices as the history has them
  QString daily{};
  QString periodic{};
};

struct FormatChoice {
  enum class Group { Descriptive, Daily, Periodic };
  // 0 where it is offered, then the others.
  struct Values {
    int from, to;
    bool zero = false;
    int step = 1;
  };

  Text caption;
  Group group;
  int number;  // from 1: among the format numbers if it is descriptive, else among those about the totals
  Values values;
  int (*shown)(int stored) = nullptr;  // in place of a stored value

  QStringList entries() const;
  bool isOffered(const ChosenFormat& chosen) const;
  QString current(const Format& format) const;  // need not be among the entries
};
std::span<const FormatChoice> formatChoices();

// Takes an entry for each choice. False, and nothing is stored, when one that is offered has none.
[[nodiscard]] bool storeChoices(ChosenFormat& chosen, const QStringList& entries);

}  // namespace configurator
