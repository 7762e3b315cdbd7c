#pragma once

#include <system_error>

namespace logos {

// Tells the user which step failed: in a box on Windows, on standard error elsewhere.
void showError(const char* step, std::errc reason) noexcept;

}  // namespace logos
