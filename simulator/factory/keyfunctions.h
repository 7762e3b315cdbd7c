#pragma once

#include <QString>

namespace simulator {

// What the keys of a layer do, one after the other: parameter and function, two hexadecimal digits each.
QString factoryKeys(int layer, int departments);

}  // namespace simulator
