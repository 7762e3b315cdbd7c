#include "keyboard_setup/windows/textfiles.h"

#include <QFileInfo>
#include <QRegularExpression>

#include "keyboard_setup/windows/messages.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"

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

QString backupPath(QString path) {
  static const QRegularExpression extension(QStringLiteral(R"(\.[^./\\:]*$)"));
  return path.remove(extension) + ".bak";
}

}  // namespace

bool readTextFile(const QString& path, QString& text) {
  constexpr qint64 maxSize = 1 << 20;  // far more than the settings of a keyboard
  return runReportingErrors(path, [&] {
    if (QFileInfo(platform::pathOnDisk(path)).size() > maxSize)
      throw platform::RunTimeError(platform::ErrorNumber::TypeMismatch);
    text = platform::fromAnsi(platform::readFile(path));
  });
}

bool writeTextFile(const QString& path, const QString& text) {
  return runReportingErrors(path, [&] { platform::writeFile(path, fileContent(text)); });
}

bool writeWithBackup(const QString& path, const QString& text, QString& backup) {
  return runReportingErrors(path, [&] {
    if (platform::fileExists(path)) {
      const QByteArray oldContent = platform::readFile(path);
      if (oldContent == fileContent(text))
        return;
      platform::writeFile(backupPath(path), oldContent);
      backup = backupPath(path);
    }
    platform::writeFile(path, fileContent(text));
  });
}

}  // namespace keyboard_setup
