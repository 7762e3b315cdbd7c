#pragma once

#include <QListWidget>

#include "plu_manager/registerlink.h"
#include "plu_manager/savefile.h"
#include "plu_manager/widgets.h"

namespace plu_manager {

// Formats the register's database as a save file has it, and sends that file's PLUs.
class RestorePanel : public QWidget {
 public:
  explicit RestorePanel(const Texts& texts);

  bool RESTOREDATIDAFILE(RegisterLink& link, const QString& path);  // the database is open; whether all was sent

  QLineEdit* Text5;    // path
  QLineEdit* Text6;    // how the formatting went
  QLineEdit* Text7;    // PLUs sent
  QLineEdit* Text14;   // when the sending began
  QLineEdit* Text15;   // and when it ended
  QListWidget* List2;  // the register's refusals
  ResultLine* Label22;

 private:
  void begin(const QString& path);
  bool isRestorable(const SaveFile& file) const;
  bool ConDatiDaFileFormatta(RegisterLink& link, const SaveFile& file);
  bool sendPlus(DBAControl& control, const SaveFile& file);

  const Texts& texts_;
  QWidget* formatting_;
  QWidget* sending_;
};

}  // namespace plu_manager
