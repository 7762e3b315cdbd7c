#include "configurator/databases/barcodes/plu.h"

#include "configurator/databases/barcodes/plufiles.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {

CodeType PluKey::codeType() const {
  return static_cast<CodeType>(platform::leadingInteger(type));
}

bool PluKey::hasCode() const {
  return !platform::trimBlanks(code).isEmpty() && !(isDataMatrix() && code == codePlaceholder);
}

CodeFault typedCodeFault(const BarCode& typed, common::Language language) {
  const CodeFault fault = checkBarCode(typed.code, typed.type, language);
  return fault != CodeFault::None ? fault : storageFault(typed);
}

CodeFault storageFault(const BarCode& code) {
  if (code.code.size() > PluFiles::maxCodeLength(code.type))
    return CodeFault::Length;
  return platform::fitsAnsi(code.code) ? CodeFault::None : CodeFault::Character;
}

}  // namespace configurator
