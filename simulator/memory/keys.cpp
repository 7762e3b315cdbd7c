#include "simulator/memory/keys.h"

#include <algorithm>

#include "simulator/factory/keyfunctions.h"

namespace simulator {
namespace {

constexpr std::array<int, 3> widths{1, 4, 1};  // of the aspects of a key

// The digits are the same on both layers, and nobody may change them or their level.
bool isNumberKey(const QString& function) {
  return function >= u"0030" && function <= u"0039";
}

}  // namespace

Keys::Keys(std::vector<KeyGroup> groups, int departments) : groups_(std::move(groups)) {
  int last = 0;
  for (const KeyGroup& group : groups_)
    last = std::max(last, group.first + group.count - 1);
  for (std::size_t side = 0; side < 2; ++side) {
    layers_[State][side] = QString(last, u'2');
    layers_[Function][side] = QString(widths[Function] * last, u'0');
    layers_[Level][side] = QString(last, u'3');
  }
  std::array functions{factoryKeys(1, departments), factoryKeys(2, departments)};
  const auto take = [&functions](std::size_t side) {
    const QString function = functions[side].leftJustified(widths[Function], u'0', true);
    functions[side].remove(0, widths[Function]);
    return function;
  };
  for (const KeyGroup& group : groups_) {
    for (int key = group.first; key < group.first + group.count; ++key) {
      if (std::ranges::count(group.missing, key) != 0)
        continue;
      const QString normal = take(0);
      const bool fixed = isNumberKey(normal);
      for (const int layer : {1, 2}) {
        write(State, layer, key, 1, fixed ? "0" : "1");
        write(Function, layer, key, 1, layer == 1 || fixed ? normal : take(1));
        write(Level, layer, key, 1, fixed ? "3" : "2");
      }
    }
  }
}

void Keys::removeGroup(int number) {
  std::erase_if(groups_, [number](const KeyGroup& group) { return group.number == number; });
}

bool Keys::hasGroup(int number) const {
  return std::any_of(groups_.begin(), groups_.end(),
                     [number](const KeyGroup& group) { return group.number == number; });
}

int Keys::read(Aspect aspect, int layer, int first, int count, QString& data) const {
  if (!has(layer, first, count))
    return Missing;
  const int width = widths[aspect];
  data = layers_[aspect][static_cast<std::size_t>(layer - 1)].mid(width * (first - 1), width * count);
  return Done;
}

int Keys::write(Aspect aspect, int layer, int first, int count, const QString& data) {
  if (!has(layer, first, count))
    return Missing;
  const int width = widths[aspect];
  if (data.size() < width * count)
    return Refused;
  layers_[aspect][static_cast<std::size_t>(layer - 1)].replace(width * (first - 1), width * count,
                                                               data.left(width * count));
  return Done;
}

QStringList Keys::dump() const {
  QStringList lines;
  for (std::size_t side = 0; side < 2; ++side) {
    for (qsizetype key = 0; key < layers_[State][side].size(); ++key) {
      const QString place = QStringLiteral(" of key %1 in layer %2: ").arg(key + 1).arg(side + 1);
      lines += "function" + place + layers_[Function][side].mid(widths[Function] * key, widths[Function]);
      lines += "level" + place + layers_[Level][side][key];
    }
  }
  return lines;
}

bool Keys::has(int layer, int first, int count) const {
  const auto covers = [=](const KeyGroup& group) {
    return first >= group.first && count <= group.first + group.count - first;
  };
  return (layer == 1 || layer == 2) && count > 0 && std::any_of(groups_.begin(), groups_.end(), covers);
}

}  // namespace simulator
