#include "bitmap/filename.h"

#ifdef _WIN32
#include <windows.h>

#include <string>
#endif

namespace logos {

std::filesystem::path toFilePath(const char* name) {
#ifdef _WIN32
  std::wstring wide(static_cast<std::size_t>(MultiByteToWideChar(CP_ACP, 0, name, -1, nullptr, 0)), L'\0');
  MultiByteToWideChar(CP_ACP, 0, name, -1, wide.data(), static_cast<int>(wide.size()));
  return wide.c_str();  // the path ends before the terminating zero
#else
  return name;
#endif
}

}  // namespace logos
