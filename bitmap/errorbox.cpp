#include "bitmap/errorbox.h"

#include <array>
#include <cstdio>
#include <cstring>

#ifdef _WIN32
#include <windows.h>
#endif

namespace logos {

// Allocates no memory, because a lack of memory is one of the errors to show.
void showError(const char* step, std::errc reason) noexcept {
  std::array<char, 64> caption{};
  std::snprintf(caption.data(), caption.size(), "Error : %s", step);
  const char* const text = std::strerror(static_cast<int>(reason));
#ifdef _WIN32
  MessageBoxA(nullptr, text, caption.data(), MB_OK | MB_ICONINFORMATION);
#else
  std::fprintf(stderr, "%s\n%s\n", caption.data(), text);
#endif
}

}  // namespace logos
