#pragma once

#include <QCheckBox>
#include <vector>

#include "configurator/databases/engine/field.h"

namespace configurator {

// A number whose bits are flags. The first flags, as many as `bits` says, have a check box each.
class FlagBoxes : public QWidget {
  Q_OBJECT

 public:
  FlagBoxes(const Texts& texts, std::span<const Flag> named, int bits, int columns);

  std::vector<QCheckBox*> boxes;

  void setText(const QString& word);
  QString text() const;  // flags without a box keep their value; "0" if there are no boxes

 Q_SIGNALS:
  void edited();

 private:
  quint16 word_ = 0;
};

}  // namespace configurator
