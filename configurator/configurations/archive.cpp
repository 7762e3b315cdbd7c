#include "configurator/configurations/archive.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStandardPaths>
#include <algorithm>
#include <optional>

#include "configurator/configurations/modelnames.h"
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
  QString modelCode;                 // the text as the file has it; " 1" with its blank matches no model
  std::optional<int> languageIndex;  // index into common::languages
};

constexpr int oldestModelCode = 0;  // code of the model to which configurations without Ref.txt belong

QString modelCodePathIn(const QString& folder) {
  return folder + '/' + datafiles::modelCodeFileName;
}

ModelCodeFile readModelCodeFile(const QString& folder) {
  const QStringList lines = platform::readLines(modelCodePathIn(folder));
  bool isNumber = false;
  const int languageIndex = platform::trimBlanks(lines.value(3)).toInt(&isNumber);
  return {.modelCode = lines.value(0), .languageIndex = isNumber ? std::optional(languageIndex) : std::nullopt};
}

// Whether the folder holds data that can be used. The formats and the indirect-access keys do not count, because they
// are useless without other data files. Nor do the few data files that have no record in ConfInfo.DAT.
bool holdsUsableData(const QString& folder) {
  return std::ranges::any_of(dataFiles(), [&folder](const DataFile& file) {
    return file.validityRecord != 0 && file != datafiles::formats && file != datafiles::indirectAccess &&
           platform::fileExists(file.pathIn(folder));
  });
}

bool isOldestModel(const Session& session) {
  return session.model != nullptr && session.model->code == oldestModelCode;
}

// Whether to add Ref.txt, which names the model, to the folder. Old configurations lack this file; they are for the
// oldest model, unless their data files name another one. A folder without data is not one of them: it was created for
// a configuration that was never filled.
bool needsModelCodeFile(const Session& session, const QString& folder) {
  return isOldestModel(session) && !platform::fileExists(modelCodePathIn(folder)) && holdsUsableData(folder) &&
         !rejectsDataOf(session.modelName, modelOfData(folder));
}

void requireInArchive(const QString& folder) {
  const QFileInfo folderInfo(platform::pathOnDisk(folder));
  if (!folderInfo.isDir() ||
      folderInfo.absolutePath() != QFileInfo(platform::pathOnDisk(archiveFolder())).absoluteFilePath())
    throw RunTimeError(ErrorNumber::PathNotFound);
}

void copyDataFiles(const Session& session, const QString& fromFolder, const QString& toFolder) {
  platform::recoverInterruptedCommit(fromFolder);
  platform::FileTransaction transaction(toFolder);
  for (const DataFile& file : dataFiles())
    if (file.isForThisModel(session) && platform::fileExists(file.pathIn(fromFolder)))
      addDataFileWithSideFile(transaction, file, fromFolder);
  // The copy also needs Ref.txt and ConfInfo.DAT. Without Ref.txt, which names the register's model, the program's list
  // of configurations might leave out the copy. Without ConfInfo.DAT, the copy could not be opened.
  for (const char* const name : {datafiles::modelCodeFileName, datafiles::validityFileName})
    if (platform::fileExists(fromFolder + '/' + name))
      transaction.addCopyFrom(name, fromFolder);
  transaction.commit();
}

