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

struct Reference {
  QString modelCode;            // the text as the file has it; " 1" with its blank matches no model
  std::optional<int> language;  // index into common::languages
};

constexpr int oldestModel = 0;  // the model of configurations without Ref.txt

QString referenceFile(const QString& folder) {
  return folder + '/' + datafiles::reference;
}

Reference readReference(const QString& folder) {
  const QStringList lines = platform::readLines(referenceFile(folder));
  bool isNumber = false;
  const int language = platform::trimBlanks(lines.value(3)).toInt(&isNumber);
  return {.modelCode = lines.value(0), .language = isNumber ? std::optional(language) : std::nullopt};
}

// Whether the folder holds data of a register. Descr.QZV, which has only the sizes of databases, and the file of the
// indirect-access keys do not count, because they are worth nothing without the other data files.
bool holdsData(const QString& folder) {
  return std::ranges::any_of(dataFiles(), [&folder](const DataFile& file) {
    return file.validityRecord != 0 && file != datafiles::formats && file != datafiles::indirectAccess &&
           platform::fileExists(file.pathIn(folder));
  });
}

bool isOldestModel(const Session& session) {
  return session.model != nullptr && session.model->code == oldestModel;
}

// Whether the configuration is for the program's model and language, which its Ref.txt names. The oldest configurations
// have no Ref.txt. They are all for oldestModel, so if the program works for this model, the missing file is added. A
// folder without data gets no Ref.txt, because it was created for a configuration that was never filled.
bool isListed(Session& session, const QString& name) {
  const QString folder = configurationFolder(name);
  platform::finishReplacing(folder);
  const Owner owner = ownerOf(session, folder);
  if (owner != Owner::Nobody || !isOldestModel(session) || !holdsData(folder))
    return owner == Owner::Ours;
  writeOwner(session, folder);
  return true;
}

void requireInArchive(const QString& folder) {
  const QFileInfo place(platform::locate(folder));
  if (!place.isDir() || place.absolutePath() != QFileInfo(platform::locate(archiveFolder())).absoluteFilePath())
    throw RunTimeError(ErrorNumber::PathNotFound);
}

void copyData(const Session& session, const QString& from, const QString& to) {
  platform::finishReplacing(from);
  platform::FileSet set(to);
  for (const DataFile& file : dataFiles())
    if (file.isKeptBy(session) && platform::fileExists(file.pathIn(from)))
      addDataFile(set, file, from);
  // Without these two files the copy would not be recognised as a configuration.
  for (const char* const name : {datafiles::reference, datafiles::validity})
    if (platform::fileExists(from + '/' + name))
      set.copy(name, from);
  set.replace();
}

