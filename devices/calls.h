#pragma once

#include <QByteArray>
#include <QStringList>
#include <algorithm>

#include "platform/ansi.h"

// How the calls of a DeviceControl travel on the line. Calls, answers and reports are chains of fields:
//
//   call      control, method, arguments
//   answer    control, result code, empty, results
//   report    control, data                           what a device sends unasked
//
//   control   method                                  arguments                                 results
//   any       DevOpen                                 -                                         -
//   TRC       ModelName, Identity,                    -                                         text
//             FiscalRelease, ManagementRelease,
//             ElaRelease
//   APP       GetStatus                               -                                         three texts
//             ModelName                               -                                         text
//             QueryFlag, QueryText, QueryNumber,      identifier                                the limits, if any
//             QueryRegister, QueryDate
//             ReadFlag ...                            identifier                                value
//             WriteFlag ...                           identifier, value                         -
//             QueryKeys                               block                                     -
//             ReadKeys, ReadKeys2                     three numbers                             data
//             WriteKeys                               three numbers, data                       -
//   NDB       Request                                 database, operation, type, record,        the record's texts
//                                                     transfer, reserved, the record's texts
//             Info                                    database                                  a number for each word
//             Description                             database                                  text
//             Clear                                   database, part                            -
//   PRN       PictureCount                            -                                         number
//             QueryStations                           -                                         text
//             BeginPicture                            height, width, delete stored (0 or 1)     -
//             SendPictureBlock                        last (0 or 1), data                       -
//             PrintPicture                            number, position, station                 -
//   DBA       ReadInfo                                -                                         identifier, 54 numbers
//             Format                                  identifier, 54 numbers                    -
//             ExecuteCommand                          command, kind, code, description, price,  kind and code,
//                                                     department, by code (0 or 1)              the next three
//
// BCR reports the code read, KBD the keyboard's data, KEY the key's position.
namespace devices {

// The longest field. A field of this length is continued in the next one, so a text may be longer.
inline constexpr qsizetype maxFieldLength = 223;

inline QByteArray encodeCall(const QStringList& texts) {
  QByteArray call;
  for (const QString& text : texts) {
    const QByteArray bytes = platform::toAnsi(text);
    QByteArrayView rest = bytes;
    bool isFull = true;
    while (isFull) {
      const QByteArrayView field = rest.first(std::min(maxFieldLength, rest.size()));
      call.append(static_cast<char>(32 + field.size())).append(field);
      rest = rest.sliced(field.size());
      isFull = field.size() == maxFieldLength;
    }
  }
  return call;
}

inline QStringList decodeCall(QByteArrayView call) {
  QStringList texts;
  bool isContinued = false;
  while (!call.isEmpty()) {
    const qsizetype length = std::max(static_cast<unsigned char>(call.front()) - 32, 0);
    const QByteArrayView field = call.sliced(1, std::min(length, call.size() - 1));
    if (isContinued) {
      texts.back() += platform::fromAnsi(field);
    } else {
      texts += platform::fromAnsi(field);
    }
    isContinued = field.size() == maxFieldLength;
    call = call.sliced(1 + field.size());
  }
  return texts;
}

}  // namespace devices
