#include "configurator/databases/barcodes/plu.h"

#include "configurator/core/messages.h"
#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/settings/faults.h"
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

CodeFault typedCodeFault(const BarCode& barCode, common::Language language) {
  const CodeFault fault = checkBarCode(barCode.code, barCode.type, language);
  return fault != CodeFault::None ? fault : storageFault(barCode);
}

CodeFault storageFault(const BarCode& barCode) {
  if (barCode.code.size() > PluFiles::maxCodeLength(barCode.type))
    return CodeFault::Length;
  const bool hasLineEnd = barCode.code.contains(u'\n') || barCode.code.contains(u'\r');
  return platform::fitsAnsi(barCode.code) && !hasLineEnd ? CodeFault::None : CodeFault::Character;
}

QString reasonFor(const Session& session, CodeFault fault, const BarCode& barCode) {
  if (fault != CodeFault::Character)
    return session.texts.trimmed(fault == CodeFault::Length ? words::wrongLengthOrType : words::notForThisModel);
  const QChar character = findForbiddenCharacter(barCode);
  return faults::badCharacter(session, character.isNull() ? barCode.code : QString(character));
}

}  // namespace configurator
