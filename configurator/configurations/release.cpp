#include "configurator/configurations/release.h"

#include "configurator/core/datafiles.h"
#include "platform/blanks.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {

QString storedRelease(const Session& session) {
  constexpr qsizetype offset = 149;
  constexpr qsizetype width = 16;
  if (!session.has(common::TouchKeyTable))
    return {};
  const auto keyboardFile = platform::RecordFile::loadOrEmpty(datafiles::keyboard.path(session));
  return platform::trimBlanks(keyboardFile.at(offset, width).paddedText(0, width));
}

}  // namespace configurator
