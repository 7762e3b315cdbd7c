#pragma once

#include <QCheckBox>
#include <vector>

#include "configurator/databases/engine/field.h"

namespace configurator {

// A word of flags, with a box for each of the first ones.
class FlagBoxes : public QWidget {
  Q_OBJECT

 public:
  FlagBoxes(const Texts& texts, std::span<const Flag> named, int bits, int columns);

  std::vector<QCheckBox*> boxes;

  void setText(const QString& word);
  QString text() const;  // flags without a box stay as they were set; "0" when there is no box at all

 Q_SIGNALS:
  void edited();

 private:
  quint16 word_ = 0;
};

}  // namespace configurator
