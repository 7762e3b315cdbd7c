#pragma once

#include <QStringList>

#include "configurator/core/datafiles.h"
#include "platform/fileset.h"

// The archive of the customers' configurations: one folder each in Clienti, beside the program. A configuration goes by
// the name of its folder. What fails throws RunTimeError.
namespace configurator {

QString configurationFolder(const QString& name);
QStringList configurations(Session& session);  // those of the model and language that the program works for, in order

// Letters, digits and "_"; names that hold "DEFAULT" are kept for the configurations that come with the program.
bool isConfigurationName(const QString& name);
bool isReservedName(const QString& name);
// The one that new ones are copied from; empty: the model has none.
QString defaultConfiguration(const Session& session);

// Ref.txt tells the model, and the language of a model that is sold in several, that a folder's data are made for.
enum class Owner { Nobody, Ours, Another };
Owner ownerOf(const Session& session, const QString& folder);  // Nobody: there is no Ref.txt
// Whether it holds a configuration that is not in the user's list, who would not know what he replaces.
bool isOfAnotherModel(const Session& session, const QString& folder);
QString otherModelRefusal(const Texts& texts);
void writeOwner(const Session& session, const QString& folder);
void addOwner(platform::FileSet& set, const Session& session);

// A data file of another folder with its side file; where that has none, the one that is there goes.
void addDataFile(platform::FileSet& set, const DataFile& file, const QString& fromFolder);

// Whether a download into the folder would replace data.
enum class Presence {
  Empty = 0,
  Filled = 1,
  OtherLanguage = 2,  // nothing may be written there; languageRefusal() tells the user why
};
Presence presenceOfData(const Session& session, const QString& folder);
QString languageRefusal(const Session& session, const QString& folder);

// Makes the folder with its validity file and notes it as the session's createdFolder, which whoever breaks off before
// it is filled may remove. A folder that was there already stays as it is and is never removed.
void createConfiguration(Session& session, const QString& folder);
void duplicateConfiguration(Session& session, const QString& name, const QString& copy);  // complete or not at all

// All three refuse whatever does not lie directly in the archive.
enum class Recycled { Yes, No, WithoutBin };
Recycled recycleConfiguration(const QString& folder);  // No: there is a recycle bin, but it did not take the folder
void emptyConfiguration(const QString& folder);        // deletes its files
void removeConfiguration(const QString& folder);       // with its files

QStringList readHistory(const QString& folder);  // of Storico.txt, oldest first
QString readNotes(const QString& folder);        // of Note.txt; empty when there is none
void writeNotes(const QString& folder, const QString& notes);

}  // namespace configurator
