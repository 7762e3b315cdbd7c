#pragma once

#include <QString>
#include <optional>

#include "devices/controls.h"

namespace configurator {

// Each kind numbers its parameters by itself: flag 1 and number 1 have nothing in common.
using ParameterKind = devices::ParameterControl::Kind;

// One of the register's single settings, wherever it is kept.
struct Parameter {
  static constexpr int Missing = 3;   // the register has no such parameter
  static constexpr int ReadOnly = 5;  // it tells the value, and is not sent one

  QString value{};               // an amount has "," as its decimal sign
  int code = Missing;            // the register's answer to the query, or to the read that failed
  bool hasValue = false;         // a value was read
  std::optional<int> minimum{};  // of a number
  std::optional<int> maximum{};  // of a number; a text's greatest length; a totalizer's digits

  bool isReadable() const { return code == 0 || code == ReadOnly; }
  bool isOffered() const { return code == 0 && hasValue; }
  bool isAbsent() const { return code == Missing || (code == 0 && !hasValue); }  // also when a file's code is no number
};

struct IdRange {
  int first, last;
  constexpr bool contains(int id) const { return id >= first && id <= last; }
};
inline constexpr IdRange preBillLines{167, 169};  // among the texts

// The totalizers that number the documents of a shop.
namespace documents {
inline constexpr int receipt = 2, invoice = 3, otherInvoice = 5;
constexpr bool isNumber(int id) {
  return id == receipt || id == invoice || id == otherInvoice;
}
}  // namespace documents

// The totalizers that the register itself counts, which no window shows.
inline constexpr IdRange countedTotals{6, 49};

QString amountText(double amount);  // "0,5", "1200"
// A stored date has the day first; some registers are set to show the month first. Turns either into the other.
QString dayMonthSwapped(const QString& date);

}  // namespace configurator
