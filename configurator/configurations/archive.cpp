#include "configurator/configurations/archive.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <algorithm>
#include <optional>

#include "configurator/configurations/validity.h"
#include "configurator/core/datafiles.h"
#include "configurator/core/messages.h"
#include "platform/blanks.h"
#include "platform/disk.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;

constexpr auto copiedFrom = Text{629};
constexpr auto alreadyExists = Text{665};

QString archiveFolder() {
  return platform::programFolder() + "/Clienti";
}

struct ModelCodeFile {
  QString modelCode;            // the text as the file has it; " 1" with its blank matches no model
  std::optional<int> language;  // index into common::languages
};

constexpr int oldestModel = 0;  // code of the model to which configurations without Ref.txt belong

QString modelCodeFilePathIn(const QString& folder) {
  return folder + '/' + datafiles::reference;
}

ModelCodeFile readModelCodeFile(const QString& folder) {
  const QStringList lines = platform::readLines(modelCodeFilePathIn(folder));
  bool isNumber = false;
  const int language = platform::trimBlanks(lines.value(3)).toInt(&isNumber);
  return {.modelCode = lines.value(0), .language = isNumber ? std::optional(language) : std::nullopt};
}

// Whether the folder holds data of a register. Descr.QZV and the file of the indirect-access keys do not count, because
// they are useless without other data files. Files for which ConfInfo.DAT has no record do not count either.
bool holdsUsableData(const QString& folder) {
  return std::ranges::any_of(dataFiles(), [&folder](const DataFile& file) {
    return file.validityRecord != 0 && file != datafiles::formats && file != datafiles::indirectAccess &&
           platform::fileExists(file.pathIn(folder));
  });
}

bool isOldestModel(const Session& session) {
  return session.model != nullptr && session.model->code == oldestModel;
}

// Whether the configuration is for the program's model and language. The file Ref.txt in its folder tells this. Old
// configurations may lack Ref.txt: they count as configurations for oldestModel, and if the program works for this
// model, the missing file is added. A folder without data gets no Ref.txt, because it was created for a configuration
// that was never filled.
bool checkOrAddModelCode(Session& session, const QString& name) {
  const QString folder = configurationFolder(name);
  platform::recoverInterruptedCommit(folder);
  const ModelMatch match = compareModelCodeFile(session, folder);
  if (match != ModelMatch::Unknown || !isOldestModel(session) || !holdsUsableData(folder))
    return match == ModelMatch::Same;
  writeModelCodeFile(session, folder);
  return true;
}

void requireInArchive(const QString& folder) {
  const QFileInfo place(platform::pathWithExistingSpelling(folder));
  if (!place.isDir() ||
      place.absolutePath() != QFileInfo(platform::pathWithExistingSpelling(archiveFolder())).absoluteFilePath())
    throw RunTimeError(ErrorNumber::PathNotFound);
}

void copyDataFiles(const Session& session, const QString& from, const QString& to) {
  platform::recoverInterruptedCommit(from);
  platform::FileSet set(to);
  for (const DataFile& file : dataFiles())
    if (file.isForThisModel(session) && platform::fileExists(file.pathIn(from)))
      addDataFileWithSideFile(set, file, from);
  // Without Ref.txt, which names the register's model, the program's list of configurations might leave out the copy.
  // Without ConfInfo.DAT, the copy could not be opened.
  for (const char* const name : {datafiles::reference, datafiles::validity})
    if (platform::fileExists(from + '/' + name))
      set.addCopyFrom(name, from);
  set.commit();
}

template <typename Filling>
void createFilledFolder(const QString& folder, const Filling& fill) {
  platform::createNewFolder(folder);
  try {
    fill();
  } catch (...) {
    removeConfiguration(folder);
    throw;
  }
}

}  // namespace

QString configurationFolder(const QString& name) {
  return archiveFolder() + '/' + name;
}

QStringList configurationNames(Session& session) {
  QStringList names;
  for (const QString& name : platform::folderNamesIn(archiveFolder())) {
    try {
      if (!isReservedForDefaults(name) && checkOrAddModelCode(session, name))
        names += name;
    } catch (const RunTimeError& error) {
      session.log.trace(session.texts[words::errorIs] + platform::withBlankOrMinus(error.number()) +
                        " nel modulo ROUTINE_G (AGGIORNAELENCO) : " + name);
    }
  }
  return names;
}

bool isReservedForDefaults(const QString& name) {
  return name.contains("DEFAULT", Qt::CaseInsensitive);
}

bool isValidConfigurationName(const QString& name) {
  return !name.isEmpty() && !isReservedForDefaults(name) && platform::hasOnlyWordCharacters(name);
}

QString defaultConfigurationName(const Session& session) {
  if (session.model == nullptr || session.model->defaultConfigurationSuffix == nullptr)
    return {};
  const bool ownLanguage = session.has(common::International) && session.language != common::Language::Italian;
  return "Default_" + (ownLanguage ? session.languageCode() + '_' : QString()) +
         session.model->defaultConfigurationSuffix;
}

ModelMatch compareModelCodeFile(const Session& session, const QString& folder) {
  if (!platform::fileExists(modelCodeFilePathIn(folder)))
    return ModelMatch::Unknown;
  const ModelCodeFile reference = readModelCodeFile(folder);
  if (session.model == nullptr || reference.modelCode != QString::number(session.model->code))
    return ModelMatch::Other;
  if (!session.has(common::International))
    return ModelMatch::Same;
  if (!reference.language)
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  return *reference.language == session.languageIndex() ? ModelMatch::Same : ModelMatch::Other;
}

bool isForeign(const Session& session, const QString& folder) {
  const ModelMatch match = compareModelCodeFile(session, folder);
  return match == ModelMatch::Other ||
         (match == ModelMatch::Unknown && !isOldestModel(session) && holdsUsableData(folder));
}

