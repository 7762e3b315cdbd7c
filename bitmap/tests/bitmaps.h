#pragma once

#include <QDataStream>
#include <QIODevice>
#include <QStringList>

namespace logos::testing {

// Where a bitmap file has its fields.
inline constexpr qsizetype signatureAt = 0, pixelOffsetAt = 10, headerSizeAt = 14, widthAt = 18, heightAt = 22,
                           bitsPerPixelAt = 28, compressionAt = 30;

// A bitmap file of one bit per pixel, drawn in rows of "#" for the dark colour and "." for the light one.
struct Bitmap {
  QStringList rows;
  int headerSize = 40;
  bool topDown = false;
  bool darkFirst = true;
  qint32 perMetreX = 0;
  qint32 perMetreY = 0;

  static Bitmap filled(int width, int height, QChar pixel) { return {QStringList(height, QString(width, pixel))}; }

  QByteArray bytes() const {
    const bool core = headerSize == 12;
    const auto width = static_cast<qint32>(rows.first().size());
    const auto height = static_cast<qint32>(rows.size());
    const QByteArray dark = QByteArray("\x60\x00\x10\x00", 4).first(core ? 3 : 4);
    const QByteArray light = QByteArray("\x20\xF0\xF0\x00", 4).first(core ? 3 : 4);
    const auto pixelsAt = static_cast<qint32>(14 + headerSize + 2 * dark.size());
    const QByteArray pixels = pixelBytes();

    QByteArray header;
    QDataStream out(&header, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out << qint8{'B'} << qint8{'M'} << static_cast<qint32>(pixelsAt + pixels.size()) << 0 << pixelsAt << headerSize;
    if (core)
      out << static_cast<qint16>(width) << static_cast<qint16>(height);
    else
      out << width << (topDown ? -height : height);
    out << qint16{1} << qint16{1} << 0 << 0 << perMetreX << perMetreY;
    return header.leftJustified(14 + headerSize, '\0', true) + (darkFirst ? dark + light : light + dark) + pixels;
  }

 private:
  QByteArray pixelBytes() const {
    QByteArray pixels;
    for (const QString& row : rows) {
      QByteArray bits((row.size() + 31) / 32 * 4, '\x55');  // what lies beyond the width may be anything
      for (qsizetype x = 0; x < row.size(); ++x) {
        const int mask = 0x80 >> x % 8;
        bits[x / 8] = static_cast<char>((row[x] == u'#') == darkFirst ? bits[x / 8] & ~mask : bits[x / 8] | mask);
      }
      pixels.insert(topDown ? pixels.size() : 0, bits);
    }
    return pixels;
  }
};

}  // namespace logos::testing
