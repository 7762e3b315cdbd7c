#pragma once

#include <filesystem>

namespace logos {

// Converts a caller's file name. On Windows the name is in the program's code page, which some standard libraries do
// not expect.
std::filesystem::path toFilePath(const char* name);

}  // namespace logos
