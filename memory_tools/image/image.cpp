#include "memory_tools/image/image.h"

#include <QFileInfo>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <algorithm>

#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace memory_tools {
namespace {

constexpr qsizetype checksumOffset = 4;  // after "<!--"
constexpr qsizetype checksumDigits = 4;
constexpr int maxDepth = 100;                    // levels of nested elements; the programs write four
constexpr qint64 maxFileSize = qint64{8} << 20;  // far longer than any image or map

bool isLineBreak(char character) {
  return character == '\r' || character == '\n';
}

qsizetype firstLineLength(const QByteArray& file) {
  return std::ranges::find_if(file, isLineBreak) - file.begin();
}

// Returns the checksum of the whole file except the first line, which holds the stored checksum.
QByteArray computedChecksum(const QByteArray& file) {
  return hexChecksumOf(QByteArrayView(file).sliced(firstLineLength(file)));
}

// Returns the text of an element and of all elements in it. Used in place of QXmlStreamReader::readElementText(), which
// calls itself for each nested element: a file with very many levels would crash the program.
QString readElementText(QXmlStreamReader& xml) {
  QString text;
  for (int depth = 1; depth > 0 && !xml.hasError();) {
    const QXmlStreamReader::TokenType token = xml.readNext();
    if (token == QXmlStreamReader::StartElement && ++depth > maxDepth)
      xml.raiseError();
    else if (token == QXmlStreamReader::EndElement)
      --depth;
    else if (token == QXmlStreamReader::Characters || token == QXmlStreamReader::EntityReference)
      text += xml.text();
  }
  return text.trimmed();
}

// Adds the text of an ADDRESS, LENGTH or VALUE tag to the last area, or to a new one if the last area already has a
// VALUE or a text for this tag. So a VALUE is stored with the ADDRESS and the LENGTH right before it, even if an
// earlier area lacks a VALUE.
void addAreaPart(std::vector<Area>& areas, const QString& tag, const QString& text) {
  QString Area::*const part = tag == u"ADDRESS" ? &Area::address : tag == u"LENGTH" ? &Area::length : nullptr;
  if (areas.empty() || areas.back().value || (part != nullptr && !(areas.back().*part).isEmpty()))
    areas.emplace_back();
  if (part != nullptr)
    areas.back().*part = text;
  else
    areas.back().value = text;
}

void readData(QXmlStreamReader& xml, std::vector<Item>& items) {
  const std::size_t oldItemCount = items.size();
  while (xml.readNextStartElement()) {
    const QString tag = xml.qualifiedName().toString();
    const QString text = readElementText(xml);
    const bool hasItem = items.size() > oldItemCount;
    if (tag == u"ADDRESS" || tag == u"LENGTH" || tag == u"VALUE") {
      if (!hasItem)
        items.push_back({QString()});
      addAreaPart(items.back().areas, tag, text);
    } else if (!hasItem || items.back().areas.empty() || items.back().areas.back().value) {
      items.push_back({tag, {}, text});
    }
  }
}

// Reads one RegisterMemory: a register from an image, or a firmware release from a map. The first element holds the
// family and the second the release, whatever these elements are called. The DATA elements that follow may be nested in
// others.
RegisterMemory readRegisterMemory(QXmlStreamReader& xml) {
  RegisterMemory memory;
  for (QString* const text : {&memory.family, &memory.release}) {
    if (!xml.readNextStartElement())
      return memory;
    *text = readElementText(xml);
  }
  for (int depth = 1; depth > 0 && !xml.hasError();) {
    if (!xml.readNextStartElement())
      --depth;
    else if (xml.qualifiedName() == u"DATA")
      readData(xml, memory.items);
    else if (++depth > maxDepth)
      xml.raiseError();
  }
  return memory;
}

// Writes XML line by line, without indentation.
class ImageXmlWriter {
 public:
  ImageXmlWriter() {
    xml_.writeComment(QString(checksumDigits, u' '));
    writeLine();
  }
  void writeLine(const QString& text = {}) { xml_.writeCharacters(text + "\r\n"); }
  void writeElementStart(const QString& tag) {
    xml_.writeStartElement(tag);
    writeLine();
  }
  void writeElementEnd() {
    xml_.writeEndElement();
    writeLine();
  }
  void writeMultilineElement(const QString& tag, const QString& text) {
    writeElementStart(tag);
    if (!text.isEmpty())
      writeLine(text);
    writeElementEnd();
  }
  void writeElement(const QString& tag, const QString& text) {
    xml_.writeTextElement(tag, text);
    writeLine();
  }
  QByteArray content() const { return platform::toAnsi(text_); }

