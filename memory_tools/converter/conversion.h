#pragma once

#include <variant>

#include "memory_tools/converter/values.h"
#include "memory_tools/image/image.h"

namespace memory_tools {

// An item of the image with fewer areas than the target needs, or with a value too short for its rule.
struct UnfitItem {
  QString name;
};

bool hasRules(const QString& family, const QString& target);
bool offersTopUp(const Machine& image, const QString& target);

// The image's contents at the places that the target, a release of the memory map, gives them.
std::variant<Machine, UnfitItem> convertMachine(const Machine& image, const Machine& target, const TopUp& topUp);

}  // namespace memory_tools
