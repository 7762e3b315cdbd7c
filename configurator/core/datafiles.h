#pragma once

#include <QString>
#include <functional>
#include <span>

#include "configurator/core/session.h"

namespace configurator {

// Describes a data file of a configuration, for all code that copies, checks or transfers the file.
struct DataFile {
  enum class Kind { Database, Settings, Formats };

  const char* abbreviation;  // "REP": the file is Descr.REP
  Kind kind;
  int validityRecord;            // its record in ConfInfo.DAT; 0: it has none
  Text name;                     // as the user reads it
  qsizetype defaultStampOffset;  // where the time stamp is; the checksum follows it directly
  const char* sideFileExtension =
      nullptr;  // "RE1": a second file, Descr.RE1, which is copied and removed with this one
  // Where the time stamp begins if the model has a touch key table. 0: at defaultStampOffset, as for all other models.
  qsizetype touchStampOffset = 0;
  quint32 requiredTrait = 0;  // only models with this trait have the file; 0: every model may have it
  bool needsCheck = true;     // whether its checksum is verified before the file is used

  QString fileName() const { return QStringLiteral("Descr.") + QLatin1StringView(abbreviation); }
  QString sideFileName() const {
    return sideFileExtension == nullptr ? QString() : QStringLiteral("Descr.") + QLatin1StringView(sideFileExtension);
  }
  qsizetype stampOffset(const Session& session) const {
    return touchStampOffset != 0 && session.has(common::TouchKeyTable) ? touchStampOffset : defaultStampOffset;
  }
  bool isForThisModel(const Session& session) const { return session.matchesAnyTrait(requiredTrait); }
  QString pathIn(const QString& folder) const { return folder + '/' + fileName(); }
  QString path(const Session& session) const { return pathIn(session.configurationFolder); }
  bool operator==(const DataFile& other) const { return this == &other; }
};

namespace datafiles {

using enum DataFile::Kind;

// clang-format off
//                                                    kind  validity  name    stamp  side file
inline constexpr DataFile departments       {"REP", Database,  1, Text{45},   388, "RE1"};
inline constexpr DataFile internalPlu      {"PIN", Database,  2, Text{115},  388};
inline constexpr DataFile indirectAccess    {"PIA", Database, 14, Text{14},   182};
inline constexpr DataFile barCodePlu       {"PEX", Database,  3, Text{48},   408, "PE1"};
inline constexpr DataFile vatRates          {"IVA", Database,  4, Text{116},  258};
inline constexpr DataFile payments          {"PAY", Database,  5, Text{118},  428};
inline constexpr DataFile discounts         {"SCM", Database,  6, Text{123},  288};
inline constexpr DataFile merchandiseGroups {"GRM", Database,  7, Text{117},  228};
inline constexpr DataFile hourBands         {"ORA", Database,  8, Text{120},  228};
inline constexpr DataFile operators         {"OPE", Database, 11, Text{119},  446};
inline constexpr DataFile levels            {"LIV", Database,  0, Text{1126},  49};
inline constexpr DataFile customerAccounts  {"CCI", Database,  9, Text{121},  308};
inline constexpr DataFile tickets           {"TIK", Database, 12, Text{132},  348};
inline constexpr DataFile promotions        {"PRM", Database, 10, Text{131},  388};
inline constexpr DataFile flags             {"FLG", Settings, 21, Text{163},   68};
inline constexpr DataFile textParameters    {"DES", Settings, 22, Text{326},   68};
inline constexpr DataFile dates             {"DAY", Settings, 25, Text{327},   68};
inline constexpr DataFile numericParameters           {"NUM", Settings, 24, Text{328},   68};
inline constexpr DataFile totalizers        {"TOT", Settings, 23, Text{329},   68};

inline constexpr DataFile keyboard {.abbreviation = "TAS", .kind = Settings, .validityRecord = 20, .name = Text{8},
                                    .defaultStampOffset = 68, .touchStampOffset = 189};
inline constexpr DataFile formats  {.abbreviation = "QZV", .kind = Formats, .validityRecord = 13, .name = Text{800},
                                    .defaultStampOffset = 54, .requiredTrait = common::FormatQuery};
inline constexpr DataFile tables   {.abbreviation = "TAV", .kind = Database, .validityRecord = 0, .name = Text{1125},
                                    .defaultStampOffset = 111, .needsCheck = false};
inline constexpr DataFile modifiers{.abbreviation = "VAR", .kind = Database, .validityRecord = 0, .name = Text{1131},
                                    .defaultStampOffset = 111, .needsCheck = false};
// clang-format on

// Files in a configuration's folder that are no data files. The name of the history file is in log.h.
inline constexpr auto validityFileName = "ConfInfo.DAT";
inline constexpr auto modelCodeFileName = "Ref.txt";
inline constexpr auto notesFileName = "Note.txt";

inline QString validityPathIn(const QString& folder) {
  return folder + '/' + validityFileName;
}

}  // namespace datafiles

std::span<const std::reference_wrapper<const DataFile>> dataFiles();  // in the order in which they are checked

// Removes the folder of a new configuration, but only if it has nothing except ConfInfo.DAT: the user may have put
// files of his own into it. Returns whether the folder was removed.
bool removeIfUnfilled(const QString& folder);

}  // namespace configurator
