#include "simulator/memory/keys.h"

#include <algorithm>

#include "simulator/factory/keyfunctions.h"

namespace simulator {
namespace {

constexpr std::array<int, 3> widths{1, 4, 1};  // characters a key

}  // namespace

Keys::Keys(std::vector<KeyGroup> groups, int departmentCount) : groups_(std::move(groups)) {
  int lastKey = 0;
  for (const KeyGroup& group : groups_)
    lastKey = std::max(lastKey, group.first + group.count - 1);
  for (std::size_t layerIndex = 0; layerIndex < 2; ++layerIndex) {
    attributes_[State][layerIndex] = QString(lastKey, u'2');
    attributes_[Function][layerIndex] = QString(widths[Function] * lastKey, u'0');
    attributes_[Level][layerIndex] = QString(lastKey, u'3');
  }
  for (const auto& [number, key] : factoryKeys(groups_, departmentCount)) {
    for (const int layer : {1, 2}) {
      write(State, layer, number, 1, key.isFixed ? "0" : "1");
      write(Function, layer, number, 1, key.functions[static_cast<std::size_t>(layer - 1)]);
      write(Level, layer, number, 1, key.isFixed ? "3" : "2");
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

Result Keys::read(Attribute attribute, int layerNumber, int firstKeyNumber, int count, QString& data) const {
  if (!hasKeys(layerNumber, firstKeyNumber, count))
    return Missing;
  const int width = widths[attribute];
  data = attributes_[attribute][static_cast<std::size_t>(layerNumber - 1)].mid(width * (firstKeyNumber - 1),
                                                                               width * count);
  return Done;
}

Result Keys::write(Attribute attribute, int layerNumber, int firstKeyNumber, int count, const QString& data) {
  if (!hasKeys(layerNumber, firstKeyNumber, count))
    return Missing;
  const int width = widths[attribute];
  if (data.size() < width * count)
    return Refused;
  attributes_[attribute][static_cast<std::size_t>(layerNumber - 1)].replace(width * (firstKeyNumber - 1), width * count,
                                                                            data.left(width * count));
  return Done;
}

QStringList Keys::dump() const {
  QStringList lines;
  for (std::size_t layerIndex = 0; layerIndex < 2; ++layerIndex) {
    for (qsizetype keyIndex = 0; keyIndex < attributes_[State][layerIndex].size(); ++keyIndex) {
      const QString location = QStringLiteral(" of key %1 in layer %2: ").arg(keyIndex + 1).arg(layerIndex + 1);
      lines +=
          "function" + location + attributes_[Function][layerIndex].mid(widths[Function] * keyIndex, widths[Function]);
      lines += "level" + location + attributes_[Level][layerIndex][keyIndex];
    }
  }
  return lines;
}

bool Keys::hasKeys(int layerNumber, int firstKeyNumber, int count) const {
  const auto covers = [=](const KeyGroup& group) {
    return firstKeyNumber >= group.first && count <= group.first + group.count - firstKeyNumber;
  };
  return (layerNumber == 1 || layerNumber == 2) && count > 0 && std::any_of(groups_.begin(), groups_.end(), covers);
}

}  // namespace simulator
