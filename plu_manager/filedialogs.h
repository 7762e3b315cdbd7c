#pragma once

#include <functional>

#include "plu_manager/plufile.h"

// Lets the user choose the files in which PLUs are saved, and reads and writes these files.
namespace plu_manager {

QString pluFolder();
void tryToMakePluFolder();

class FileDialogs {
 public:
  explicit FileDialogs(const Texts& texts) : texts_(texts) {}

  enum class Proposal { None, LastFile };
  QString chooseFile(Proposal proposal);  // empty when cancelled

  // Completes the header of the file, then asks the user for a path until the file could be written there. Returns the
  // path, or an empty text if the user cancels and confirmCancel() returns true. If writing fails, the user sees
  // errorPrefix and the reason.
  QString saveAs(
      PluFile& file, const char* errorPrefix, const std::function<bool()>& confirmCancel = [] { return true; });

 private:
  bool confirmPath(const QString& path) const;

  const Texts& texts_;
  QString lastPath_;     // of a file that could be used or was written
  QString unsavedPath_;  // if the user gave up saving: the path that the next attempt proposes
};

// Returns nullopt, after a message, if the file cannot be read or is damaged.
std::optional<PluFile> readPluFile(const Texts& texts, const QString& path);

}  // namespace plu_manager
