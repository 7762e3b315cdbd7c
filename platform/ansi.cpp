#include "platform/ansi.h"

#include <algorithm>
#include <array>

namespace platform {
namespace {

// The characters of the bytes 128 to 159. All other bytes have the same number as their Unicode character.
constexpr std::array<char16_t, 32> ansiTable{0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                             0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                             0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                             0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};
constexpr char16_t tableBegin = 128;
constexpr char16_t tableEnd = 160;
constexpr int noCode = -1;  // for a character that Windows-1252 lacks

int ansiCode(char16_t character) {
  if (character < tableBegin || (character >= tableEnd && character < 256))
    return character;
  const auto it = std::find(ansiTable.begin(), ansiTable.end(), character);
  return it == ansiTable.end() ? noCode : tableBegin + static_cast<int>(it - ansiTable.begin());
}

}  // namespace

QByteArray toAnsi(QStringView text) {
  QByteArray bytes(text.size(), Qt::Uninitialized);
  std::transform(text.utf16(), text.utf16() + text.size(), bytes.begin(), [](char16_t character) {
    const int code = ansiCode(character);
    return code == noCode ? '?' : static_cast<char>(code);
  });
  return bytes;
}

QString fromAnsi(QByteArrayView bytes) {
  QString text = QString::fromLatin1(bytes);
  for (QChar& character : text) {
    const char16_t code = character.unicode();
    if (code >= tableBegin && code < tableEnd)
      character = QChar(ansiTable[code - tableBegin]);
  }
  return text;
}

bool fitsAnsi(QStringView text) {
  return std::none_of(text.begin(), text.end(),
                      [](QChar character) { return ansiCode(character.unicode()) == noCode; });
}

bool fitsAnsiLine(QStringView text) {
  return fitsAnsi(text) && std::none_of(text.begin(), text.end(), [](QChar character) { return character < u' '; });
}

QString toUpperAnsi(QString text) {
  for (QChar& character : text)
    if (const QChar capital = character.toUpper(); ansiCode(capital.unicode()) != noCode)
      character = capital;
  return text;
}

}  // namespace platform
