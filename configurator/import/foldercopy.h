#pragma once

#include <QStringList>

#include "configurator/core/session.h"

// A whole configuration on its way into or out of the archive. What fails throws RunTimeError.
namespace configurator {

QString folderName(const QString& path);                      // empty for a drive, whose path ends with a separator
bool isSameFolder(const QString& one, const QString& other);  // by whatever paths it is reached

enum class Fit { Ours, OtherModel, OtherLanguage };
Fit fitOf(const Session& session, const QString& folder);
bool isBackupOfAnotherModel(const Session& session, const QString& folder);  // which an export must not replace

struct ConfigurationFile {
  QString name;     // as a copy spells it
  Text contents{};  // of a data file
  QString path{};   // of its content, which an export that was cut short may not have moved into its place
};
// All without the history, which is the folder's own.
std::vector<ConfigurationFile> configurationFiles(const QString& folder);  // that it has
bool isConfigurationFile(const QString& name);

}  // namespace configurator
