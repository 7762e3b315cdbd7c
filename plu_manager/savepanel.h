#pragma once

#include "plu_manager/dbacontrol.h"
#include "plu_manager/fileboxes.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Reads all PLUs of the register into a save file.
class SavePanel : public QWidget {
 public:
  explicit SavePanel(const Texts& texts);

  void save(DBAControl& control, FileBoxes& files);  // the control is open and has read the structure

  QLineEdit* Text2;  // the format's identifier
  QLineEdit* Text3;  // PLUs read
  ResultLine* Label21;

 private:
  std::optional<int> READPLUDAECR(DBAControl& control, FileBoxes& files);  // the PLUs in the file; none: it failed
  QString leftOut(const StrutturaDba& structure) const;

  const Texts& texts_;
};

}  // namespace plu_manager
