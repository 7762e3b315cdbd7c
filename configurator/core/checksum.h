#pragma once

#include <QString>

#include "configurator/core/session.h"
#include "platform/recordfile.h"

// A data file contains its own checksum. It shows whether something other than this program has changed the file. The
// four characters of the checksum are not counted in it.
namespace configurator {

QString checksumText(qint64 sum);

// Adds up the bytes of the whole file, then subtracts the four characters in the place of the checksum. `field` has
// these characters: the stored checksum, or blanks if the file has no checksum yet.
QString checksumOf(const platform::RecordFile& file, const QString& field = QStringLiteral("    "));

}  // namespace configurator
