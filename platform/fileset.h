#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "platform/recordfile.h"

namespace platform {

// Replaces several files of a folder together. If the program dies during commit(), recoverInterruptedCommit() leaves
// the folder with either all old files or all new ones; for an exception see Writers::OthersToo. Nothing on the disk
// changes before commit(). Calls that fail throw RunTimeError.
class FileSet {
 public:
  enum class Writers {
    ProgramAlone,
    // For a folder that others may change too, such as one on a pen drive. If the program dies during commit() and
    // somebody then changes one of the files, recoverInterruptedCommit() does not finish the replacement, but leaves
    // all files as they are.
    OthersToo,
  };
  explicit FileSet(const QString& folder, Writers writers = Writers::ProgramAlone)
      : folder_(folder), writers_(writers) {}

  void addFile(const QString& name, const QByteArray& content);
  void addFile(const RecordFile& file);  // under the name that the file has
  void addTextFile(const QString& name, const QStringList& lines);
  void addCopyFrom(const QString& name, const QString& fromFolder);
  void addDeletion(const QString& name);  // a file that does not exist is no error

  void commit() const;

 private:
  struct File {
    QString name;
    std::optional<QByteArray> content;  // nullopt: the file is deleted
  };
  void addOrReplace(File file);  // replaces an earlier entry of the same name
  void writeDrafts(const QString& draftFolder) const;

  QString folder_;
  Writers writers_;
  std::vector<File> files_;
};

// Finishes or undoes a replacement that was interrupted. To be called before a program reads or changes the files of a
// folder.
void recoverInterruptedCommit(const QString& folder);
// Returns the path of the file that has the newest content of `name`, without changing the folder. After an interrupted
// replacement, this may be a file that recoverInterruptedCommit() has yet to move into place. Empty if the file does
// not exist or is to be deleted.
QString pathOfNewestContent(const QString& folder, const QString& name);

}  // namespace platform
