#pragma once

#include "configurator/settings/parameter.h"

// The identifiers of a register's parameters that several tests name. Each kind numbers its own.
namespace configurator::testing::parameters {

// Texts. The lines of a receipt are counted from 1.
constexpr int headerLine(int line) {
  return 81 + line;
}
constexpr int courtesyLine(int line) {
  return 101 + line;
}
constexpr int recyclingLine(int line) {
  return 147 + line;
}
constexpr int preBillLine(int line) {
  return 166 + line;
}
constexpr int additionalLine(int line) {  // of a register whose header has 7 lines
  return 156 + line;
}
inline constexpr int shopName = headerLine(1);
inline constexpr int taxNumberOfShortHeader = headerLine(7);
inline constexpr int taxNumberOfLongHeader = headerLine(15);
inline constexpr int christmasLine = 9;  // the first line of the message for that holiday
inline constexpr int cash = 81;
inline constexpr int allowance = 122;
inline constexpr int descriptiveLine = 170;  // the first of ten

// Numbers.
constexpr int headerLogo(int line) {
  return 195 + line;
}
constexpr int courtesyLogo(int line) {
  return 275 + line;
}
inline constexpr int duplicateLines = 356;
inline constexpr int machineFont = 358;
inline constexpr int priceInScaleCode = 359;
inline constexpr int weightInScaleCode = 360;
inline constexpr int addMode = 361;
inline constexpr int hostProtocol = 362;
inline constexpr int paperSize = 363;
inline constexpr int dateOrder = 540;
inline constexpr int timeFormat = 541;
inline constexpr int vatSummary = 542;
inline constexpr int rounding = 543;
inline constexpr int multipleReceipt = 544;

// Values of dateOrder: what a date begins with.
inline constexpr auto dayFirst = "0", monthFirst = "1", yearFirst = "2";

// Dates.
inline constexpr int christmasBegins = 1;
inline constexpr int christmasEnds = 10;

// Flags.
inline constexpr int christmasIsPrinted = 2;
inline constexpr int reportStyle = 112;  // the second style of reports, which younger registers abroad always have

// Totalizers, besides those that number documents.
inline constexpr int greatestChange = 1;
inline constexpr int stampAmount = 4;

// The register reports how many lines the header of its receipts has: "7" or "15". Additional lines have identifiers of
// their own if the header has 7 lines, and belong to the header if it has 15. The last line of the header has the tax
// number.
inline constexpr int receiptHeaderLineCount = 7;
inline constexpr auto shortHeader = "7";
inline constexpr auto longHeader = "15";

}  // namespace configurator::testing::parameters
