#pragma once

#include <filesystem>

namespace logos {

// A caller's file names are in the code page of its program, in which the standard library does not read them.
std::filesystem::path named(const char* name);

}  // namespace logos
