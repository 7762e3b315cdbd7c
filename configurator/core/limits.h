#pragma once

#include <functional>
#include <optional>

#include "configurator/core/session.h"

// The sizes and limits that the linked register tells. Without an answer, Silence is thrown.
namespace configurator {

// The places in DimensioniDb.
namespace dimension {
enum Place : std::size_t { departments = 24, vatLinks = 25, merchandiseGroups = 26, internalPlus = 27 };
}

// The register's databases. The device control does not know the younger ones.
namespace db {
using enum devices::Database;
inline constexpr devices::Database OPE{38}, CCI{39}, PRM{40}, TIK{41}, PIA{43};
}  // namespace db

void EstraiLimitiDescrittoriCom(Session& session);
void readRegisterLimits(Session& session);

// What the databases are formatted with comes in items, one for each of them. The numbers of an item follow each other
// from field 5 on, with four fields each: identifier, value, lowest and highest value. A register without formats
// refuses the first item.
devices::Answer askFormat(Session& session, int formatItem);

// Takes the least length of every database's descriptions from the formats, wherever they are kept: it is the lowest
// value of a number of an item, counted from 0. None: the item does not have it.
using LowestValue = std::function<std::optional<QString>(int formatItem, int number)>;
void setDescriptionLimits(Session& session, const char* routine, const LowestValue& lowest);

}  // namespace configurator
