#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// 0 when a file of this format fits a register of the other, else the number of the first item that does not.
int compareFormats(const Database& database, const Format& file, const Format& ecr);

// Whether a register takes a text of a file as it stands: a name, cents, a price. The record has the register's format.
bool hasRoom(const RecordView& onRegister, const Format& file, const Field& field, const QString& text);

// The first text of the open configuration's file for which a register of that format has no room.
struct Excess {
  Address address;
  const Field& field;
  QString text;
};
std::optional<Excess> findExcess(Session& session, const Database& database, const Format& ecr);

}  // namespace configurator
