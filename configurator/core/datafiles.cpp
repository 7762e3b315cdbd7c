#include "configurator/core/datafiles.h"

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

}  // namespace configurator
