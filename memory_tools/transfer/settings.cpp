#include "memory_tools/transfer/settings.h"

#include <QHash>
#include <QRegularExpression>

#include "common/linescanner.h"
#include "common/usbproducts.h"
#include "platform/files.h"

namespace memory_tools {
namespace {

using common::LineScanner;
using Keys = QHash<QString, QString>;

// Collects the entries of one section. Returns false at the first fault, even if it is in another section.
bool parseSection(const QString& fileText, QStringView section, Keys& keys) {
  static const QRegularExpression strayReturn("\r(?!\n)");
  const qsizetype stray = fileText.left(fileText.lastIndexOf(u'\n') + 1).indexOf(strayReturn);
  LineScanner scanner(stray < 0 ? fileText : fileText.first(stray));
  bool inside = false;
  while (const std::optional<LineScanner::Item> line = scanner.next()) {
    if (line->kind == LineScanner::Item::Kind::Malformed || line->text.isEmpty())
      return false;
    if (line->kind == LineScanner::Item::Kind::Section) {
      inside = line->text == section;
      continue;
    }
    const common::Statement statement = common::splitStatement(line->text);
    if (!statement.hasValue())
      return false;
    if (inside)
      keys[statement.key] = statement.value;
  }
  return stray < 0 && scanner.nonEmptyLineCount() > 0;
}

// The first choice is the default.
QString oneOfOrFirst(const QString& value, const QStringList& choices) {
  return choices.contains(value) ? value : choices.first();
}

QString parityLetter(const QString& value) {
  const QStringList letters{"N", "O", "E"};
  return letters.value(QStringList{"0", "1", "2"}.indexOf(value), oneOfOrFirst(value, letters));
}

QString serialSettings(const Keys& keys) {
  return QStringList{
      oneOfOrFirst(keys["BAUD"], {"9600", "38400", "19200", "4800", "2400", "1200", "600", "300", "150"}),
      parityLetter(keys["PARITY"]), oneOfOrFirst(keys["SIZE"], {"8", "7"}), oneOfOrFirst(keys["STOP"], {"1", "2"})}
      .join(u',');
}

}  // namespace

bool parseLanguage(const QString& fileText, QString& language) {
  Keys keys;
  const bool sound = parseSection(fileText, u"CHOOSE", keys);
  // The language code becomes part of file names. So a code with special characters is ignored, and `language` stays as
  // it is.
  if (const QString code = keys.value("EXT"); !code.isEmpty() && platform::hasOnlyWordCharacters(code))
    language = code;
  return sound;
}

std::optional<common::PortSettings> parsePortFile(const QString& fileText) {
  static const QRegularExpression knownPort("^COM([1-9]|10|20)$");
  Keys keys;
  if (!parseSection(fileText, u"PORT SETTING", keys))
    return {};
  common::PortSettings port;
  if (const QString name = keys.value("PORT"); knownPort.match(name).hasMatch())
    port.number = common::portNumber(name);
  if (port.isUsb())
    port.settings = keys.value("PID", common::defaultProduct);
  else if (port.isLan())
    port.settings = keys.value("LANADD") + u',' + keys.value("LANPORT");
  else
    port.settings = serialSettings(keys);
  return port;
}

}  // namespace memory_tools
