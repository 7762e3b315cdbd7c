#pragma once

#include <functional>
#include <optional>

#include "configurator/core/session.h"

// The sizes and limits that the linked register tells. Without an answer, Silence is thrown.
namespace configurator {

// The register's databases. The device control does not know the younger ones.
namespace db {
using enum devices::Database;
inline constexpr devices::Database OPE{38}, CCI{39}, PRM{40}, TIK{41}, PIA{43}, TAS{44};
}  // namespace db

// Where the formats have the sizes of a database: an item for each, whose numbers count from 0.
struct FormatItem {
  static constexpr int notTold = -1;

  devices::Database database;
  int item;
  int counts;            // so many numbers of records begin it: one, or one for each type
  int length = notTold;  // of its descriptions
  int prices = notTold;
};
// clang-format off
inline constexpr FormatItem formatItems[] = {
    {db::REP,  1, 1, 2, 1}, {db::PIN,  2, 1, 2, 1}, {db::PAY,  3, 0, 0}, {db::OPE,  4, 1, 1},
    {db::PRM,  5, 0, 1},    {db::SCM,  6, 4, 4},    {db::GRM,  7, 1, 1}, {db::IVA,  8, 0, 0},
    {db::CCI, 10, 1, 1},    {db::PIA, 11, 1},       {db::TAS, 12, 1},
};
// clang-format on

void readDescriptionLimits(Session& session);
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
