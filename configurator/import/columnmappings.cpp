#include "configurator/import/columnmappings.h"

#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

struct Key {
  const char* section;
  const char* name;
  qint16 ColumnMapping::*value;
};

// The entries of a mapping file, in the order in which writeColumnMapping() writes them. A mapping says which column of
// a list of articles holds which field. In the section DEFAULT, "LR" is the type and "TPLU" the department, although
// the names suggest otherwise.
constexpr Key keys[] = {
    {"FORMATO", "Tipo", &ColumnMapping::type},
    {"FORMATO", "Barcode", &ColumnMapping::code},
    {"FORMATO", "Descrizione", &ColumnMapping::description},
    {"FORMATO", "PZ1", &ColumnMapping::price1},
    {"FORMATO", "PZ2", &ColumnMapping::price2},
    {"FORMATO", "PZ3", &ColumnMapping::price3},
    {"FORMATO", "PZ4", &ColumnMapping::price4},
    {"FORMATO", "LR", &ColumnMapping::department},
    {"FORMATO", "HALO", &ColumnMapping::halo},
    {"FORMATO", "LALO", &ColumnMapping::lalo},
    {"FORMATO", "RAEE", &ColumnMapping::recyclingFee},
    {"FORMATO", "STOCK", &ColumnMapping::stock},
    {"DEFAULT", "TPLU", &ColumnMapping::defaultDepartment},
    {"DEFAULT", "LR", &ColumnMapping::defaultType},
};
constexpr std::size_t readingOrder[] = {13, 12, 1, 0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
static_assert(std::size(readingOrder) == std::size(keys));

QString mappingFolder() {
  return platform::programFolder() + "/FiltriFileBCR";
}

}  // namespace

QString mappingPath(const QString& name) {
  return mappingFolder() + '/' + name;
}

void readColumnMapping(Session& session, const QString& path, ColumnMapping& mapping) {
  try {
    for (const std::size_t index : readingOrder) {
      const Key& key = keys[index];
      const QString text = platform::readIniValue(path, key.section, key.name);
      mapping.*key.value =
          text.isEmpty() ? ColumnMapping().*key.value : platform::roundToInt16(platform::leadingNumber(text));
    }
  } catch (const platform::RunTimeError& error) {
    traceColumnMappingError(session, "LEGGIMASKFILE", error.number());
  }
}

bool writeColumnMapping(const QString& path, const ColumnMapping& mapping) {
  std::vector<platform::IniEntry> entries;
  for (const Key& key : keys)
    entries.push_back({key.section, key.name, QString::number(mapping.*key.value)});
  return platform::writeIniValue(path, entries);
}

void traceColumnMappingError(Session& session, const char* routine, int number) {
  session.log.trace(" -----> Errore in routine " + QString(routine) + ' ' + platform::withLeadingBlank(number));
}

QStringList mappingFileNames() {
  QStringList names = platform::fileNamesIn(mappingFolder(), "*.msk");
  // Leaves out names with a backslash, which would be taken for a separator of folders.
  names.removeIf([](const QString& name) { return name.contains(u'\\'); });
  return names;
}

QString defaultMappingNamePath() {
  return platform::programFolder() + "/FiltroDefault.txt";
}

QString readDefaultMappingName() {
  if (!platform::fileExists(defaultMappingNamePath()))
    return factoryMappingName;
  const QStringList lines = platform::readLines(defaultMappingNamePath());
  if (lines.isEmpty())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  const QString name = platform::trimBlanks(lines.front());
  return mappingFileNames().contains(name, Qt::CaseInsensitive) ? name : factoryMappingName;
}

void writeDefaultMappingName(const QString& name) {
  const QString trimmed = platform::trimBlanks(name);
  platform::writeLines(defaultMappingNamePath(), {trimmed.isEmpty() ? factoryMappingName : trimmed});
}

void restoreFactoryMappingFile() {
  platform::copyFile(mappingPath("M_Corvanta.def"), mappingPath(factoryMappingName));
}

}  // namespace configurator
