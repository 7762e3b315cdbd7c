#include <QBuffer>
#include <QFile>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QSvgRenderer>
#include <QtEndian>
#include <array>

// make_icon PICTURE.svg PROGRAM.ico: writes the picture in the usual sizes of a program's icon on Windows.
int main(int argc, char** argv) {
  const QGuiApplication application(argc, argv);
  const QStringList arguments = QGuiApplication::arguments();
  QSvgRenderer picture(arguments.value(1));
  constexpr std::array sizes{16, 24, 32, 48, 64, 256};

  QByteArray directory;
  QByteArray images;
  const auto add = [&directory](auto number) {
    number = qToLittleEndian(number);
    directory.append(reinterpret_cast<const char*>(&number), sizeof number);
  };
  for (const int number : {0, 1, int(sizes.size())})
    add(quint16(number));
  const auto imagesBegin = directory.size() + 16 * qsizetype(sizes.size());
  for (const int size : sizes) {
    QImage image(size, size, QImage::Format_ARGB32);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    picture.render(&painter);
    painter.end();
    QBuffer png;
    image.save(&png, "PNG");
    directory.append(2, char(size)).append(2, '\0');  // 0 stands for 256
    for (const int number : {1, 32})                  // colour planes, and bits of a pixel
      add(quint16(number));
    add(quint32(png.size()));
    add(quint32(imagesBegin + images.size()));
    images += png.data();
  }
  QFile icon(arguments.value(2));
  const QByteArray content = directory + images;
  return picture.isValid() && icon.open(QIODevice::WriteOnly) && icon.write(content) == content.size() ? 0 : 1;
}