template <typename Filling>
void fillOrRemove(const QString& folder, const Filling& fill) {
  platform::createFolder(folder);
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

QStringList configurations(Session& session) {
  QStringList names;
  for (const QString& name : platform::foldersIn(archiveFolder())) {
    try {
      if (!isReservedName(name) && isListed(session, name))
        names += name;
    } catch (const RunTimeError& error) {
      session.log.trace(session.texts[words::errorIs] + platform::spaced(error.number()) +
                        " nel modulo ROUTINE_G (AGGIORNAELENCO) : " + name);
    }
  }
  return names;
}

bool isReservedName(const QString& name) {
  return name.contains("DEFAULT", Qt::CaseInsensitive);
}

bool isConfigurationName(const QString& name) {
  return !name.isEmpty() && !isReservedName(name) && platform::isPlainName(name);
}

QString defaultConfiguration(const Session& session) {
  if (session.model == nullptr || session.model->defaults == nullptr)
    return {};
  const bool ownLanguage = session.has(common::International) && session.language != common::Language::Italian;
  return "Default_" + (ownLanguage ? session.languageCode() + '_' : QString()) + session.model->defaults;
}

Owner ownerOf(const Session& session, const QString& folder) {
  if (!platform::fileExists(referenceFile(folder)))
    return Owner::Nobody;
  const Reference reference = readReference(folder);
  if (session.model == nullptr || reference.modelCode != QString::number(session.model->code))
    return Owner::Another;
  if (!session.has(common::International))
    return Owner::Ours;
  if (!reference.language)
    throw RunTimeError(ErrorNumber::PastEndOfFile);
  return *reference.language == session.languageIndex() ? Owner::Ours : Owner::Another;
}

bool isOfAnotherModel(const Session& session, const QString& folder) {
  const Owner owner = ownerOf(session, folder);
  return owner == Owner::Another || (owner == Owner::Nobody && !isOldestModel(session) && holdsData(folder));
}

QString otherModelRefusal(const Texts& texts) {
  return texts.lines({alreadyExists, words::ofAnotherModel});
}

void writeOwner(const Session& session, const QString& folder) {
  platform::FileSet set(folder);
  addOwner(set, session);
  set.replace();
}

void addOwner(platform::FileSet& set, const Session& session) {
  QStringList lines;
  if (session.model != nullptr) {
    const bool flag = session.has(common::TwoVariants) && session.facts.isSecondVariant;
    lines = {QString::number(session.model->code), flag ? "1" : "0", "0"};
    if (session.has(common::International))
      lines += QString::number(session.languageIndex());
  }
  set.writeLines(datafiles::reference, lines);
}

void addDataFile(platform::FileSet& set, const DataFile& file, const QString& fromFolder) {
  set.copy(file.fileName(), fromFolder);
  const QString side = file.sideFileName();
  if (side.isEmpty())
    return;
  if (platform::fileExists(fromFolder + '/' + side))
    set.copy(side, fromFolder);
  else
    set.remove(side);
}

Presence presenceOfData(const Session& session, const QString& folder) {
  constexpr QStringView checkedModel = u"12";  // only configurations of this model have their language checked here
  if (platform::fileExists(referenceFile(folder))) {
    const Reference reference = readReference(folder);
    if (reference.modelCode == checkedModel && reference.language != session.languageIndex())
      return Presence::OtherLanguage;
  }
  return holdsData(folder) ? Presence::Filled : Presence::Empty;
}

QString languageRefusal(const Session& session, const QString& folder) {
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
  const int language = readReference(folder).language.value_or(-1);
  const bool known = language >= 0 && language < int(common::languages.size());
  const QString code = known ? common::languageCode(common::languages[std::size_t(language)]) : "???";
  const auto blanks = [](int count) { return QString(count, u' '); };
  return '\n' + (blanks(indent) + heading).leftJustified(47) + '\n' +       //
         blanks(3) + QString(33, u'-') + blanks(10) + "\n\n" +              //
         blanks(8) + session.languageCode() + blanks(6) + program + '\n' +  //
         blanks(8) + code + "     DataBase\n\n\n" +                         //
         blanks(4) + session.texts.trimmed(words::operationCancelled) + blanks(12) + "\n\n";
}

void createConfiguration(Session& session, const QString& folder) {
  session.createdFolder.clear();
  if (platform::folderExists(folder))
    return;
  fillOrRemove(folder, [&folder] { createValidity(folder); });
  session.createdFolder = folder;
}

void duplicateConfiguration(Session& session, const QString& name, const QString& copy) {
  const QString folder = configurationFolder(copy);
  fillOrRemove(folder, [&] { copyData(session, configurationFolder(name), folder); });
  session.log.addHistory(session.texts[copiedFrom] + name + ").", historyIn(folder));
}

Recycled recycleConfiguration(const QString& folder) {
  requireInArchive(folder);
  platform::finishReplacing(folder);
  // Checks first whether the user's recycle bin can be used. If it cannot, Qt would create another one in the working
  // folder.
  const QFileInfo home(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
  const QFileInfo bin(home.filePath() + "/Trash");
  if (!QDir().mkpath(home.filePath()) || (!bin.exists() && !home.isWritable()))
    return Recycled::WithoutBin;
  if (bin.exists() && !(bin.isDir() && bin.isWritable()))
    return Recycled::No;
  platform::announceDiskChange();
  const QString place = platform::locate(folder);
  return platform::persist([&place] { return QFile::moveToTrash(place); }) ? Recycled::Yes : Recycled::No;
}

// Deletes nothing unless all files can be deleted.
void emptyConfiguration(const QString& folder) {
  requireInArchive(folder);
  platform::finishReplacing(folder);
  if (!platform::foldersIn(folder).isEmpty())
    throw platform::RunTimeError(platform::ErrorNumber::PathAccess);
  platform::requireFree(platform::locate(folder));
  platform::deleteFiles(folder, "*");
}

void removeConfiguration(const QString& folder) {
  emptyConfiguration(folder);
  platform::removeFolder(folder);
}

QStringList readHistory(const QString& folder) {
  const QString file = historyIn(folder);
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
