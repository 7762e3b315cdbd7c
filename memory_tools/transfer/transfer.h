#pragma once

#include <functional>

#include "devices/controls.h"
#include "memory_tools/image/image.h"

// Transfers areas of memory. An upload sends areas from an image to the register. A download reads areas from the
// register into an image.
namespace memory_tools {

enum class Direction { Upload, Download };

enum class Outcome {
  Done,
  NoMatchingEntry,  // the file has no entry for the register's model and release
  MalformedArea,    // an address, length or value is invalid; nothing was sent
  LinkFailed,       // a command was refused, not answered, or answered wrongly
  HalfWritten,      // a command of an upload failed, so the register may have only a part of the data
};

// Reports the progress of a transfer. Called before each request to the register, and once more with an empty address
// when all areas are done.
using Progress = std::function<void(const QString& address, int areasDone, int areaCount)>;

// Fills the image with the contents of all areas that the map lists for the image's family and release.
Outcome downloadMemory(devices::ParameterControl& control, const MemoryFile& map, RegisterMemory& memory,
                       const Progress& progress);
// Sends the contents of all areas that the file lists for the family and release of the connected register.
Outcome uploadMemory(devices::ParameterControl& control, const MemoryFile& imageFile, const RegisterMemory& identity,
                     const Progress& progress);

}  // namespace memory_tools
