#include "configurator/import/masks.h"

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
  qint16 Mask::*value;
};

// The entries of a mask file, in the order in which writeMask() writes them. A mask says which column of a list of
// articles holds which field. In the section DEFAULT, "LR" is the type and "TPLU" the department, although the names
// suggest otherwise.
constexpr Key keys[] = {
    {"FORMATO", "Tipo", &Mask::type},
    {"FORMATO", "Barcode", &Mask::code},
    {"FORMATO", "Descrizione", &Mask::description},
    {"FORMATO", "PZ1", &Mask::price1},
    {"FORMATO", "PZ2", &Mask::price2},
    {"FORMATO", "PZ3", &Mask::price3},
    {"FORMATO", "PZ4", &Mask::price4},
    {"FORMATO", "LR", &Mask::department},
    {"FORMATO", "HALO", &Mask::halo},
    {"FORMATO", "LALO", &Mask::lalo},
    {"FORMATO", "RAEE", &Mask::recyclingFee},
    {"FORMATO", "STOCK", &Mask::stock},
    {"DEFAULT", "TPLU", &Mask::defaultDepartment},
    {"DEFAULT", "LR", &Mask::defaultType},
};
constexpr std::size_t readingOrder[] = {13, 12, 1, 0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
static_assert(std::size(readingOrder) == std::size(keys));

QString maskFolder() {
  return platform::programFolder() + "/FiltriFileBCR";
}

}  // namespace

QString maskPath(const QString& name) {
  return maskFolder() + '/' + name;
}

void readMaskOrTraceError(Session& session, const QString& path, Mask& mask) {
  try {
    for (const std::size_t index : readingOrder) {
      const Key& key = keys[index];
      const QString text = platform::readProfile(path, key.section, key.name);
      mask.*key.value =
          text.isEmpty() ? Mask().*key.value : platform::roundToInt16OrThrow(platform::leadingNumber(text));
    }
  } catch (const platform::RunTimeError& error) {
    traceMaskError(session, "LEGGIMASKFILE", error.number());
  }
}

bool writeMask(const QString& path, const Mask& mask) {
  std::vector<platform::ProfileEntry> entries;
  for (const Key& key : keys)
    entries.push_back({key.section, key.name, QString::number(mask.*key.value)});
  return platform::writeProfile(path, entries);
}

void traceMaskError(Session& session, const char* routine, int number) {
  session.log.trace(" -----> Errore in routine " + QString(routine) + ' ' + platform::withBlankOrMinus(number));
}

QStringList maskFileNames() {
  QStringList names = platform::fileNamesIn(maskFolder(), "*.msk");
  // A backslash in a name would be taken for a separator of folders.
  names.removeIf([](const QString& name) { return name.contains(u'\\'); });
  return names;
}

QString defaultMaskNamePath() {
  return platform::programFolder() + "/FiltroDefault.txt";
}

QString readDefaultOrFactoryMaskName() {
  if (!platform::fileExists(defaultMaskNamePath()))
    return factoryMask;
  const QStringList lines = platform::readLines(defaultMaskNamePath());
  if (lines.isEmpty())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  const QString name = platform::trimBlanks(lines.front());
  return maskFileNames().contains(name, Qt::CaseInsensitive) ? name : factoryMask;
}

void writeDefaultMaskName(const QString& name) {
  const QString trimmed = platform::trimBlanks(name);
  platform::writeLines(defaultMaskNamePath(), {trimmed.isEmpty() ? factoryMask : trimmed});
}

void restoreFactoryMask() {
  platform::copyFile(maskPath("M_Corvanta.def"), maskPath(factoryMask));
}

}  // namespace configurator
