#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// 0 when a file of this format fits a register of the other, else the number of the first item that does not.
int compareFormats(const Database& database, const Format& file, const Format& ecr);

// What the open configuration's file holds and a register of that format would refuse or drop: a longer text, a price
// beyond its lists, cents. Nothing when all of it fits, whatever the file has room for.
struct Excess {
  Address address;
  const Field& field;
  QString text;
};
std::optional<Excess> findExcess(Session& session, const Database& database, const Format& ecr);

}  // namespace configurator
