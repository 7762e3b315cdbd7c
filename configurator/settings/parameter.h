#pragma once

#include <QString>
#include <optional>

#include "devices/controls.h"

namespace configurator {

// Each kind has its own numbering: flag 1 and number 1 are different parameters.
using ParameterKind = devices::ParameterControl::Kind;

// A parameter as it was read from the register, from a configuration or from a pen drive.
struct Parameter {
  static constexpr int Missing = 3;   // the register has no such parameter
  static constexpr int ReadOnly = 5;  // the value can be read, but not changed

  QString value{};     // an amount has "," as its decimal sign
  int code = Missing;  // result code of the register: 0, Missing, ReadOnly or another refusal
  bool hasValue = false;
  std::optional<int> minimum{};  // lowest value of a number
  std::optional<int> maximum{};  // highest value of a number, greatest length of a text, most digits of a totalizer

  bool isReadable() const { return code == 0 || code == ReadOnly; }
  bool isEditable() const { return code == 0 && hasValue; }
  // Whether the register lacks the parameter. In a file, blanks in place of the result code mean this, too. They are
  // read as code 0 without a value.
  bool isMissing() const { return code == Missing || (code == 0 && !hasValue); }
};

struct IdRange {
  int first, last;
  constexpr bool contains(int id) const { return id >= first && id <= last; }
};
inline constexpr IdRange preBillLineIds{167, 169};  // identifiers of texts

// Identifiers of the totalizers with the number of the last receipt and of the last invoice. If a register refuses the
// totalizer invoiceNumberId, an upload can send the invoice number as fallbackInvoiceNumberId instead.
namespace documents {
inline constexpr int receiptNumberId = 2, invoiceNumberId = 3, fallbackInvoiceNumberId = 5;
constexpr bool isDocumentTotalizer(int id) {
  return id == receiptNumberId || id == invoiceNumberId || id == fallbackInvoiceNumberId;
}
}  // namespace documents

// Identifiers of the totalizers that the register counts up while the shop sells. No window shows them.
inline constexpr IdRange salesTotalIds{6, 49};

QString withDecimalComma(double amount);  // "0,5", "1200"
// Turns "ddMM" into "MMdd" and back. Dates are stored with the day first. The user sees the month first if the date
// format of the register says so.
QString swapDayAndMonth(const QString& date);

}  // namespace configurator
