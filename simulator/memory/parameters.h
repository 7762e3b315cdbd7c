#pragma once

#include <QHash>
#include <QStringList>
#include <map>

#include "simulator/memory/result.h"

namespace simulator {

// The register's parameters by kind and identifier. Kinds are "flag", "number", "text", "register", "date", and
// "machine" for what the register tells about itself.
class Parameters {
 public:
  struct Parameter {
    QString value;
    int minimum = 0;
    int maximum = 0;
    bool isReadOnly = false;
  };

  Parameter* find(const QString& kind, int identifier);  // null: the register lacks it
  std::map<int, Parameter> all(const QString& kind) const;
  Result write(const QString& kind, int identifier, const QString& value);
  void set(const QString& kind, int identifier, const Parameter& parameter) {
    parametersByKind_[kind][identifier] = parameter;
  }
  void remove(const QString& kind, int identifier) { parametersByKind_[kind].remove(identifier); }
  QStringList dump() const;

 private:
  QHash<QString, QHash<int, Parameter>> parametersByKind_;
};

}  // namespace simulator
