#include "keyboard_setup/model/keymap.h"

#include <algorithm>

namespace keyboard_setup {

std::vector<int> coveredPositions(char keyType, int place, QSize grid) {
  const QSize extent = key::extentOf(keyType);
  if (place % grid.width() + extent.width() > grid.width() || place / grid.width() + extent.height() > grid.height())
    return {};
  std::vector<int> positions;
  for (int row = 0; row < extent.height(); ++row) {
    for (int column = 0; column < extent.width(); ++column)
      positions.push_back(place + row * grid.width() + column);
  }
  return positions;
}

void resolveKeyOverlaps(QByteArray& map, QSize grid) {
  const int positionCount = grid.width() * grid.height();
  std::vector<bool> isTaken(positionCount);
  for (int position = 0; position < positionCount; ++position) {
    if (isTaken[position]) {
      map[position] = key::unused;
      continue;
    }
    const std::vector<int> positions = coveredPositions(map[position], position, grid);
    if (positions.empty() ||
        std::ranges::any_of(positions, [&isTaken](int coveredPosition) -> bool { return isTaken[coveredPosition]; })) {
      map[position] = key::single;
      continue;
    }
    for (const int coveredPosition : positions)
      isTaken[coveredPosition] = true;
  }
}

KeyGrid::KeyGrid(QByteArray map, QSize grid) : map_(std::move(map)), gridSize_(grid) {
  for (int position = 0; position < grid.width() * grid.height(); ++position)
    isSwitchedOff_.push_back(map_[position] == key::unused && positionOfKeyAt(position) == position);
}

int KeyGrid::positionOfKeyAt(int place) const {
  for (const int neighbour : {place - 1, place - gridSize_.width(), place - gridSize_.width() - 1}) {
    if (neighbour >= 0 && std::ranges::count(coveredPositions(map_[neighbour], neighbour, gridSize_), place) > 0)
      return neighbour;
  }
  return place;
}

bool KeyGrid::isTopLeftOfKey(int place) const {
  return key::isUsedKey(map_[place]) || (map_[place] == key::unused && positionOfKeyAt(place) == place);
}

QByteArray KeyGrid::allowedShapes(int place) const {
  if (!key::isUsedKey(map_[place]))
    return {};
  const auto isFree = [&](int other) {
    return positionOfKeyAt(other) == place || (isTopLeftOfKey(other) && key::extentOf(map_[other]) == QSize(1, 1));
  };
  QByteArray shapes;
  for (const char shape : key::shapes) {
    const std::vector<int> positions = coveredPositions(shape, place, gridSize_);
    if (!positions.empty() && std::ranges::all_of(positions, isFree))
      shapes += shape;
  }
  return shapes;
}

void KeyGrid::setShape(int place, char shapeOrUnused) {
  for (const int freedPosition : coveredPositions(map_[place], place, gridSize_))
    map_[freedPosition] = isSwitchedOff_[freedPosition] ? key::unused : key::single;
  for (const int coveredPosition : coveredPositions(shapeOrUnused, place, gridSize_))
    map_[coveredPosition] = key::unused;
  map_[place] = shapeOrUnused;
  isSwitchedOff_[place] = shapeOrUnused == key::unused;
}

}  // namespace keyboard_setup
