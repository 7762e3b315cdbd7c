#include "keyboard_setup/windows/textfiles.h"

#include <QFileInfo>

#include "keyboard_setup/windows/messages.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"

namespace keyboard_setup {
namespace {

template <class Work>
bool runReportingErrors(const QString& path, Work work) {
  try {
    work();
    return true;
  } catch (const platform::RunTimeError& error) {
    platform::boxes::warning("File " + path + "\r\n" + error.description(), productName);
    return false;
  }
}

QByteArray fileContent(const QString& text) {
  return platform::toAnsi(text) + "\r\n";
}

}  // namespace

bool readTextFile(const QString& path, QString& text) {
  constexpr qint64 maxSize = 1 << 20;  // far more than the settings of a keyboard
  return runReportingErrors(path, [&] {
    const QFileInfo file(platform::pathOnDisk(path));
    platform::recoverInterruptedCommit(file.path());
    if (file.size() > maxSize)
      throw platform::RunTimeError(platform::ErrorNumber::TypeMismatch);
    text = platform::fromAnsi(platform::readFile(path));
  });
}

bool writeTextFile(const QString& path, const QString& text) {
  return runReportingErrors(path, [&] { platform::writeFile(path, fileContent(text)); });
}

bool writeWithBackup(const QString& path, const QString& text, QString& backup) {
  return runReportingErrors(path, [&] {
    const QFileInfo file(platform::pathOnDisk(path));
    platform::FileTransaction transaction(file.path(), platform::FileTransaction::Access::Shared);
    if (file.isFile()) {
      const QByteArray oldContent = platform::readFile(path);
      if (oldContent == fileContent(text))
        return;
      const QString backupName = file.completeBaseName() + ".bak";
      transaction.addFile(backupName, oldContent);
      backup = file.path() + u'/' + backupName;
    }
    transaction.addFile(file.fileName(), fileContent(text));
    transaction.commit();
  });
}

}  // namespace keyboard_setup
