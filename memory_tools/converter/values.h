#pragma once

#include <QString>
#include <array>
#include <optional>

#include "companion/substitutes.h"

// Converts single values of a memory image to another firmware release. All values are hexadecimal texts.
namespace memory_tools {

// What the user has chosen for the phone top-up service. If the service is enabled, it reserves the last departments.
// `substitutes` has a new department for the PLUs of each reserved department.
struct TopUp {
  static constexpr int firstReservedDepartment = companion::firstTopUpDepartment;
  static constexpr int reservedDepartmentCount = companion::topUpDepartmentCount;

  bool enabled = false;
  std::array<int, reservedDepartmentCount> substitutes = {};
};

inline const QString defaultTelephone = QStringLiteral("000000000");
inline constexpr int telephoneLength = 21;

// Both functions convert the function codes of the keys, because some functions have other codes in newer firmware. The
// first function is for BREVIX 1.31I and ARVO 1.01I_01. nullopt: the text does not have a valid code for each key.
std::optional<QString> keyCodesForFirmware131Or101(const QString& keyCodes, const QString& family);
std::optional<QString> keyCodesForFirmware140(const QString& keyCodesOf131);
// Returns the PLU with a new department if the top-up service is enabled and reserves the PLU's old department.
// Otherwise the PLU keeps its department. nullopt: the PLU's department is missing or malformed in the text.
std::optional<QString> withSubstituteDepartment(const QString& plu, const TopUp& topUp);

QString defaultTelephoneInHex();
QString defaultTopUpDepartmentInHex(int department);
QString twoDigits(int number);

}  // namespace memory_tools
