#pragma once

#include <QString>
#include <functional>

#include "common/settings.h"
#include "configurator/core/log.h"

namespace configurator {

// The kinds of bar codes, by the number that the register knows them by.
enum class CodeType : int {
  None = 0,
  Ean13 = 1,
  Ean8 = 2,
  UpcA = 3,
  UpcE = 4,
  Pharmacy = 5,
  Code39 = 6,
  Scales = 7,
  DataMatrix = 15,
};

struct BarCode {
  QString code;
  CodeType type = CodeType::None;  // none: nothing that a PLU can have
};

// Two flags of the register decide what some codes mean, here the open configuration's or the linked register's own.
inline constexpr int pharmacyFlag = 56;
inline constexpr int scalesFlag = 57;
using FlagReader = std::function<bool(int flag)>;

// Reads a code as the reader delivers it, with the letter for its kind in front.
BarCode readBarCode(const QString& scanned, const FlagReader& isSet);
// The same for one that came through the keyboard; what is no code goes to the trace file.
BarCode readTypedBarCode(Log& log, const QString& scanned, const FlagReader& isSet);

// What is wrong with a code that the user typed for a new PLU.
enum class CodeFault { None, Length, Character, Language };
CodeFault faultOf(const QString& code, CodeType type, common::Language language);

// No reader delivers such a code, but one that a spreadsheet has rounded is mostly of that kind. Of UPC E a PLU has
// seven digits, which may lack this one.
bool hasWrongCheckDigit(const BarCode& code);

}  // namespace configurator
