#pragma once

#include <QCheckBox>
#include <QLineEdit>

#include "plu_manager/savefile.h"

namespace plu_manager {

class FileHeaderPanel : public QWidget {
 public:
  explicit FileHeaderPanel(const Texts& texts);

  bool showHeaderOrWarn(const QString& path);  // false if no file was chosen, or the file has no usable header

  QLineEdit* fileName;
  QLineEdit* version;
  QLineEdit* date;
  QLineEdit* pluCount;
  std::array<QCheckBox*, 3> heldParts;

 private:
  const Texts& texts_;
};

}  // namespace plu_manager
