#pragma once

#include <functional>
#include <vector>

#include "plu_manager/plucontrol.h"
#include "plu_manager/plufile.h"

// Transfers all PLUs between the register's open database and a PLU file in memory.
namespace plu_manager {

using ShowCount = std::function<void(int count)>;  // called at most ten times a second, and at the end

// Returns false if the register refuses a command or falls silent. Throws a RunTimeError if the register has too many
// PLUs for a PLU file or reports an invalid number.
bool downloadPlu(PluControl& database, PluFile& file, const ShowCount& showCount);

struct UploadReport {
  std::vector<int> errorCodes;  // the result code of each PLU that failed
  // How many PLUs the register has not confirmed because it was busy or stopped answering. If this is not 0, the last
  // of the errorCodes tells why.
  int unsentCount = 0;
};
UploadReport uploadPlu(PluControl& database, const PluFile& file, const ShowCount& showCount);

}  // namespace plu_manager
