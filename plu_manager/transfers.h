#pragma once

#include <functional>
#include <vector>

#include "plu_manager/dbacontrol.h"
#include "plu_manager/savefile.h"

// All PLUs between the open database and a file in memory.
namespace plu_manager {

using Counted = std::function<void(int done)>;  // often enough for the eye, and always at the end

// False when the register refuses or falls silent. What the file cannot hold is a RunTimeError.
bool readPlus(DBAControl& control, SaveFile& file, const Counted& counted);

struct Written {
  std::vector<int> refusals;  // the register's codes for the PLUs that it did not take
  int notSent = 0;            // it fell silent at the first of them, and that code is the last
};
Written writePlus(DBAControl& control, const SaveFile& file, const Counted& counted);

}  // namespace plu_manager
