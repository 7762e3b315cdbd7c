#include "common/settings.h"

#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/numbers.h"

namespace common {

int languageIndex(Language language) {
  return static_cast<int>(language);
}

int languageNumberOnRegister(Language language) {
  constexpr std::array numbers{1, 0, 3, 4, 2};
  return numbers[static_cast<std::size_t>(language)];
}

QString languageCode(Language language) {
  constexpr std::array codes{"ITA", "ENG", "GER", "ESP", "FRA"};
  return QString::fromLatin1(codes[static_cast<std::size_t>(language)]);
}

QString languageFolderName(Language language) {
  return language == Language::Spanish ? QStringLiteral("SPA") : languageCode(language);
}

Language parseLanguage(const QString& value, Language fallback) {
  for (const Language language :
       {Language::Italian, Language::English, Language::German, Language::French, Language::Spanish})
    if (value.contains(languageCode(language)))
      return language;
  return fallback;
}

int portNumber(const QString& port) {
  return platform::roundToInt16(static_cast<double>(platform::leadingInteger(port.mid(3))));
}

PortSettings readPortSettings(const QString& iniFile) {
  if (!platform::fileExists(iniFile))
    return {};
  const auto value = [ini = platform::IniFile(iniFile)](const char* key) {
    return ini.value(QStringLiteral("PORT SETTING"), QString::fromLatin1(key));
  };
  PortSettings port;
  port.number = portNumber(value("PORT"));
  port.baudRate = value("BAUD");
  port.parity = value("PARITY");
  port.dataBits = value("SIZE");
  port.stopBits = value("STOP");
  if (port.isUsb())
    port.connectionSettings = value("Pid");
  else if (port.isLan())
    port.connectionSettings = value("LanAdd") + u',' + value("LanPort");
  else
    port.connectionSettings = QStringList{port.baudRate, port.parity, port.dataBits, port.stopBits}.join(u',');
  return port;
}

}  // namespace common
