#pragma once

namespace simulator {

enum Result : int { Done = 0, Missing = 3, Refused = 5, CodeExists = 54, CodeMissing = 55, MemoryFull = 56 };

}  // namespace simulator
