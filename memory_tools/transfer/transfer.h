#pragma once

#include <functional>

#include "devices/controls.h"
#include "memory_tools/image/image.h"

// Moves areas between an image and the register's memory. The words are the register's: it downloads into a file.
namespace memory_tools {

enum class Direction { Upload, Download };

enum class Outcome {
  Done,
  NoEntry,        // for the register's model and release
  MalformedArea,  // found before anything was sent
  LinkFailed,     // refused, unanswered, or answered with something else
  HalfWritten,    // the same, while the register was being written
};

// Called before each request, and once more when all are done.
using Progress = std::function<void(const QString& address, int areasDone, int areas)>;

// Adds to the image, which names the register's model and release, what the map lists for them.
Outcome downloadMemory(devices::ParameterControl& link, const Machines& map, Machine& image, const Progress& progress);
Outcome uploadMemory(devices::ParameterControl& link, const Machines& file, const Machine& connected,
                     const Progress& progress);

}  // namespace memory_tools
