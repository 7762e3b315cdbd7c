#pragma once

#include <functional>
#include <vector>

#include "plu_manager/plucontrol.h"
#include "plu_manager/savefile.h"

// All PLUs between the open database and a file in memory.
namespace plu_manager {

using Counted = std::function<void(int done)>;  // often enough for the eye, and always at the end

// False when the register refuses or falls silent. What the file cannot hold is a RunTimeError.
bool downloadPlus(PluControl& control, SaveFile& file, const Counted& counted);

struct UploadReport {
  std::vector<int> refusals;  // the register's codes for the PLUs that it did not take
  int notSent = 0;            // it fell silent at the first of them, and that code is the last
};
UploadReport uploadPlus(PluControl& control, const SaveFile& file, const Counted& counted);

}  // namespace plu_manager
