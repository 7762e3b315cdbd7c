#pragma once

#include <QString>
#include <array>
#include <optional>

#include "companion/substitutes.h"

// Converts single values of a memory image to another firmware release. All values are hexadecimal texts. A function
// returns nullopt if the value is too short, or if a byte that the function needs is malformed. Other bytes are not
// checked.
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

// Converts the function codes of the keys, which changed with BREVIX 1.31I and ARVO 1.01I_01.
std::optional<QString> keyCodesForFirmware131Or101(const QString& keyCodes, const QString& family);
std::optional<QString> keyCodesForFirmware140(const QString& keyCodesOf131);
// Returns the PLU with a new department if the top-up service is enabled and reserves the PLU's old department.
// Otherwise the PLU keeps its department.
std::optional<QString> withSubstituteDepartment(const QString& plu, const TopUp& topUp);

QString defaultTelephoneInHex();
QString defaultTopUpDepartmentInHex(int department);
QString twoDigits(int number);

}  // namespace memory_tools
