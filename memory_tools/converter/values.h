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

// Converts the codes that say what each key does, because newer firmware has other codes for some actions. The result
// is for BREVIX 1.31I or ARVO 1.01I_01, depending on `family`. nullopt: the text lacks a valid code for a key.
std::optional<QString> keyCodesForFirmware131Or101(const QString& keyCodes, const QString& family);
// Converts these codes from BREVIX 1.31I to BREVIX 1.40I. nullopt: as above.
std::optional<QString> keyCodesForFirmware140(const QString& keyCodesOf131);
// Returns the PLU with a new department if the top-up service is enabled and reserves the PLU's old department.
// Otherwise the PLU keeps its department. nullopt: the PLU's department is missing or malformed in the text.
std::optional<QString> withSubstituteDepartment(const QString& plu, const TopUp& topUp);

QString defaultTelephoneInHex();
QString defaultTopUpDepartmentInHex(int department);
QString twoDigits(int number);

}  // namespace memory_tools
