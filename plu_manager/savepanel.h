#pragma once

#include "plu_manager/filedialogs.h"
#include "plu_manager/plucontrol.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Reads all PLUs of the register's additional database into a PLU file.
class SavePanel : public QWidget {
 public:
  explicit SavePanel(const Texts& texts);

  // Downloads the PLUs, asks the user for a file, and shows the result. `database` must be open, and its format must
  // have been read with readStructure().
  void save(PluControl& database, FileDialogs& fileDialogs);

  QLineEdit* identifierEdit;
  QLineEdit* readCountEdit;
  ResultLabel* resultLabel;

 private:
  // Returns the number of PLUs that were saved, 0 if the database is empty, or nullopt if the download failed or the
  // file was not saved. Throws what downloadPlu() throws.
  std::optional<int> downloadToFile(PluControl& database, FileDialogs& fileDialogs);
  QString omittedFieldsNote(const Structure& structure) const;

  const Texts& texts_;
};

}  // namespace plu_manager
