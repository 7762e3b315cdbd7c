#include "memory_tools/transfer/settings.h"

#include <QHash>
#include <QRegularExpression>

#include "common/linescanner.h"
#include "common/usbproducts.h"
#include "platform/files.h"

namespace memory_tools {
namespace {

using common::LineScanner;
using Entries = QHash<QString, QString>;

// Collects the entries of one section. Returns false if the text is empty or has a syntax error, even in another
// section. The entries before the error are collected nevertheless.
bool parseSection(const QString& fileText, QStringView section, Entries& entries) {
  static const QRegularExpression strayReturn("\r(?!\n)");
  const qsizetype strayIndex = fileText.left(fileText.lastIndexOf(u'\n') + 1).indexOf(strayReturn);
  LineScanner scanner(strayIndex < 0 ? fileText : fileText.first(strayIndex));
  bool isInSection = false;
  while (const std::optional<LineScanner::Item> line = scanner.next()) {
    if (line->kind == LineScanner::Item::Kind::Malformed || line->text.isEmpty())
      return false;
    if (line->kind == LineScanner::Item::Kind::Section) {
      isInSection = line->text == section;
      continue;
    }
    if (!line->text.contains(u'='))
      return false;
    const common::Statement statement = common::splitStatement(line->text);
    if (isInSection)
      entries[statement.key] = statement.value;
  }
  return strayIndex < 0 && scanner.nonEmptyLineCount() > 0;
}

QString validOrDefault(const QString& value, const QStringList& choices) {
  return choices.contains(value) ? value : choices.first();
}

QString parityLetter(const QString& value) {
  const QStringList letters{"N", "O", "E"};
  return letters.value(QStringList{"0", "1", "2"}.indexOf(value), validOrDefault(value, letters));
}

QString serialSettings(const Entries& entries) {
  return QStringList{
      validOrDefault(entries["BAUD"], {"9600", "38400", "19200", "4800", "2400", "1200", "600", "300", "150"}),
      parityLetter(entries["PARITY"]), validOrDefault(entries["SIZE"], {"8", "7"}),
      validOrDefault(entries["STOP"], {"1", "2"})}
      .join(u',');
}

}  // namespace

bool parseLanguage(const QString& fileText, QString& language) {
  Entries entries;
  const bool isValid = parseSection(fileText, u"CHOOSE", entries);
  // The language code becomes part of file names. So a code with special characters is ignored, and `language` stays as
  // it is.
  if (const QString code = entries.value("EXT"); !code.isEmpty() && platform::hasOnlyWordCharacters(code))
    language = code;
  return isValid;
}

std::optional<common::PortSettings> parsePortFile(const QString& fileText) {
  static const QRegularExpression portPattern("^COM([1-9]|10|20)$");
  Entries entries;
  if (!parseSection(fileText, u"PORT SETTING", entries))
    return {};
  common::PortSettings port;
  if (const QString name = entries.value("PORT"); portPattern.match(name).hasMatch())
    port.number = common::portNumber(name);
  if (port.isUsb())
    port.connectionSettings = entries["PID"].isEmpty() ? common::defaultProductId : entries["PID"];
  else if (port.isLan())
    port.connectionSettings = entries.value("LANADD") + u',' + entries.value("LANPORT");
  else
    port.connectionSettings = serialSettings(entries);
  return port;
}

}  // namespace memory_tools
