#pragma once

#include <QString>

#include "configurator/core/session.h"
#include "platform/recordfile.h"

// A data file contains its own checksum. It shows whether something other than this program has changed the file. The
// four characters of the checksum are not counted in it.
namespace configurator {

QString checksumText(qint64 sum);

// Adds up the bytes of the whole file, then subtracts those of `storedChecksum`, which is blank if the file has no
// checksum yet.
QString checksumOf(const platform::RecordFile& file, const QString& storedChecksum = QStringLiteral("    "));

}  // namespace configurator
