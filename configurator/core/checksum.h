#pragma once

#include <QString>

#include "configurator/core/session.h"
#include "platform/recordfile.h"

// A data file contains its own checksum. It shows whether something other than this program has changed the file. The
// four characters of the checksum are not counted in it.
namespace configurator {

QString checksumText(qint64 sum);

// Computes the checksum of a file. field: the four characters that stand in the checksum's place now, so that they can
// be left out. They are blanks while the file is being written, and the stored checksum when it is verified.
QString checksumOf(const platform::RecordFile& file, const QString& field = QStringLiteral("    "));

}  // namespace configurator
