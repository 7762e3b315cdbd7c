#pragma once

#include <variant>

#include "memory_tools/converter/values.h"
#include "memory_tools/image/image.h"

namespace memory_tools {

// An item of a memory image that cannot be converted. Either the image has fewer memory areas for the item than the new
// firmware release, or one of the item's values is missing or malformed.
struct InvalidItem {
  QString name;
};

bool hasConversionRules(const QString& family, const QString& targetRelease);
bool addsTopUpService(const RegisterMemory& memory, const QString& targetRelease);

// Converts an image to another firmware release. `target` is the memory map's entry for that release, which has the new
// addresses. Returns the converted image or, if items cannot be converted, the first of these items.
std::variant<RegisterMemory, InvalidItem> convertImageToRelease(const RegisterMemory& memory,
                                                                const RegisterMemory& target, const TopUp& topUp);

}  // namespace memory_tools
