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
bool reported(const QString& path, Work work) {
  try {
    work();
    return true;
  } catch (const platform::RunTimeError& error) {
    platform::boxes::exclamation("File " + path + "\r\n" + error.description(), productName);
    return false;
  }
}

QByteArray contentOf(const QString& text) {
  return platform::toAnsi(text) + "\r\n";
}

QString backupOf(QString path) {
  static const QRegularExpression extension(QStringLiteral(R"(\.[^./\\:]*$)"));
  return path.remove(extension) + ".bak";
}

}  // namespace

bool readTextFile(const QString& path, QString& text) {
  constexpr qint64 longest = 1 << 20;  // far more than the settings of a keyboard
  return reported(path, [&] {
    if (QFileInfo(platform::locate(path)).size() > longest)
      throw platform::RunTimeError(platform::ErrorNumber::TypeMismatch);
    text = platform::fromAnsi(platform::readFile(path));
  });
}

bool writeTextFile(const QString& path, const QString& text) {
  return reported(path, [&] { platform::writeFile(path, contentOf(text)); });
}

bool replaceTextFile(const QString& path, const QString& text) {
  return reported(path, [&] {
    if (platform::fileExists(path)) {
      const QByteArray former = platform::readFile(path);
      if (former == contentOf(text))
        return;
      platform::writeFile(backupOf(path), former);
    }
    platform::writeFile(path, contentOf(text));
  });
}

}  // namespace keyboard_setup
