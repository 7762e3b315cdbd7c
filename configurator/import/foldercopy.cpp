#include "configurator/import/foldercopy.h"

#include <QFileInfo>
#include <filesystem>

#include "configurator/configurations/archive.h"
#include "configurator/transfer/modelnames.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/fileset.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

struct Copied {
  const DataFile& file;
  Text contents = file.name;
};

// clang-format off
constexpr Copied copied[] = {
    {datafiles::departments}, {datafiles::payments},          {datafiles::internalPlus},   {datafiles::indirectAccess},
    {datafiles::barCodePlus}, {datafiles::merchandiseGroups}, {datafiles::vatRates},       {datafiles::hourBands},
    {datafiles::discounts},   {datafiles::flags},             {datafiles::textParameters}, {datafiles::numbers},
    {datafiles::tables},      {datafiles::levels},            {datafiles::modifiers},      {datafiles::totalizers},
    {datafiles::keyboard},    {datafiles::dates, Text{255}},  {datafiles::tickets},        {datafiles::operators},
    {datafiles::promotions},  {datafiles::customerAccounts},  {datafiles::formats, Text{168}},
};
// clang-format on

std::vector<ConfigurationFile> possibleFiles() {
  std::vector<ConfigurationFile> files{{datafiles::validity}, {datafiles::reference}};
  for (const auto& [file, contents] : copied)
    for (const char* const ending : {file.abbreviation, file.sideFile})
      if (ending != nullptr)
        files.push_back({"descr." + QString(ending), contents});
  files.insert(files.end() - 1, {datafiles::notes});
  return files;
}

// Ref.txt says for which model a configuration was made. Old configurations for the models below may lack this file, so
// a configuration without Ref.txt is accepted for them.
bool mayLackModelCodeFile(const Session& session) {
  static const QStringList models{"VELMORA 180", "VELMORA 240", "VELMORA 310",
                                  "VELMORA 360", "VELMORA 420", "VELMORA DART"};
  return models.contains(session.modelName);
}

std::filesystem::path placeOf(const QString& folder) {
  return QFileInfo(platform::pathWithExistingSpelling(folder)).filesystemFilePath();
}

}  // namespace

QString folderName(const QString& path) {
  return path.mid(std::max(path.lastIndexOf(u'/'), path.lastIndexOf(u'\\')) + 1);
}

bool isSameFolder(const QString& one, const QString& other) {
  std::error_code missing;
  return std::filesystem::equivalent(placeOf(one), placeOf(other), missing);
}

Fit compareModelAndLanguage(const Session& session, const QString& folder) {
  if (session.model == nullptr)
    return Fit::Ours;
  try {
    const ModelMatch match = compareModelCodeFile(session, folder);
    if (match == ModelMatch::Same)
      return Fit::Ours;
    if (match == ModelMatch::Unknown)
      return mayLackModelCodeFile(session) ? Fit::Ours : Fit::OtherModel;
  } catch (const platform::RunTimeError& error) {
    if (!error.is(platform::ErrorNumber::PastEndOfFile))  // the folder names a model, but no language
      throw;
  }
  const bool sameModel =
      platform::readLines(folder + '/' + datafiles::reference).value(0) == QString::number(session.model->code);
  return sameModel ? Fit::OtherLanguage : Fit::OtherModel;
}

// Ref.txt names the model that the folder's configuration is for, but old configurations for some models lack this
// file. Then the headers of the data files tell the model instead.
bool isForeignBackup(const Session& session, const QString& folder) {
  if (!mayLackModelCodeFile(session) || compareModelCodeFile(session, folder) != ModelMatch::Unknown)
    return isForeign(session, folder);
  return std::ranges::any_of(dataFiles(), [&](const DataFile& file) {
    if (!platform::fileExists(file.pathIn(folder)))
      return false;
    const QString name = platform::RecordFile::load(file.pathIn(folder)).at(0, 16).paddedText(0, 16);
    const QString model = modelNameInCapitals(platform::trimBlanks(name));
    return common::findModel(model) != nullptr && !acceptsDataOf(session.modelName, model);
  });
}

std::vector<ConfigurationFile> configurationFilesToCopy(const QString& folder) {
  std::vector<ConfigurationFile> files = possibleFiles();
  for (ConfigurationFile& file : files)
    file.path = platform::pathOfNewestContent(folder, file.name);
  std::erase_if(files, [](const ConfigurationFile& file) { return file.path.isEmpty(); });
  return files;
}

bool isConfigurationFile(const QString& name) {
  const auto isNamed = [&name](const QString& other) { return other.compare(name, Qt::CaseInsensitive) == 0; };
  return std::ranges::any_of(possibleFiles(), isNamed, &ConfigurationFile::name);
}

}  // namespace configurator
