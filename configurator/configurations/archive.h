#pragma once

#include <QStringList>
#include <functional>

#include "configurator/core/datafiles.h"
#include "platform/filetransaction.h"

// The archive of the customers' configurations: one folder each in Clienti, beside the program. A configuration has
// the name of its folder. Functions that fail usually throw RunTimeError.
namespace configurator {

QString configurationFolder(const QString& name);
// Returns the configurations for the program's model and language, sorted by name. Old configurations may lack Ref.txt,
// which names the model. In this case, the function writes the file.
QStringList configurationNames(Session& session);

// A valid name has only ASCII letters, digits and "_", and does not contain "DEFAULT", which is kept for the
// configurations that come with the program.
bool isValidConfigurationName(const QString& name);
bool isReservedForDefaults(const QString& name);
// The name of the configuration that new ones are copied from; empty if the model has none.
QString defaultConfigurationName(const Session& session);

// Compares the model in the folder's Ref.txt with the program's model. If the model is sold abroad, Ref.txt also names
// the language, which must match, too.
enum class ModelMatch { Unknown, Same, Other };
ModelMatch compareModelCodeFile(const Session& session, const QString& folder);  // Unknown: there is no Ref.txt
// Whether the folder holds a configuration for another model or language. Such a folder must not be replaced: usually
// the program does not list it, so the user would not know what is lost.
bool isForOtherModel(const Session& session, const QString& folder);
// Returns the model that the data files in the folder are for, such as "VELMORA 240". The first one that names a model
// decides. Empty: none does.
QString modelOfData(const QString& folder);
// Returns the message that a name is already taken by a configuration for another model or language.
QString otherModelMessage(const Texts& texts);
void writeModelCodeFile(const Session& session, const QString& folder);
void addModelCodeFile(platform::FileTransaction& transaction, const Session& session);

// Replaces a data file by the one in `fromFolder` when the changes are committed. Some data files have a side file with
// further fields, such as Descr.RE1. The side file is replaced, too, or deleted if `fromFolder` has none.
void addDataFileWithSideFile(platform::FileTransaction& transaction, const DataFile& file, const QString& fromFolder);

// What the folder of a configuration holds before a download writes into it.
enum class FolderContent {
  Empty = 0,
  Filled = 1,
  OtherLanguage = 2,  // a configuration for another language, which a download must not replace
};
FolderContent checkFolderForDownload(const Session& session, const QString& folder);
QString otherLanguageMessage(const Session& session, const QString& folder);

// Creates the folder of a new configuration, with a ConfInfo.DAT that lists no data files yet. session.createdFolder
// gets the folder's path, so that the folder can be removed if no data follow. If the folder exists already, it is left
// as it is, and session.createdFolder is empty.
void createConfigurationFolder(Session& session, const QString& folder);
// Copies the data, but not the notes or the history. Then `adapt`, if there is one, can change the files in the copy's
// folder. If either fails, there is no copy.
void duplicateConfiguration(Session& session, const QString& sourceName, const QString& copyName,
                            const std::function<void(const QString& folder)>& adapt = {});

// Whether the folder was moved to the recycle bin. NoBin: there is no recycle bin.
enum class RecycleResult { Done, Failed, NoBin };
// recycleConfiguration(), emptyConfiguration() and removeConfiguration() throw if the folder does not lie directly in
// the archive.
RecycleResult recycleConfiguration(const QString& folder);
void emptyConfiguration(const QString& folder);   // deletes the files, not the folder
void removeConfiguration(const QString& folder);  // deletes the files and the folder

QStringList readHistoryLines(const QString& folder);  // the lines of Storico.txt, oldest first
QString readNotes(const QString& folder);             // the text of Note.txt; empty if there is no such file
void writeNotes(const QString& folder, const QString& notes);

}  // namespace configurator
