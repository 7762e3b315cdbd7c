#pragma once

#include <QCheckBox>
#include <vector>

#include "configurator/databases/engine/field.h"

namespace configurator {

// Check boxes for a number whose bits are flags, beginning with the lowest bit.
class FlagBoxes : public QWidget {
  Q_OBJECT

 public:
  FlagBoxes(const Texts& texts, std::span<const Flag> named, int bits, int columns);

  std::vector<QCheckBox*> boxes;

  void setFlags(const QString& number);
  QString flagsAsDecimalNumber() const;  // flags without a box keep their value; "0" if there are no boxes

 Q_SIGNALS:
  void edited();

 private:
  quint16 number_ = 0;
};

}  // namespace configurator
