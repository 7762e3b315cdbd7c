#pragma once

#include <QString>

#include "configurator/core/session.h"
#include "platform/recordfile.h"

// Every file of a configuration carries four characters that tell whether it was changed behind the program's back.
// They do not count themselves.
namespace configurator {

QString checksumText(qint64 sum);

// The checksum of a file whose field holds these four characters: blanks while it is written, its own when it is
// checked.
QString checksumOf(const platform::RecordFile& file, const QString& field = QStringLiteral("    "));

}  // namespace configurator
