#pragma once

#include <QStringList>
#include <optional>
#include <vector>

#include "platform/recordfile.h"

namespace platform {

// Files of one folder that are replaced together: whenever the program dies, the folder has all of the old ones or,
// after finishReplacing(), all of the new. Nothing on the disk changes before replace(). What fails throws
// RunTimeError.
class FileSet {
 public:
  enum class Writers {
    ProgramAlone,
    OthersToo,  // a set that was cut short says what it replaces, and is dropped when somebody has written there since
  };
  explicit FileSet(const QString& folder, Writers writers = Writers::ProgramAlone)
      : folder_(folder), writers_(writers) {}

  void write(const QString& name, const QByteArray& content);
  void write(const RecordFile& file);  // under its own name
  void writeLines(const QString& name, const QStringList& lines);
  void copy(const QString& name, const QString& fromFolder);
  void remove(const QString& name);  // if it is there

  void replace() const;

 private:
  struct File {
    QString name;
    std::optional<QByteArray> content;  // none: it goes
  };
  void add(File file);
  void prepare(const QString& draft) const;

  QString folder_;
  Writers writers_;
  std::vector<File> files_;
};

// Finishes or undoes a replacement that was cut short. Whoever begins to use a folder calls it first.
void finishReplacing(const QString& folder);
// For those who may not change the folder: where the file is that it would then have under the name. Empty: none.
QString settledFile(const QString& folder, const QString& name);

}  // namespace platform
