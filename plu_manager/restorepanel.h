#pragma once

#include <QListWidget>

#include "plu_manager/plufile.h"
#include "plu_manager/registerlink.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Restores a PLU file to the register: formats the register's database for those fields of the file that can be
// restored, and then sends the file's PLUs.
class RestorePanel : public QWidget {
 public:
  explicit RestorePanel(const Texts& texts);

  // Returns whether the restore succeeded. The caller must have opened the database with link.openDatabase().
  bool restore(RegisterLink& link, const QString& path);

  QLineEdit* fileNameEdit;
  QLineEdit* formatStateEdit;
  QLineEdit* sentCountEdit;
  QLineEdit* startTimeEdit;
  QLineEdit* endTimeEdit;
  QListWidget* errorList;
  ResultLabel* resultLabel;

 private:
  void resetForFile(const QString& path);
  // checkFile() and formatDatabaseFor() return false after telling the user what is wrong. sendPlu() returns false if a
  // PLU failed; the panel then lists the errors.
  bool checkFile(const PluFile& file) const;
  bool formatDatabaseFor(RegisterLink& link, const PluFile& file);
  bool sendPlu(PluControl& database, const PluFile& file);

  const Texts& texts_;
  QWidget* formatSection_;
  QWidget* sendSection_;
};

}  // namespace plu_manager
