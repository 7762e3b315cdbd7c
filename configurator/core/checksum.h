#pragma once

#include <QString>

#include "configurator/core/session.h"
#include "platform/recordfile.h"

// A data file contains its own checksum. It shows whether something other than this program has changed the file. The
// four characters of the checksum are not counted in it.
namespace configurator {

QString checksumText(qint64 sum);

// Computes the checksum of a file without the four characters in the checksum's own place. `field` has these
// characters: blanks while the file is being written, the stored checksum when the file is verified.
QString checksumOf(const platform::RecordFile& file, const QString& field = QStringLiteral("    "));

}  // namespace configurator
