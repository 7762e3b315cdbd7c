#include "configurator/configurations/release.h"

#include "configurator/core/datafiles.h"
#include "platform/blanks.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {

QString releaseInConfiguration(const Session& session) {
  constexpr qsizetype place = 149;
  constexpr qsizetype width = 16;
  if (!session.has(common::TouchKeyTable))
    return {};
  const auto keys = platform::RecordFile::loadOrEmpty(datafiles::keyboard.path(session));
  return platform::trimBlanks(keys.at(place, width).paddedText(0, width));
}

}  // namespace configurator
