#pragma once

#include <functional>

#include "plu_manager/savefile.h"

// The user's choice of save files.
namespace plu_manager {

QString pluFolder();
void makePluFolder();  // if it may

class FileBoxes {
 public:
  explicit FileBoxes(const Texts& texts) : texts_(texts) {}

  enum class Proposal { None, LastChosen };
  QString chooseToOpen(Proposal proposal);  // empty when cancelled

  // Gives the file its final header and asks for its name until it could be written there. Empty when the user gives
  // up, which he may be asked about. The words stand before an error.
  QString save(
      SaveFile& file, const char* errorWords, const std::function<bool()>& givesUp = [] { return true; });

 private:
  bool willDo(const QString& name) const;

  const Texts& texts_;
  QString last_;
  QString unwritten_;  // the name that would not do before the user gave up
};

// None, after a message, when the file is cut or damaged.
std::optional<SaveFile> readChecked(const Texts& texts, const QString& path);

}  // namespace plu_manager
