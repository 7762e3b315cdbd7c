#pragma once

#include "configurator/databases/barcodes/plufiles.h"
#include "configurator/databases/barcodes/plulist.h"
#include "configurator/import/articlecsv.h"

// A list of articles becomes bar-code PLUs. What fails throws RunTimeError or Refused, and has changed nothing.
namespace configurator {

bool importsStock(const Session& session);

// Into the files of the session's configuration.
struct ImportOrder {
  QString path;
  bool replaces = false;                     // what a line tells of a PLU that is there already
  QString defaultFolder{};                   // of the database to begin with, when the configuration has none
  std::optional<Format> format{};            // for a database that is still empty
  QStringList history{};                     // of the preparation, which is true only once the files are saved
  std::function<void(int valid)> counted{};  // after each such line
  std::function<void()> full{};              // at the first PLU that finds no room
};

struct ImportResult {
  QStringList refusals{};  // one for each line
  QStringList remarks{};   // on what was taken
  int valid = 0;
  int appended = 0;
  int kept = 0;
  int replaced = 0;
  int total = 0;
  bool limitReached = false;
};

PluFiles plusBefore(const Session& session, const ImportOrder& order);  // what the import will add to
ImportResult importPlus(Session& session, const ImportOrder& order);
QStringList summaryOf(const Texts& texts, const ImportResult& result);

// As further rows of a pen drive's list, which is saved later. Gives the report.
QStringList importRows(Session& session, const QString& path, PluList& list);

QString currentMoment();  // as the reports have it

}  // namespace configurator
