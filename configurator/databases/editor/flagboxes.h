#pragma once

#include <QCheckBox>
#include <vector>

#include "configurator/databases/engine/field.h"

namespace configurator {

// Check boxes for a number whose bits are flags, beginning with the lowest bit.
class FlagBoxes : public QWidget {
  Q_OBJECT

 public:
  FlagBoxes(const Texts& texts, std::span<const Flag> flags, int flagCount, int columnCount);

  std::vector<QCheckBox*> boxes;

  void setValue(const QString& number);
  QString value() const;  // flags without a box keep their value; "0" if there are no boxes

 Q_SIGNALS:
  void edited();

 private:
  quint16 number_ = 0;
};

}  // namespace configurator
