#pragma once

#include <QString>
#include <functional>

#include "common/settings.h"
#include "configurator/core/log.h"

namespace configurator {

// The kinds of bar codes, with the register's numbers for them.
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
  CodeType type = CodeType::None;  // None: not a code that a PLU can have
};

// Two flags of the register. If scalesFlag is on, an EAN 13 code that begins with 2 comes from scales. If pharmacyFlag
// is on, a Code 39 with nine characters is a pharmacy code. A FlagReader reads such a flag from the register or from
// files.
inline constexpr int pharmacyFlag = 56;
inline constexpr int scalesFlag = 57;
using FlagReader = std::function<bool(int flag)>;

// Decodes what a bar-code reader delivers: a letter for the kind of code, then the code itself.
BarCode decodeBarCode(const QString& scannedText, const FlagReader& isSet);
// Like decodeBarCode(), for a code that came through the keyboard. A code of no known kind is noted in the trace file.
BarCode decodeBarCodeFromKeyboard(Log& log, const QString& scannedText, const FlagReader& isSet);

bool allowsOnlyDigits(CodeType type);
// Returns the code without the blanks around it, which a user or a list may have added. Code types that allow other
// characters than digits keep their blanks.
QString trimmedCode(const BarCode& barCode);

enum class CodeFault { None, Length, Character, UnsupportedType };
CodeFault checkBarCode(const QString& code, CodeType type, common::Language language);
QChar findForbiddenCharacter(const BarCode& barCode);  // the first one, or a null character

// Whether the check digit, the last digit of the code, is wrong. This reveals most codes that a spreadsheet has
// rounded, for example 8001234567897 to 8001230000000. Only EAN 13, EAN 8 and UPC A codes are checked. A UPC E code is
// not, because a PLU stores only seven digits of it, perhaps without the check digit.
bool hasWrongCheckDigit(const BarCode& barCode);

}  // namespace configurator
