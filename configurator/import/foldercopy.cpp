#include "configurator/import/foldercopy.h"

#include <QFileInfo>
#include <filesystem>

#include "configurator/configurations/archive.h"
#include "configurator/configurations/modelnames.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

struct CopiedFile {
  const DataFile& file;
  Text caption = file.name;
};

// clang-format off
constexpr CopiedFile copiedFiles[] = {
    {datafiles::departments},      {datafiles::payments},           {datafiles::internalPlu},
    {datafiles::indirectAccess},   {datafiles::barCodePlu},         {datafiles::merchandiseGroups},
    {datafiles::vatRates},         {datafiles::hourBands},          {datafiles::discounts},
    {datafiles::flags},            {datafiles::textParameters},     {datafiles::numericParameters},
    {datafiles::tables},           {datafiles::levels},             {datafiles::modifiers},
    {datafiles::totalizers},       {datafiles::keyboard},           {datafiles::dates, Text{255}},
    {datafiles::tickets},          {datafiles::operators},          {datafiles::promotions},
    {datafiles::customerAccounts}, {datafiles::formats, Text{168}},
};
// clang-format on

std::vector<ConfigurationFile> configurationFiles() {
  std::vector<ConfigurationFile> files{{datafiles::validityFileName}, {datafiles::modelCodeFileName}};
  for (const auto& [file, caption] : copiedFiles)
    for (const QString& name : {file.fileName(), file.sideFileName()})
      if (!name.isEmpty())
        files.push_back({name, caption});
  files.insert(files.end() - 1, {datafiles::notesFileName});
  return files;
}

// Ref.txt says for which model a configuration was made. Old configurations for the models below may lack this file, so
// a configuration without Ref.txt is accepted for them, unless its data files name another model.
bool mayLackModelCodeFile(const Session& session) {
  static const QStringList models{"VELMORA 180", "VELMORA 240", "VELMORA 310",
                                  "VELMORA 360", "VELMORA 420", "VELMORA DART"};
  return models.contains(session.modelName);
}

std::filesystem::path filesystemPath(const QString& folder) {
  return QFileInfo(platform::pathOnDisk(folder)).filesystemFilePath();
}

}  // namespace

QString folderName(const QString& path) {
  return path.mid(std::max(path.lastIndexOf(u'/'), path.lastIndexOf(u'\\')) + 1);
}

bool isSameFolder(const QString& one, const QString& other) {
  std::error_code error;
  return std::filesystem::equivalent(filesystemPath(one), filesystemPath(other), error);
}

ConfigurationMatch compareModelAndLanguage(const Session& session, const QString& folder) {
  if (session.model == nullptr)
    return ConfigurationMatch::Same;
  try {
    const ModelMatch match = compareModelCodeFile(session, folder);
    if (match == ModelMatch::Same)
      return ConfigurationMatch::Same;
    if (match == ModelMatch::Unknown) {
      const bool isOldConfiguration =
          mayLackModelCodeFile(session) && !rejectsDataOf(session.modelName, modelOfData(folder));
      return isOldConfiguration ? ConfigurationMatch::Same : ConfigurationMatch::OtherModel;
    }
  } catch (const platform::RunTimeError& error) {
    if (!error.is(platform::ErrorNumber::PastEndOfFile))  // the folder names a model, but no language
      throw;
  }
  const bool isSameModel =
      platform::readLines(folder + '/' + datafiles::modelCodeFileName).value(0) == QString::number(session.model->code);
  return isSameModel ? ConfigurationMatch::OtherLanguage : ConfigurationMatch::OtherModel;
}

// Finds out the model of the backup from Ref.txt. Old configurations for some models lack this file: their model is
// found in the headers of the data files instead.
bool isBackupForOtherModel(const Session& session, const QString& folder) {
  if (!mayLackModelCodeFile(session) || compareModelCodeFile(session, folder) != ModelMatch::Unknown)
    return isForOtherModel(session, folder);
  return rejectsDataOf(session.modelName, modelOfData(folder));
}

std::vector<ConfigurationFile> configurationFilesToCopy(const QString& folder) {
  std::vector<ConfigurationFile> files = configurationFiles();
  for (ConfigurationFile& file : files)
    file.path = platform::pathOfNewestContent(folder, file.name);
  std::erase_if(files, [](const ConfigurationFile& file) { return file.path.isEmpty(); });
  return files;
}

bool holdsConfiguration(const QString& folder) {
  return std::ranges::any_of(configurationFilesToCopy(folder),
                             [](const ConfigurationFile& file) { return file.name != datafiles::notesFileName; });
}

bool isConfigurationFile(const QString& name) {
  const auto isNamed = [&name](const QString& other) { return other.compare(name, Qt::CaseInsensitive) == 0; };
  return std::ranges::any_of(configurationFiles(), isNamed, &ConfigurationFile::name);
}

}  // namespace configurator
