#pragma once

#include <QByteArray>
#include <QString>
#include <optional>
#include <vector>

// A memory image holds the contents of a register's memory. A memory map tells at which addresses these contents lie in
// each firmware release. Both are XML files with a checksum in the first line. In an image, a `RegisterMemory` is the
// memory of one register; in a map, it describes one firmware release.
namespace memory_tools {

inline const QString brevix = QStringLiteral("BREVIX");
inline const QString arvo = QStringLiteral("ARVO");

bool isKnownFamily(const QString& name);
QString mapFileName(const QString& family);  // "brevixmem.xml"
QString mapPath(const QString& family);      // in the program's folder
bool hasShippedName(const QString& path);    // whether the file has the name of a map or of the template for new images

// A part of the register's memory, as an image or a map describes it. If the file does not tell the address or the
// length, the text is empty. If the file has no VALUE tag, `value` is nullopt.
struct Area {
  QString address = {};               // hexadecimal
  QString length = {};                // bytes, decimal
  std::optional<QString> value = {};  // two hexadecimal digits a byte
  bool operator==(const Area&) const = default;
};

struct Item {
  QString name;                  // empty when the file gives none
  std::vector<Area> areas = {};  // a table has one for each entry
  QString remark = {};           // the text between the tags of the name; usually empty
  bool operator==(const Item&) const = default;
};

struct RegisterMemory {
  QString family = {};
  QString release = {};
  std::vector<Item> items = {};
  bool operator==(const RegisterMemory&) const = default;
};

using MemoryFile = std::vector<RegisterMemory>;

// Returns nullopt if the file is missing, unreadable, or far longer than any image.
std::optional<QByteArray> readSmallFile(const QString& path);
// Returns a `RegisterMemory` for each child of the root element, or nullopt if the file is no valid XML or is nested
// too deeply.
std::optional<MemoryFile> parseMemoryFile(const QByteArray& file);
QByteArray toFileContent(const MemoryFile& machines);  // with its checksum

QByteArray hexChecksumOf(QByteArrayView text);  // line breaks do not count
bool isIntact(const QByteArray& file);
void overwriteChecksum(QByteArray& file);

QString hexText(const QString& text);
QString hexByte(int value);  // the lowest byte as two digits
// Returns true for an empty text, too.
bool hasOnlyHexDigits(QStringView text);

}  // namespace memory_tools
