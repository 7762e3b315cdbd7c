#include "configurator/configurations/datafiles.h"

#include <algorithm>

namespace configurator {
namespace {

using Kind = DataFile::Kind;

constexpr DataFile files[] = {
    {.abbreviation = "QZV",
     .kind = Kind::Formats,
     .validityRecord = 13,
     .name = Text{800},
     .stampAt = 54,
     .onlyFor = common::FormatQuery},
    {"REP", Kind::Database, 1, Text{45}, 388, "RE1"},
    {"PIN", Kind::Database, 2, Text{115}, 388},
    {"PIA", Kind::Database, 14, Text{14}, 182},
    {"PEX", Kind::Database, 3, Text{48}, 408, "PE1"},
    {"IVA", Kind::Database, 4, Text{116}, 258},
    {"PAY", Kind::Database, 5, Text{118}, 428},
    {"SCM", Kind::Database, 6, Text{123}, 288},
    {"GRM", Kind::Database, 7, Text{117}, 228},
    {"ORA", Kind::Database, 8, Text{120}, 228},
    {"OPE", Kind::Database, 11, Text{119}, 446},
    {"LIV", Kind::Database, 0, Text{1126}, 49},
    {"TAV", Kind::Database, 0, Text{1125}, 111},
    {"VAR", Kind::Database, 0, Text{1131}, 111},
    {"CCI", Kind::Database, 9, Text{121}, 308},
    {"TIK", Kind::Database, 12, Text{132}, 348},
    {"PRM", Kind::Database, 10, Text{131}, 388},
    {"FLG", Kind::Settings, 21, Text{163}, 68},
    {"DES", Kind::Settings, 22, Text{326}, 68},
    {"DAY", Kind::Settings, 25, Text{327}, 68},
    {"NUM", Kind::Settings, 24, Text{328}, 68},
    {"TOT", Kind::Settings, 23, Text{329}, 68},
    {.abbreviation = "TAS",
     .kind = Kind::Settings,
     .validityRecord = 20,
     .name = Text{8},
     .stampAt = 68,
     .touchStampAt = 189},
};

}  // namespace

std::span<const DataFile> dataFiles() {
  return files;
}

const DataFile* findDataFile(QStringView abbreviation) {
  const auto* const found = std::ranges::find_if(files, [abbreviation](const DataFile& file) {
    return abbreviation.compare(QLatin1StringView(file.abbreviation), Qt::CaseInsensitive) == 0;
  });
  return found == std::end(files) ? nullptr : found;
}

}  // namespace configurator
