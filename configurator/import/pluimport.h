#pragma once

#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/plulist.h"
#include "configurator/import/articlecsv.h"

// Imports a list of articles as bar-code PLUs. Functions that fail throw RunTimeError or InvalidFile, and have changed
// nothing.
namespace configurator {

bool importsStock(const Session& session);

// An import into the files of the session's configuration.
struct ImportRequest {
  QString path;
  bool replacesExisting = false;         // true: filled fields of the list replace those of existing PLUs
  QString defaultConfigurationFolder{};  // not empty: the configuration has no database yet, and gets this folder's
  std::optional<Format> format{};        // not nullopt: the format for a database that is still empty
  QStringList historyLines{};            // lines about the preparation, for the history once the files are saved
  std::function<void(int valid)> onValidLine{};  // called after each valid line, with the number of valid lines so far
  std::function<void()> onLimitReached{};        // called if there is no room for all PLUs
};

struct ImportResult {
  QStringList refusals{};  // a text for each refused line of the list
  QStringList warnings{};  // about PLUs that were imported
  int validCount = 0;
  int addedCount = 0;
  int skippedCount = 0;
  int replacedCount = 0;
  int pluCount = 0;
  bool hasReachedLimit = false;
};

PluFiles openImportTarget(const Session& session, const ImportRequest& request);
ImportResult importPlu(Session& session, const ImportRequest& request);
QStringList summaryOf(const Texts& texts, const ImportResult& result);

// Reads the list of articles in the file `path`, and appends the new ones to `list`, the PLUs of a pen drive. The user
// saves `list` later. Returns the lines of the report.
QStringList importRows(Session& session, const QString& path, PluList& list);

QString currentTimeText();  // in the form that reports use

}  // namespace configurator
