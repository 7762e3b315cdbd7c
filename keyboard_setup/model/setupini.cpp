#include "keyboard_setup/model/setupini.h"

#include <QStringList>
#include <functional>
#include <map>

#include "common/linescanner.h"
#include "platform/files.h"

namespace keyboard_setup {
namespace {

using Keys = std::map<QString, std::function<void(const QString& value)>>;

std::optional<TextError> parseSection(const QString& text, const QString& section, const Keys& keys) {
  using Item = common::LineScanner::Item;
  common::LineScanner scanner(text);
  bool inside = false;
  while (const std::optional<Item> item = scanner.next()) {
    if (item->kind == Item::Kind::Section)
      inside = item->text == section;
    if (!inside || item->kind == Item::Kind::Section)
      continue;
    const common::Statement statement = common::splitStatement(item->text);
    const auto needed = keys.find(statement.key);
    const bool sound = item->kind == Item::Kind::Statement && item->text.contains(u'=');
    if (!sound || (needed != keys.end() && !statement.hasValue()))
      return TextError{syntaxError, item->text, scanner.nonEmptyLineCount()};
    if (needed != keys.end())
      needed->second(statement.value);
  }
  if (scanner.nonEmptyLineCount() == 0)
    return TextError{noLines};
  return {};
}

QString oneOf(const QString& value, const QStringList& known, const char* otherwise) {
  return known.contains(value) ? value : QString(otherwise);
}

}  // namespace

std::optional<TextError> parseLanguageCode(const QString& iniText, QString& languageCode) {
  const auto choose = [&languageCode](const QString& code) {
    languageCode = platform::hasOnlyWordCharacters(code) && !code.contains(u'_') ? code : QStringLiteral("ENG");
  };
  return parseSection(iniText, "CHOOSE", {{"EXT", choose}});
}

std::optional<TextError> parsePortSettings(const QString& iniText, ChosenLine& line) {
  enum Item { Speed, Parity, DataBits, StopBits };
  int port = line.number;
  QStringList items = line.settings().split(u',');
  const Keys keys{
      {"PORT",
       [&](const QString& value) {
         port = oneOf(value, {"COM2", "COM3", "COM4"}, "COM1").back().digitValue();
       }},
      {"BAUD",
       [&](const QString& value) {
         items[Speed] = oneOf(value, {"4800", "2400", "1200"}, "9600");
       }},
      // A digit is the keyboard's parity: 0 for none, 1 for odd, 2 for even. The suite's port program writes a letter
      // here instead, which is the register's parity. If the file has a letter, the keyboard is used without parity.
      {"PARITY",
       [&](const QString& value) {
         items[Parity] = QChar("NOE"[oneOf(value, {"1", "2"}, "0").toInt()]);
       }},
      // An unknown size becomes "1". This is invalid, so setSettingsIfValid() leaves the settings of the serial line as
      // they were.
      {"SIZE",
       [&](const QString& value) {
         items[DataBits] = oneOf(value, {"7", "8"}, "1");
       }},
      {"STOP", [&](const QString& value) { items[StopBits] = oneOf(value, {"2"}, "1"); }},
  };
  const std::optional<TextError> error = parseSection(iniText, "PORT SETTING", keys);
  if (!error) {
    line.number = port;
    line.setSettingsIfValid(items.join(u','));
  }
  return error;
}

}  // namespace keyboard_setup
