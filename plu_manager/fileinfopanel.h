#pragma once

#include <QCheckBox>
#include <QLineEdit>

#include "plu_manager/savefile.h"

namespace plu_manager {

// What the header of a save file says.
class FileInfoPanel : public QWidget {
 public:
  explicit FileInfoPanel(const Texts& texts);

  bool LEGGIINFODAFILE(const QString& path);  // false, after a message, when there is nothing to show

  QLineEdit* Text8;                 // path
  QLineEdit* Text9;                 // version
  QLineEdit* Text10;                // date
  QLineEdit* Text11;                // number of PLUs
  std::array<QCheckBox*, 3> Check;  // the parts that the file holds

 private:
  const Texts& texts_;
};

}  // namespace plu_manager