template <typename Function>
void createFilledFolder(const QString& folder, const Function& fill) {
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
    if (isReservedForDefaults(name))
      continue;
    const QString folder = configurationFolder(name);
    try {
      platform::recoverInterruptedCommit(folder);
      if (needsModelCodeFile(session, folder))
        writeModelCodeFile(session, folder);
      if (compareModelCodeFile(session, folder) == ModelMatch::Same)
        names += name;
    } catch (const RunTimeError& error) {
      session.log.trace(session.texts[words::errorPrefix] + platform::withLeadingBlank(error.number()) +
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
  return "Default_" + (session.has(common::International) ? session.languageCode() + '_' : QString()) +
         session.model->defaultConfigurationSuffix;
}

ModelMatch compareModelCodeFile(const Session& session, const QString& folder) {
  if (!platform::fileExists(modelCodePathIn(folder)))
    return ModelMatch::Unknown;
  const ModelCodeFile modelFile = readModelCodeFile(folder);
  if (session.model == nullptr || modelFile.modelCode != QString::number(session.model->code))
    return ModelMatch::Other;
  if (!session.has(common::International))
    return ModelMatch::Same;
  if (!modelFile.languageIndex)
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  return *modelFile.languageIndex == session.languageIndex() ? ModelMatch::Same : ModelMatch::Other;
}

bool isForOtherModel(const Session& session, const QString& folder) {
  const ModelMatch match = compareModelCodeFile(session, folder);
  // Two models can have the same code in Ref.txt, so the data files are looked at, too.
  return match == ModelMatch::Other ||
         (holdsUsableData(folder) && ((match == ModelMatch::Unknown && !isOldestModel(session)) ||
                                      rejectsDataOf(session.modelName, modelOfData(folder))));
}

QString modelOfData(const QString& folder) {
  for (const DataFile& file : dataFiles()) {
    if (!platform::fileExists(file.pathIn(folder)))
      continue;
    const QString nameInFile = platform::RecordFile::load(file.pathIn(folder)).at(0, 16).paddedText(0, 16);
    if (const QString model = modelNameInCapitals(platform::trimBlanks(nameInFile));
        common::findModel(model) != nullptr)
      return model;
  }
  return {};
}

QString otherModelMessage(const Texts& texts) {
  return texts.lines({alreadyExists, words::ofAnotherModel});
}

void writeModelCodeFile(const Session& session, const QString& folder) {
  platform::FileTransaction transaction(folder);
  addModelCodeFile(transaction, session);
  transaction.commit();
}

void addModelCodeFile(platform::FileTransaction& transaction, const Session& session) {
  QStringList lines;
  if (session.model != nullptr) {
    const bool isSecondVariant = session.has(common::TwoVariants) && session.registerFacts.isSecondVariant;
    lines = {QString::number(session.model->code), isSecondVariant ? "1" : "0", "0"};
    if (session.has(common::International))
      lines += QString::number(session.languageIndex());
  }
  transaction.addTextFile(datafiles::modelCodeFileName, lines);
}

void addDataFileWithSideFile(platform::FileTransaction& transaction, const DataFile& file, const QString& fromFolder) {
  transaction.addCopyFrom(file.fileName(), fromFolder);
  const QString sideFile = file.sideFileName();
  if (sideFile.isEmpty())
    return;
  if (platform::fileExists(fromFolder + '/' + sideFile))
    transaction.addCopyFrom(sideFile, fromFolder);
  else
    transaction.addDeletion(sideFile);
}

FolderContent checkFolderForDownload(const Session& session, const QString& folder) {
  constexpr QStringView checkedModelCode = u"12";  // the language is checked only for this model
  if (platform::fileExists(modelCodePathIn(folder))) {
    const ModelCodeFile modelFile = readModelCodeFile(folder);
    if (modelFile.modelCode == checkedModelCode && modelFile.languageIndex != session.languageIndex())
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
  } labels[] = {{16, "Lingua", "Zizerivizozir"},
                {15, "Language", "Configurator"},
                {16, "Sprache", "Konfigurator"},
                {16, "Lengua", "Configurator"},
                {16, "Langue", "Configurateur"}};
  const auto& [indent, heading, program] = labels[session.languageIndex()];
  const int languageIndex = readModelCodeFile(folder).languageIndex.value_or(-1);
  const bool isKnown = languageIndex >= 0 && languageIndex < int(common::languages.size());
  const QString code = isKnown ? common::languageCode(common::languages[std::size_t(languageIndex)]) : "???";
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

void duplicateConfiguration(Session& session, const QString& sourceName, const QString& copyName,
                            const std::function<void(const QString& folder)>& adapt) {
  requireInArchive(configurationFolder(sourceName));
  const QString folder = configurationFolder(copyName);
  createFilledFolder(folder, [&] {
    copyDataFiles(session, configurationFolder(sourceName), folder);
    if (adapt)
      adapt(folder);
  });
  session.log.addToHistoryFile(session.texts[copiedFrom] + sourceName + ").", historyPathIn(folder));
}

RecycleResult recycleConfiguration(const QString& folder) {
  requireInArchive(folder);
  platform::recoverInterruptedCommit(folder);
  // If the user's recycle bin cannot be used, Qt would create another one in the working folder. So this is checked
  // first.
  const QFileInfo dataFolder(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
  const QFileInfo recycleBin(dataFolder.filePath() + "/Trash");
  if (!QDir().mkpath(dataFolder.filePath()) || (!recycleBin.exists() && !dataFolder.isWritable()))
    return RecycleResult::NoBin;
  if (recycleBin.exists() && !(recycleBin.isDir() && recycleBin.isWritable()))
    return RecycleResult::Failed;
  platform::callTestHook();
  const QString path = platform::pathOnDisk(folder);
  return platform::retryWhileInUse([&path] { return QFile::moveToTrash(path); }) ? RecycleResult::Done
                                                                                 : RecycleResult::Failed;
}

// Deletes all files in the folder. If the folder has sub-folders or another program is using it, throws and deletes
// nothing.
void emptyConfiguration(const QString& folder) {
  requireInArchive(folder);
  platform::recoverInterruptedCommit(folder);
  if (!platform::folderNamesIn(folder).isEmpty())
    throw platform::RunTimeError(platform::ErrorNumber::PathAccess);
  platform::requireNotInUse(platform::pathOnDisk(folder));
  platform::deleteFiles(folder, "*");
}

void removeConfiguration(const QString& folder) {
  emptyConfiguration(folder);
  platform::removeEmptyFolder(folder);
}

QStringList readHistoryLines(const QString& folder) {
  const QString path = historyPathIn(folder);
  return platform::fileExists(path) ? platform::readLines(path) : QStringList();
}

QString readNotes(const QString& folder) {
  const QString path = folder + '/' + datafiles::notesFileName;
  if (!platform::fileExists(path))
    return {};
  QStringList lines = platform::readLines(path);
  while (!lines.isEmpty() && lines.back().isEmpty())
    lines.removeLast();
  return lines.join(u'\n');
}

void writeNotes(const QString& folder, const QString& notes) {
  platform::writeLines(folder + '/' + datafiles::notesFileName, notes.split(u'\n'));
}

}  // namespace configurator
