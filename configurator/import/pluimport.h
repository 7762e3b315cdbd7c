#pragma once

#include "configurator/databases/barcodes/plulist.h"
#include "configurator/import/customerfile.h"

// A customer's file becomes bar-code PLUs. What fails throws RunTimeError or Refused, and has changed nothing.
namespace configurator {

bool importsStock(const Session& session);

// Into the files of the session's configuration.
struct ImportOrder {
  QString path;
  bool replaces = false;                     // the PLUs that are there already
  std::optional<Format> format{};            // for a database that is still empty
  std::function<void(int valid)> counted{};  // now and then, and at the end
};

struct ImportResult {
  QStringList remarks{};  // on single lines
  int refused = 0;
  int appended = 0;
  int kept = 0;
  int replaced = 0;
  int total = 0;
  bool emptyFile = false;
  bool limitReached = false;
};

ImportResult TRANSFDAIMPORT_PLUBCR(Session& session, const ImportOrder& order);
QStringList summaryOf(const TestiLingua& texts, const ImportResult& result);

// As further rows of a pen drive's list, which is saved later. Gives the report.
QStringList importRows(const Session& session, const QString& path, PluList& list);

QString currentMoment();  // as the reports have it

}  // namespace configurator
