#pragma once

#include <QString>
#include <span>

#include "configurator/core/session.h"

namespace configurator {

// The data files that make up a configuration, each described once for everybody who copies, checks or transfers them.
struct DataFile {
  enum class Kind { Database, Settings, Formats };

  const char* abbreviation;  // "REP": the file is Descr.REP
  Kind kind;
  int validityRecord;              // its record in ConfInfo.DAT; 0: it has none
  Text name;                       // as the user reads it
  qsizetype stampAt;               // place of its time stamp; the checksum follows it directly
  const char* sideFile = nullptr;  // "RE1": copied and removed with it
  qsizetype touchStampAt = 0;      // in place of stampAt for models with a touch key table; 0: no other
  quint32 onlyFor = 0;             // only models of this trait keep it; 0: all may

  QString fileName() const { return QStringLiteral("Descr.") + QLatin1StringView(abbreviation); }
  QString sideFileName() const {
    return sideFile == nullptr ? QString() : QStringLiteral("Descr.") + QLatin1StringView(sideFile);
  }
  qsizetype stampPlace(const Session& session) const {
    return touchStampAt != 0 && session.has(common::TouchKeyTable) ? touchStampAt : stampAt;
  }
  bool isKeptBy(const Session& session) const { return session.isAmong(onlyFor); }
};

std::span<const DataFile> dataFiles();                   // in the order in which a configuration is checked
const DataFile* findDataFile(QStringView abbreviation);  // null for a side file or an unknown one

}  // namespace configurator
