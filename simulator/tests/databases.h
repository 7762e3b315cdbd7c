#pragma once

// The number by which Register finds a database. It opens the database's commands too: 32 in 3213.
namespace simulator::databases {

inline constexpr int internalPlu = 30;
inline constexpr int barCodePlu = 31;
inline constexpr int departments = 32;
inline constexpr int payments = 33;
inline constexpr int vatRates = 34;
inline constexpr int discounts = 35;
inline constexpr int hourBands = 36;
inline constexpr int merchandiseGroups = 37;
inline constexpr int operators = 38;
inline constexpr int customerAccounts = 39;
inline constexpr int promotions = 40;
inline constexpr int tickets = 41;
inline constexpr int accessKeys = 43;
inline constexpr int touchKeys = 44;

}  // namespace simulator::databases
