#include "configurator/core/datafiles.h"

#include "platform/files.h"

namespace configurator {

std::span<const std::reference_wrapper<const DataFile>> dataFiles() {
  using namespace datafiles;
  static constexpr std::reference_wrapper<const DataFile> files[] = {
      formats,        departments, internalPlu,       indirectAccess, barCodePlu, vatRates,
      payments,       discounts,   merchandiseGroups, hourBands,      operators,  levels,
      tables,         modifiers,   customerAccounts,  tickets,        promotions, flags,
      textParameters, dates,       numericParameters, totalizers,     keyboard};
  return files;
}

bool removeIfUnfilled(const QString& folder) {
  QStringList names = platform::fileNamesIn(folder) + platform::folderNamesIn(folder);
  names.removeOne(datafiles::validityFileName);
  if (!names.isEmpty())
    return false;
  platform::deleteFiles(folder, datafiles::validityFileName);
  platform::removeEmptyFolder(folder);
  return true;
}

}  // namespace configurator
