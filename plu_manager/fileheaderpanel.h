#pragma once

#include <QCheckBox>
#include <QLineEdit>

#include "plu_manager/plufile.h"

namespace plu_manager {

class FileHeaderPanel : public QWidget {
 public:
  explicit FileHeaderPanel(const Texts& texts);

  // Returns false, after a message, if no file was chosen or if the file has no usable header. Throws a RunTimeError if
  // the file cannot be opened.
  bool showHeader(const QString& path);

  QLineEdit* fileNameEdit;
  QLineEdit* versionEdit;
  QLineEdit* dateEdit;
  QLineEdit* pluCountEdit;
  std::array<QCheckBox*, 3> partBoxes;

 private:
  const Texts& texts_;
};

}  // namespace plu_manager
