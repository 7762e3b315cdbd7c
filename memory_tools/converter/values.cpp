#include "memory_tools/converter/values.h"

#include "memory_tools/image/image.h"

namespace memory_tools {
namespace {

constexpr int keyCount = 96;
constexpr int departmentLength = 48;
constexpr int departmentOffset = 31;

std::optional<int> byteAt(const QString& value, int index) {
  const QString digits = value.mid(2 * index, 2);
  if (digits.size() < 2 || !hasOnlyHexDigits(digits))
    return {};
  return digits.toInt(nullptr, 16);
}

std::optional<QString> convertKeyCodes(const QString& keyCodes, int (*newCode)(int)) {
  QString result;
  for (int key = 0; key < keyCount; ++key) {
    const std::optional<int> code = byteAt(keyCodes, key);
    if (!code)
      return {};
    result += hexByte(newCode(*code));
  }
  return result;
}

// Returns the code that a key function has in the newer firmware. The codes from 77 on became seven higher, except 78,
// which stayed the same.
int codeAfterSevenNewFunctions(int code) {
  return code == 77 || code > 78 ? code + 7 : code;
}

int codeAfterOneNewFunction(int code) {
  return code > 84 ? code + 1 : code;
}

QString hexField(const QString& text, int length) {
  return hexText(text).leftJustified(2 * length, u'0', true);
}

}  // namespace

std::optional<QString> keyCodesForFirmware131Or101(const QString& keyCodes, const QString& family) {
  return convertKeyCodes(keyCodes, family == brevix ? codeAfterSevenNewFunctions : codeAfterOneNewFunction);
}

std::optional<QString> keyCodesForFirmware140(const QString& keyCodesOf131) {
  return convertKeyCodes(keyCodesOf131, codeAfterOneNewFunction);
}

std::optional<QString> withSubstituteDepartment(const QString& plu, const TopUp& topUp) {
  const std::optional<int> department = byteAt(plu, departmentOffset);
  if (!department)
    return {};
  const int index = *department - TopUp::firstReservedDepartment;
  const bool isReserved = topUp.enabled && index >= 0 && index < TopUp::reservedDepartmentCount;
  return plu.first(2 * departmentOffset) + hexByte(isReserved ? topUp.substitutes[index] : *department);
}

QString defaultTelephoneInHex() {
  return hexField(defaultTelephone, telephoneLength);
}

QString defaultTopUpDepartmentInHex(int department) {
  return hexField("SERVIZIGRUPPO" + twoDigits(department - TopUp::firstReservedDepartment + 1), departmentLength);
}

QString twoDigits(int number) {
  return QString::number(number).rightJustified(2, u'0');
}

}  // namespace memory_tools
