#pragma once

#include <QStringList>
#include <array>
#include <vector>

#include "simulator/factory/profiles.h"
#include "simulator/memory/result.h"

namespace simulator {

// The register's keys, in two layers. For each key and layer: whether the key exists, what it does and who may use it.
class Keys {
 public:
  enum Attribute { State, Function, Level };  // one character a key, but four for its function

  Keys(std::vector<KeyGroup> groups, int departmentCount);

  bool hasGroup(int number) const;
  void removeGroup(int number);
  Result read(Attribute attribute, int layerNumber, int firstKeyNumber, int count, QString& data) const;
  Result write(Attribute attribute, int layerNumber, int firstKeyNumber, int count, const QString& data);
  QStringList dump() const;

 private:
  bool hasKeys(int layerNumber, int firstKeyNumber, int count) const;

  std::vector<KeyGroup> groups_;
  std::array<std::array<QString, 2>, 3> attributes_;
};

}  // namespace simulator
