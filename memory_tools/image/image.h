#pragma once

#include <QByteArray>
#include <QString>
#include <optional>
#include <vector>

// Memory images and memory maps: named areas of a register's memory as XML, below a first line with the checksum. An
// image has one machine, a map one for each firmware release.
namespace memory_tools {

inline const QString brevix = QStringLiteral("BREVIX");
inline const QString arvo = QStringLiteral("ARVO");

bool isFamily(const QString& name);
QString mapName(const QString& family);  // "brevixmem.xml"
QString mapPath(const QString& family);  // beside the program
bool isShipped(const QString& path);     // a map or the frame of a new image, by its name

// The texts as the file has them; what it lacks is empty.
struct Area {
  QString address = {};               // hexadecimal
  QString length = {};                // bytes, decimal
  std::optional<QString> value = {};  // two hexadecimal digits a byte
  bool operator==(const Area&) const = default;
};

struct Item {
  QString name;                  // empty when the file gives none
  std::vector<Area> areas = {};  // a table has one for each entry
  QString remark = {};           // what stands between the name's tags; usually nothing
  bool operator==(const Item&) const = default;
};

struct Machine {
  QString family = {};
  QString release = {};
  std::vector<Item> items = {};
  bool operator==(const Machine&) const = default;
};

using Machines = std::vector<Machine>;

// Nothing when it is missing, cannot be read or is longer than any image.
std::optional<QByteArray> contentOf(const QString& path);
std::optional<Machines> machinesOf(const QByteArray& file);  // every child of the root; nothing when it is no XML
QByteArray fileOf(const Machines& machines);                 // with its checksum

QByteArray checksumOf(QByteArrayView text);  // line breaks do not count
bool isIntact(const QByteArray& file);
void writeChecksum(QByteArray& file);

QString hexText(const QString& text);
QString hexByte(int value);  // its last two digits
bool isHexadecimal(QStringView text);

}  // namespace memory_tools
