#include "keyboard_setup/model/setupini.h"

#include <QStringList>
#include <functional>
#include <map>

#include "common/linescanner.h"
#include "platform/files.h"

namespace keyboard_setup {
namespace {

using Setters = std::map<QString, std::function<void(const QString& value)>>;

std::optional<TextError> parseSection(const QString& text, const QString& section, const Setters& setters) {
  using Item = common::LineScanner::Item;
  common::LineScanner scanner(text);
  bool isInSection = false;
  while (const std::optional<Item> item = scanner.next()) {
    if (item->kind == Item::Kind::Section)
      isInSection = item->text == section;
    if (!isInSection || item->kind == Item::Kind::Section)
      continue;
    const common::Statement statement = common::splitStatement(item->text);
    const auto setter = setters.find(statement.key);
    const bool isValid = item->kind == Item::Kind::Statement && item->text.contains(u'=');
    if (!isValid || (setter != setters.end() && !statement.hasValue()))
      return TextError{syntaxError, item->text, scanner.nonEmptyLineCount()};
    if (setter != setters.end())
      setter->second(statement.value);
  }
  if (scanner.nonEmptyLineCount() == 0)
    return TextError{emptyFile};
  return {};
}

QString validOrDefault(const QString& value, const QStringList& allowedValues, const char* defaultValue) {
  return allowedValues.contains(value) ? value : QString(defaultValue);
}

}  // namespace

std::optional<TextError> parseLanguageCode(const QString& iniText, QString& languageCode) {
  const auto setLanguageCode = [&languageCode](const QString& code) {
    languageCode = platform::hasOnlyWordCharacters(code) && !code.contains(u'_') ? code : QStringLiteral("ENG");
  };
  return parseSection(iniText, "CHOOSE", {{"EXT", setLanguageCode}});
}

std::optional<TextError> parsePortSettings(const QString& iniText, ChosenLine& line) {
  enum Field { Speed, Parity, DataBits, StopBits };
  int portNumber = line.number;
  QStringList fields = line.settings().split(u',');
  const Setters setters{
      {"PORT",
       [&](const QString& value) {
         portNumber = validOrDefault(value, {"COM2", "COM3", "COM4"}, "COM1").back().digitValue();
       }},
      {"BAUD",
       [&](const QString& value) {
         fields[Speed] = validOrDefault(value, {"4800", "2400", "1200"}, "9600");
       }},
      // A digit is the keyboard's parity: 0 for none, 1 for odd, 2 for even. The suite's port program writes a letter
      // here instead, which is the register's parity. If the file has a letter, the keyboard is used without parity.
      {"PARITY",
       [&](const QString& value) {
         fields[Parity] = QChar("NOE"[validOrDefault(value, {"1", "2"}, "0").toInt()]);
       }},
      // An unknown size becomes "1". This is invalid, so setSettings() leaves the settings of the serial line as
      // they were.
      {"SIZE",
       [&](const QString& value) {
         fields[DataBits] = validOrDefault(value, {"7", "8"}, "1");
       }},
      {"STOP", [&](const QString& value) { fields[StopBits] = validOrDefault(value, {"2"}, "1"); }},
  };
  const std::optional<TextError> error = parseSection(iniText, "PORT SETTING", setters);
  if (!error) {
    line.number = portNumber;
    line.setSettings(fields.join(u','));
  }
  return error;
}

}  // namespace keyboard_setup
