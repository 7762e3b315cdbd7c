#include "simulator/temporarysettings.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QLockFile>
#include <iostream>

#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/textfile.h"
#include "simulator/console.h"

#ifdef Q_OS_WIN
#include <windows.h>
#endif

namespace simulator {
namespace {

constexpr const char* restoreOption = "--keep-settings";

QString readSetting(const QString& file, const QString& section, const QString& key) {
  constexpr int maxLength = 4096;
  return platform::readIniValue(file, section, key, maxLength);
}

// Writes a setting into an INI file. An empty value removes the key.
bool writeSetting(const QString& file, const QString& section, const QString& key, const QString& value) {
  // Only one process may write the file at a time. Ctrl+C ends all simulated devices at the same moment, and all of
  // them restore settings then.
  QLockFile lockFile(file + ".lock");
  if (!lockFile.lock())
    return false;
  return value.isEmpty() ? platform::removeIniKey(file, section, key)
                         : platform::writeIniValueBefore(file, section, key, value, "PORT SETTING");
}

// Restores the settings that the user had before the simulator changed them. Each line of the backup file has the file,
// the section and the key of a setting, then the simulator's value and the user's. A setting that the user has changed
// meanwhile stays as it is. So do the settings after it in the same section, because they may belong to the new value,
// as a port belongs to a network address.
bool restoreUserSettings(const QString& backupPath) {
  try {
    if (!platform::fileExists(backupPath))
      return true;
    QStringList changedSection;
    for (const QString& line : platform::readLines(backupPath)) {
      const QStringList columns = line.split(u'\t');
      if (columns.size() != 5)
        continue;
      const QString file = QFileInfo(backupPath).path() + '/' + columns[0];
      const QStringList section = columns.first(2);
      if (!columns.sliced(3).contains(readSetting(file, columns[1], columns[2])))
        changedSection = section;
      if (section != changedSection && !writeSetting(file, columns[1], columns[2], columns[4]))
        throw platform::RunTimeError(platform::ErrorNumber::PermissionDenied);
    }
    platform::deleteFile(backupPath);
    return true;
  } catch (const platform::RunTimeError& error) {
    printError(
        QStringLiteral("Cannot put back the settings that %1 lists: error %2").arg(backupPath).arg(error.number()));
    return false;
  }
}

// Returns a hash of the backup file, or an empty text if the file cannot be read. A changed hash shows that the
// simulator was started again for the same suite and has written a new backup file.
QString fileFingerprint(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? platform::contentHash(file.readAll()) : QString();
}

}  // namespace

TemporarySettings::TemporarySettings(const QString& suiteFolder)
    : suiteFolder_(suiteFolder),
      backupPath_(suiteFolder + '/' + QFileInfo(QCoreApplication::applicationFilePath()).baseName() + ".before") {}

TemporarySettings::~TemporarySettings() {
  restoreProcess_.closeWriteChannel();
  restoreProcess_.waitForFinished();
}

bool TemporarySettings::apply(const std::vector<SuiteSetting>& settings) {
  if (!restoreUserSettings(backupPath_))
    return false;
  try {
    QStringList lines;
    for (const auto& [file, section, key, value] : settings)
      lines += QStringList{file, section, key, value, readSetting(suiteFolder_ + '/' + file, section, key)}.join(u'\t');
    platform::writeLines(backupPath_, lines);
  } catch (const platform::RunTimeError&) {
    return false;
  }
  restoreProcess_.setProcessChannelMode(QProcess::ForwardedChannels);
  restoreProcess_.start(QCoreApplication::applicationFilePath(),
                        {restoreOption, backupPath_, fileFingerprint(backupPath_)});
  return restoreProcess_.waitForStarted() && std::ranges::all_of(settings, [this](const SuiteSetting& setting) {
           return writeSetting(suiteFolder_ + '/' + setting.file, setting.section, setting.key, setting.value);
         });
}

bool handleRestoreOption(const QStringList& arguments) {
  if (arguments.value(1) != QLatin1StringView(restoreOption))
    return false;
  const QString backupPath = arguments.value(2);
  catchEndSignals();  // this process must outlive the device
#ifdef Q_OS_WIN
  FreeConsole();  // closing the console would end this process, too
#endif
  while (std::cin.get() != std::char_traits<char>::eof()) {
  }
  // The settings are restored only if the backup file is unchanged. If the file has changed, a second simulator was
  // started for this suite, and restores them when it ends.
  if (fileFingerprint(backupPath) == arguments.value(3))
    restoreUserSettings(backupPath);
  return true;
}

}  // namespace simulator
