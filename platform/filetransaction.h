#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "platform/recordfile.h"

namespace platform {

// Replaces several files of a folder together. If the program dies during commit(), recoverInterruptedCommit() leaves
// the folder with either all old files or all new ones, but see Access::Shared. Nothing on the disk changes before
// commit(). Calls that fail throw RunTimeError.
class FileTransaction {
 public:
  enum class Access {
    Exclusive,
    // For a folder that others may change too, such as one on a pen drive. If the program dies during commit() and
    // somebody then changes one of the files, recoverInterruptedCommit() does not finish the replacement, but leaves
    // all files as they are.
    Shared,
  };
  explicit FileTransaction(const QString& folder, Access access = Access::Exclusive)
      : folder_(folder), access_(access) {}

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
  void add(File file);  // replaces an earlier entry of the same name
  void writeDrafts(const QString& draftFolder) const;

  QString folder_;
  Access access_;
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
