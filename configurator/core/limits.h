#pragma once

#include <functional>
#include <optional>

#include "configurator/core/session.h"

namespace configurator {

// The numbers of the register's databases: those in devices::Database, and others that devices::Database does not name.
namespace db {
using enum devices::Database;
inline constexpr devices::Database Operators{38}, CustomerAccounts{39}, Promotions{40}, Tickets{41}, AccessKeys{43},
    TouchKeys{44};
}  // namespace db

// The register reports the sizes of a database as a list of numbers. For departments, the list begins with the number
// of records, the number of prices and the length of the descriptions. FormatItem says at which positions in the list
// these sizes are. Positions count from 0.
struct FormatItem {
  static constexpr int notReported = -1;

  devices::Database database;
  int number;                         // the number that queryDatabaseSizes() needs to ask for the list
  int numberOfCounts;                 // how many numbers at the beginning of the list are record counts
  int lengthIndex = notReported;      // position of the length of the descriptions
  int priceCountIndex = notReported;  // position of the number of prices
};
// clang-format off
inline constexpr FormatItem formatItems[] = {
    {db::Departments, 1, 1, 2, 1},    {db::InternalPlu, 2, 1, 2, 1}, {db::Payments, 3, 0, 0},
    {db::Operators, 4, 1, 1},         {db::Promotions, 5, 0, 1},     {db::Discounts, 6, 4, 4},
    {db::MerchandiseGroups, 7, 1, 1}, {db::VatRates, 8, 0, 0},       {db::CustomerAccounts, 10, 1, 1},
    {db::AccessKeys, 11, 1},          {db::TouchKeys, 12, 1},
};
// clang-format on

// Both functions ask the linked register for limits and store them in session.limits: the first reads
// minDescriptionLengths, the second all others. They throw NoAnswerError if the register does not answer.
void queryMinDescriptionLengths(Session& session);
void readRegisterLimits(Session& session);

// Asks the register for the sizes of one database, for example its number of records. `itemNumber` selects the
// database, see formatItems. From field 5 on, the answer has four fields for each size: identifier, value, lowest and
// highest value. Every register has departments, so a register that refuses item 1, the sizes of the departments, does
// not support this query at all.
devices::Answer queryDatabaseSizes(Session& session, int itemNumber);

// Whether the register answers questions about its databases at the moment. It is asked for its departments, which
// every register has. At a register that refuses, somebody may be selling.
bool answersAboutDatabases(Session& session);

// Sets the fewest characters that the descriptions in each database must have. With a limit of 5, editors refuse
// "WINE". readLimit() reads the limit of one database from the register or from a file. nullopt: there is no limit.
using LimitReader = std::function<std::optional<QString>(int itemNumber, int sizeIndex)>;
void setMinDescriptionLengths(Session& session, const char* routine, const LimitReader& readLimit);

}  // namespace configurator
