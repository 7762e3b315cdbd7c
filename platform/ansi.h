#pragma once

#include <QByteArray>
#include <QString>

// The suite's files, commands and logs hold Windows-1252 text, one byte a character. In memory a text is a QString; the
// five codes that the page leaves open keep their number, so that every byte survives the way in and out.
namespace platform {

QByteArray toAnsi(QStringView text);  // a character outside the page becomes '?'
QString fromAnsi(QByteArrayView bytes);
bool fitsAnsi(QStringView text);
QString capitals(QString text);  // one byte for one byte: a letter without a capital in the page stays

}  // namespace platform
