#pragma once

#include "plu_manager/savefile.h"

// The user's choice of save files.
namespace plu_manager {

QString pluFolder();

class FileBoxes {
 public:
  explicit FileBoxes(const Texts& texts) : texts_(texts) {}

  enum class Proposal { None, LastChosen };
  QString chooseToOpen(Proposal proposal);  // empty when cancelled

  // Gives the file its final header and asks for its name until that will do. Empty when the user gives up.
  QString save(SaveFile& file);

 private:
  bool willDo(const QString& name) const;

  const Texts& texts_;
  QString last_;
};

// None, after a message, when the file is cut or damaged.
std::optional<SaveFile> readChecked(const Texts& texts, const QString& path);

}  // namespace plu_manager
