#pragma once

#include <QCheckBox>
#include <QLineEdit>

#include "plu_manager/savefile.h"

namespace plu_manager {

// What the header of a save file says.
class FileHeaderPanel : public QWidget {
 public:
  explicit FileHeaderPanel(const Texts& texts);

  bool showHeader(const QString& path);  // false, after a message, when there is nothing to show

  QLineEdit* fileName;
  QLineEdit* version;
  QLineEdit* date;
  QLineEdit* pluCount;
  std::array<QCheckBox*, 3> heldParts;

 private:
  const Texts& texts_;
};

}  // namespace plu_manager
