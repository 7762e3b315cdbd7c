#pragma once

#include <QString>

#include "configurator/core/session.h"
#include "platform/recordfile.h"

// Each data file contains a checksum, which shows whether something other than this program has changed the file. The
// checksum is the sum of all bytes of the file except its own four.
namespace configurator {

QString checksumText(qint64 sum);

// Returns the checksum that the file should have. `storedChecksum` is what the file has now in the place of the
// checksum: blanks if there is none yet.
QString checksumOf(const platform::RecordFile& file, const QString& storedChecksum = QStringLiteral("    "));

}  // namespace configurator
