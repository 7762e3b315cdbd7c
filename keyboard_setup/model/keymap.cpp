#include "keyboard_setup/model/keymap.h"

#include <algorithm>

namespace keyboard_setup {

std::vector<int> coveredPositions(char keyType, int position, QSize gridSize) {
  const QSize extent = key::extentOf(keyType);
  if (position % gridSize.width() + extent.width() > gridSize.width() ||
      position / gridSize.width() + extent.height() > gridSize.height())
    return {};
  std::vector<int> positions;
  for (int row = 0; row < extent.height(); ++row) {
    for (int column = 0; column < extent.width(); ++column)
      positions.push_back(position + row * gridSize.width() + column);
  }
  return positions;
}

void resolveKeyOverlaps(QByteArray& map, QSize gridSize) {
  const int positionCount = gridSize.width() * gridSize.height();
  std::vector<bool> isCovered(positionCount);
  for (int position = 0; position < positionCount; ++position) {
    if (isCovered[position]) {
      map[position] = key::unused;
      continue;
    }
    const std::vector<int> positions = coveredPositions(map[position], position, gridSize);
    if (positions.empty() || std::ranges::any_of(positions, [&isCovered](int coveredPosition) -> bool {
          return isCovered[coveredPosition];
        })) {
      map[position] = key::single;
      continue;
    }
    for (const int coveredPosition : positions)
      isCovered[coveredPosition] = true;
  }
}

KeyGrid::KeyGrid(QByteArray map, QSize gridSize) : map_(std::move(map)), gridSize_(gridSize) {
  for (int position = 0; position < gridSize.width() * gridSize.height(); ++position)
    isSwitchedOff_.push_back(map_[position] == key::unused && topLeftOfKeyAt(position) == position);
}

int KeyGrid::topLeftOfKeyAt(int position) const {
  for (const int neighbour : {position - 1, position - gridSize_.width(), position - gridSize_.width() - 1}) {
    if (neighbour >= 0 && std::ranges::count(coveredPositions(map_[neighbour], neighbour, gridSize_), position) > 0)
      return neighbour;
  }
  return position;
}

bool KeyGrid::isTopLeftOfKey(int position) const {
  return key::isUsedKey(map_[position]) || (map_[position] == key::unused && topLeftOfKeyAt(position) == position);
}

QByteArray KeyGrid::allowedShapes(int position) const {
  if (!key::isUsedKey(map_[position]))
    return {};
  const auto canBeCovered = [&](int other) {
    return topLeftOfKeyAt(other) == position || (isTopLeftOfKey(other) && key::extentOf(map_[other]) == QSize(1, 1));
  };
  QByteArray shapes;
  for (const char shape : key::shapes) {
    const std::vector<int> positions = coveredPositions(shape, position, gridSize_);
    if (!positions.empty() && std::ranges::all_of(positions, canBeCovered))
      shapes += shape;
  }
  return shapes;
}

void KeyGrid::setShape(int position, char shape) {
  for (const int freedPosition : coveredPositions(map_[position], position, gridSize_))
    map_[freedPosition] = isSwitchedOff_[freedPosition] ? key::unused : key::single;
  for (const int coveredPosition : coveredPositions(shape, position, gridSize_))
    map_[coveredPosition] = key::unused;
  map_[position] = shape;
  isSwitchedOff_[position] = shape == key::unused;
}

}  // namespace keyboard_setup
