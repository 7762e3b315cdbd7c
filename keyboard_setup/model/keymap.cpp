#include "keyboard_setup/model/keymap.h"

#include <algorithm>

namespace keyboard_setup {

std::vector<int> occupiedPlaces(char keyType, int place, QSize grid) {
  const QSize extent = key::extentOf(keyType);
  if (place % grid.width() + extent.width() > grid.width() || place / grid.width() + extent.height() > grid.height())
    return {};
  std::vector<int> places;
  for (int row = 0; row < extent.height(); ++row) {
    for (int column = 0; column < extent.width(); ++column)
      places.push_back(place + row * grid.width() + column);
  }
  return places;
}

void resolveKeyOverlaps(QByteArray& map, QSize grid) {
  const int count = grid.width() * grid.height();
  std::vector<bool> taken(count);
  for (int place = 0; place < count; ++place) {
    if (taken[place]) {
      map[place] = key::unused;
      continue;
    }
    const std::vector<int> places = occupiedPlaces(map[place], place, grid);
    if (places.empty() || std::ranges::any_of(places, [&taken](int each) -> bool { return taken[each]; })) {
      map[place] = key::single;
      continue;
    }
    for (const int each : places)
      taken[each] = true;
  }
}

KeyGrid::KeyGrid(QByteArray map, QSize grid) : map_(std::move(map)), grid_(grid) {
  for (int place = 0; place < grid.width() * grid.height(); ++place)
    switchedOff_.push_back(map_[place] == key::unused && ownerOf(place) == place);
}

int KeyGrid::ownerOf(int place) const {
  for (const int neighbour : {place - 1, place - grid_.width(), place - grid_.width() - 1}) {
    if (neighbour >= 0 && std::ranges::count(occupiedPlaces(map_[neighbour], neighbour, grid_), place) > 0)
      return neighbour;
  }
  return place;
}

bool KeyGrid::isTopLeftOfKey(int place) const {
  return key::isUsedKey(map_[place]) || (map_[place] == key::unused && ownerOf(place) == place);
}

QByteArray KeyGrid::allowedShapes(int place) const {
  if (!key::isUsedKey(map_[place]))
    return {};
  const auto isFree = [&](int other) {
    return ownerOf(other) == place || (isTopLeftOfKey(other) && key::extentOf(map_[other]) == QSize(1, 1));
  };
  QByteArray allowed;
  for (const char shape : key::shapes) {
    const std::vector<int> places = occupiedPlaces(shape, place, grid_);
    if (!places.empty() && std::ranges::all_of(places, isFree))
      allowed += shape;
  }
  return allowed;
}

void KeyGrid::setShape(int place, char shapeOrUnused) {
  for (const int freed : occupiedPlaces(map_[place], place, grid_))
    map_[freed] = switchedOff_[freed] ? key::unused : key::single;
  for (const int taken : occupiedPlaces(shapeOrUnused, place, grid_))
    map_[taken] = key::unused;
  map_[place] = shapeOrUnused;
  switchedOff_[place] = shapeOrUnused == key::unused;
}

}  // namespace keyboard_setup