QString otherModelMessage(const Texts& texts) {
  return texts.lines({alreadyExists, words::ofAnotherModel});
}

void writeModelCodeFile(const Session& session, const QString& folder) {
  platform::FileSet set(folder);
  addModelCodeFile(set, session);
  set.commit();
}

void addModelCodeFile(platform::FileSet& set, const Session& session) {
  QStringList lines;
  if (session.model != nullptr) {
    const bool flag = session.has(common::TwoVariants) && session.facts.isSecondVariant;
    lines = {QString::number(session.model->code), flag ? "1" : "0", "0"};
    if (session.has(common::International))
      lines += QString::number(session.languageIndex());
  }
  set.addTextFile(datafiles::reference, lines);
}

void addDataFileWithSideFile(platform::FileSet& set, const DataFile& file, const QString& fromFolder) {
  set.addCopyFrom(file.fileName(), fromFolder);
  const QString side = file.sideFileName();
  if (side.isEmpty())
    return;
  if (platform::fileExists(fromFolder + '/' + side))
    set.addCopyFrom(side, fromFolder);
  else
    set.addDeletion(side);
}

FolderContent checkFolderForDownload(const Session& session, const QString& folder) {
  constexpr QStringView checkedModel = u"12";  // only configurations of this model have their language checked here
  if (platform::fileExists(modelCodeFilePathIn(folder))) {
    const ModelCodeFile reference = readModelCodeFile(folder);
    if (reference.modelCode == checkedModel && reference.language != session.languageIndex())
      return FolderContent::OtherLanguage;
  }
  return holdsUsableData(folder) ? FolderContent::Filled : FolderContent::Empty;
}

QString otherLanguageMessage(const Session& session, const QString& folder) {
  // One row for each language, in the order of common::languages.
  constexpr struct {
    int indent;
    const char* heading;
    const char* program;
  } words[] = {{16, "Lingua", "Zizerivizozir"},
               {15, "Language", "Configurator"},
               {16, "Sprache", "Konfigurator"},
               {16, "Lengua", "Configurator"},
               {16, "Langue", "Configurateur"}};
  const auto& [indent, heading, program] = words[session.languageIndex()];
  const int language = readModelCodeFile(folder).language.value_or(-1);
  const bool known = language >= 0 && language < int(common::languages.size());
  const QString code = known ? common::languageCode(common::languages[std::size_t(language)]) : "???";
  const auto blanks = [](int count) { return QString(count, u' '); };
  return '\n' + (blanks(indent) + heading).leftJustified(47) + '\n' +       //
         blanks(3) + QString(33, u'-') + blanks(10) + "\n\n" +              //
         blanks(8) + session.languageCode() + blanks(6) + program + '\n' +  //
         blanks(8) + code + "     DataBase\n\n\n" +                         //
         blanks(4) + session.texts.trimmed(words::operationCancelled) + blanks(12) + "\n\n";
}

void createConfigurationFolder(Session& session, const QString& folder) {
  session.createdFolder.clear();
  if (platform::folderExists(folder))
    return;
  createFilledFolder(folder, [&folder] { createEmptyValidityFile(folder); });
  session.createdFolder = folder;
}

void duplicateConfiguration(Session& session, const QString& sourceName, const QString& copyName) {
  const QString folder = configurationFolder(copyName);
  createFilledFolder(folder, [&] { copyDataFiles(session, configurationFolder(sourceName), folder); });
  session.log.addToHistoryFile(session.texts[copiedFrom] + sourceName + ").", historyPathIn(folder));
}

Recycled recycleConfiguration(const QString& folder) {
  requireInArchive(folder);
  platform::recoverInterruptedCommit(folder);
  // Checks first whether the user's recycle bin can be used. If it cannot, Qt would create another one in the working
  // folder.
  const QFileInfo home(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
  const QFileInfo bin(home.filePath() + "/Trash");
  if (!QDir().mkpath(home.filePath()) || (!bin.exists() && !home.isWritable()))
    return Recycled::WithoutBin;
  if (bin.exists() && !(bin.isDir() && bin.isWritable()))
    return Recycled::No;
  platform::callTestHook();
  const QString place = platform::pathWithExistingSpelling(folder);
  return platform::retryWhileInUse([&place] { return QFile::moveToTrash(place); }) ? Recycled::Yes : Recycled::No;
}

// If the folder has sub-folders or another program is using it, throws and deletes nothing.
void emptyConfiguration(const QString& folder) {
  requireInArchive(folder);
  platform::recoverInterruptedCommit(folder);
  if (!platform::folderNamesIn(folder).isEmpty())
    throw platform::RunTimeError(platform::ErrorNumber::PathAccess);
  platform::requireNotInUse(platform::pathWithExistingSpelling(folder));
  platform::deleteFiles(folder, "*");
}

void removeConfiguration(const QString& folder) {
  emptyConfiguration(folder);
  platform::removeEmptyFolder(folder);
}

QStringList readHistoryLines(const QString& folder) {
  const QString file = historyPathIn(folder);
  return platform::fileExists(file) ? platform::readLines(file) : QStringList();
}

QString readNotes(const QString& folder) {
  const QString file = folder + '/' + datafiles::notes;
  if (!platform::fileExists(file))
    return {};
  QStringList lines = platform::readLines(file);
  while (!lines.isEmpty() && lines.back().isEmpty())
    lines.removeLast();
  return lines.join(u'\n');
}

void writeNotes(const QString& folder, const QString& notes) {
  platform::writeLines(folder + '/' + datafiles::notes, notes.split(u'\n'));
}

}  // namespace configurator
