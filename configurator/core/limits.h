#pragma once

#include <functional>
#include <optional>

#include "configurator/core/session.h"

namespace configurator {

// The numbers of the register's databases: those in devices::Database, and newer ones that it does not name.
namespace db {
using enum devices::Database;
inline constexpr devices::Database OPE{38}, CCI{39}, PRM{40}, TIK{41}, PIA{43}, TAS{44};
}  // namespace db

// Tells where the sizes of a database stand among a register's formats. The formats have one list of numbers, called a
// format item, for each database. Positions in this list count from 0.
struct FormatItem {
  static constexpr int notTold = -1;

  devices::Database database;
  int item;
  int counts;            // how many numbers at its beginning are record counts: none, one, or one for each type
  int length = notTold;  // which number is the length of the descriptions
  int prices = notTold;  // which number is the number of prices
};
// clang-format off
inline constexpr FormatItem formatItems[] = {
    {db::REP,  1, 1, 2, 1}, {db::PIN,  2, 1, 2, 1}, {db::PAY,  3, 0, 0}, {db::OPE,  4, 1, 1},
    {db::PRM,  5, 0, 1},    {db::SCM,  6, 4, 4},    {db::GRM,  7, 1, 1}, {db::IVA,  8, 0, 0},
    {db::CCI, 10, 1, 1},    {db::PIA, 11, 1},       {db::TAS, 12, 1},
};
// clang-format on

// Both throw Silence if the register does not answer.
void readDescriptionLimits(Session& session);
void readRegisterLimits(Session& session);

// Asks the register for one format item. The numbers of the item begin at field 5 of the answer, with four fields each:
// identifier, value, lowest and highest value. A register without formats refuses item 1.
devices::Answer askFormat(Session& session, int formatItem);

// Sets for each database how many characters a description must have at least: the lowest length that the database's
// format allows. lowest() reads this length from the register or from a file; nullopt: the format does not tell it, so
// there is no limit.
using LowestValue = std::function<std::optional<QString>(int formatItem, int number)>;
void setDescriptionLimits(Session& session, const char* routine, const LowestValue& lowest);

}  // namespace configurator
