#pragma once

#include <QStringList>

#include "configurator/core/session.h"

// For copying a whole configuration into or out of the archive. Functions that fail throw RunTimeError.
namespace configurator {

QString folderName(const QString& path);                      // empty for a drive, whose path ends with a separator
bool isSameFolder(const QString& one, const QString& other);  // also if the paths differ, for example by a link

enum class ConfigurationMatch { Same, OtherModel, OtherLanguage };
ConfigurationMatch compareModelAndLanguage(const Session& session, const QString& folder);
// Whether the folder has a backup for another model or language. An export must not replace such a backup.
bool isBackupForOtherModel(const Session& session, const QString& folder);

struct ConfigurationFile {
  QString name;    // the name that the file gets in a copy
  Text caption{};  // what a data file contains; not set for other files
  QString path{};  // where the file is: an interrupted export may have left it under another name
};
// Returns the files in the folder that are copied with the configuration. The history file is left out, because it
// tells what was done in this folder.
std::vector<ConfigurationFile> configurationFilesToCopy(const QString& folder);
bool holdsConfiguration(const QString& folder);  // false for a folder that has nothing but notes
bool isConfigurationFile(const QString& name);

}  // namespace configurator
