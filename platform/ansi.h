#pragma once

#include <QByteArray>
#include <QString>

// The suite's commands, its logs and most of its text files hold Windows-1252 text, one byte a character. In memory a
// text is a QString. The five byte values that Windows-1252 leaves undefined become the characters of the same number,
// so every byte survives reading and writing.
namespace platform {

QByteArray toAnsi(QStringView text);  // a character that Windows-1252 lacks becomes '?'
QString fromAnsi(QByteArrayView bytes);
bool fitsAnsi(QStringView text);
bool fitsAnsiLine(QStringView text);  // false also for a control character, such as a line end
QString toUpperAnsi(QString text);    // a letter whose capital Windows-1252 lacks stays as it is

}  // namespace platform
