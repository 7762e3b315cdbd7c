#pragma once

#include <QStringList>

#include "configurator/core/session.h"

// A mapping says in which column of a list of articles each field of a PLU is. Mappings are not in use at present:
// no import reads them, and no command opens the window in which they are edited.
namespace configurator {

// Columns count from 1; 0: the file does not have the field.
struct ColumnMapping {
  qint16 code = 0, type = 0, description = 0;
  qint16 price1 = 0, price2 = 0, price3 = 0, price4 = 0;
  qint16 halo = 0, lalo = 0, department = 0, recyclingFee = 0, stock = 0;
  qint16 defaultType = 1, defaultDepartment = 1;  // for a file without columns for type and department

  bool operator==(const ColumnMapping&) const = default;
};

inline constexpr QLatin1StringView factoryMappingName("M_Corvanta.msk");

QString mappingPath(const QString& name);
// Reads the mapping file at `path` into `mapping`. If a number in the file is too large, the error is traced, and the
// members of `mapping` that were not read yet keep their values.
void readColumnMapping(Session& session, const QString& path, ColumnMapping& mapping);
[[nodiscard]] bool writeColumnMapping(const QString& path, const ColumnMapping& mapping);
void traceColumnMappingError(Session& session, const char* routine, int number);

// The functions below throw RunTimeError if they fail.
QStringList mappingFileNames();
QString defaultMappingNamePath();
// Returns factoryMappingName if the user has not chosen a default mapping, or if its file no longer exists.
QString readDefaultMappingName();
void writeDefaultMappingName(const QString& name);
void restoreFactoryMappingFile();

}  // namespace configurator
