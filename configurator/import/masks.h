#pragma once

#include <QStringList>

#include "configurator/core/session.h"

// A mask says in which column of a list of articles each field of a PLU is. Masks are only saved: no import uses them.
namespace configurator {

// Columns count from 1; 0: the file does not have the field.
struct Mask {
  qint16 code = 0, type = 0, description = 0;
  qint16 price1 = 0, price2 = 0, price3 = 0, price4 = 0;
  qint16 halo = 0, lalo = 0, department = 0, recyclingFee = 0, stock = 0;
  qint16 defaultType = 1, defaultDepartment = 1;  // for a file without columns for type and department

  bool operator==(const Mask&) const = default;
};

inline constexpr QLatin1StringView factoryMask("M_Corvanta.msk");

QString maskPath(const QString& name);
void readMaskOrTraceError(Session& session, const QString& path,
                          Mask& mask);  // if a number is too large, the rest is not read
[[nodiscard]] bool writeMask(const QString& path, const Mask& mask);
void traceMaskError(Session& session, const char* routine, int number);

// The functions below throw RunTimeError if they fail.
QStringList maskFileNames();
QString defaultMaskNamePath();
QString readDefaultOrFactoryMaskName();
void writeDefaultMaskName(const QString& name);
void restoreFactoryMask();

}  // namespace configurator