 private:
  QString text_;
  QXmlStreamWriter xml_{&text_};
};

void writeItem(ImageXmlWriter& writer, const Item& item) {
  writer.writeElementStart("DATA");
  if (!item.name.isEmpty())
    writer.writeMultilineElement(item.name, item.remark);
  for (const Area& area : item.areas) {
    writer.writeElement("ADDRESS", area.address);
    writer.writeElement("LENGTH", area.length);
    writer.writeElement("VALUE", area.value.value_or(QString()));
  }
  writer.writeElementEnd();
}

}  // namespace

bool isKnownFamily(const QString& name) {
  return name == brevix || name == arvo;
}

QString mapFileName(const QString& family) {
  return family.toLower() + "mem.xml";
}

QString mapPath(const QString& family) {
  return platform::programFolder() + u'/' + mapFileName(family);
}

bool hasShippedName(const QString& path) {
  return QStringList{mapFileName(brevix), mapFileName(arvo), "track.xml"}.contains(QFileInfo(path).fileName(),
                                                                                   Qt::CaseInsensitive);
}

std::optional<QByteArray> readSmallFile(const QString& path) {
  if (QFileInfo(platform::pathOnDisk(path)).size() > maxFileSize)
    return {};
  try {
    return platform::readFile(path);
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

std::optional<MemoryFile> parseMemoryFile(const QByteArray& file) {
  QXmlStreamReader xml(platform::fromAnsi(file));
  xml.setNamespaceProcessing(false);
  if (!xml.readNextStartElement())
    return {};
  MemoryFile machines;
  while (xml.readNextStartElement())
    machines.push_back(readRegisterMemory(xml));
  while (!xml.atEnd())
    xml.readNext();
  if (xml.hasError())
    return {};
  return machines;
}

QByteArray toFileContent(const MemoryFile& machines) {
  ImageXmlWriter writer;
  writer.writeElementStart("MEMORY");
  for (const RegisterMemory& memory : machines) {
    writer.writeElementStart("MACHINE");
    writer.writeMultilineElement("TYPE", memory.family);
    writer.writeMultilineElement("VERSION", memory.release);
    for (const Item& item : memory.items)
      writeItem(writer, item);
    writer.writeElementEnd();
  }
  writer.writeElementEnd();
  QByteArray file = writer.content();
  overwriteChecksum(file);
  return file;
}

QByteArray hexChecksumOf(QByteArrayView text) {
  quint32 sum = 0;
  for (const char character : text) {
    if (!isLineBreak(character))
      sum += static_cast<unsigned char>(character);
  }
  return platform::upperHex(sum & 0xFFFF, checksumDigits).toLatin1();
}

bool isIntact(const QByteArray& file) {
  return file.first(firstLineLength(file)).mid(checksumOffset, checksumDigits) == computedChecksum(file);
}

void overwriteChecksum(QByteArray& file) {
  file.replace(checksumOffset, checksumDigits, computedChecksum(file));
}

QString hexText(const QString& text) {
  QString digits;
  for (const char code : platform::toAnsi(text))
    digits += platform::upperHex(static_cast<unsigned char>(code));
  return digits;
}

QString hexByte(int value) {
  return platform::upperHex(static_cast<quint8>(value), 2);
}

bool hasOnlyHexDigits(QStringView text) {
  return std::ranges::all_of(text, [](QChar digit) { return QStringView(u"0123456789ABCDEFabcdef").contains(digit); });
}

}  // namespace memory_tools
