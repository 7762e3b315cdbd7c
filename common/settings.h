#pragma once

#include <QString>
#include <array>

// Settings from the two INI files that the whole suite shares. The files lie in the launcher's folder, which contains
// the folders of the other programs.
namespace common {

enum class Language { Italian, English, German, Spanish, French };
inline constexpr std::array languages{Language::Italian, Language::English, Language::German, Language::Spanish,
                                      Language::French};

QString languageCode(Language language);        // "ITA", "ENG", "GER", "ESP", "FRA"
QString languageFolderName(Language language);  // like languageCode(), but "SPA" for Spanish
int languageIndex(Language language);           // 0 to 4, in the order of Language
int languageNumberOnRegister(Language language);

// Returns the language whose code the value contains, such as "ENG". If the value contains no known code, returns
// `fallback`.
Language parseLanguage(const QString& value, Language fallback = Language::Italian);

// The port through which the register is reached, section PORT SETTING of TolvIta.ini.
struct PortSettings {
  static constexpr int Usb = 10;
  static constexpr int Lan = 20;

  int number = 1;  // 1 to 9 serial, 10 to 12 USB, 20 LAN
  QString baudRate, parity, dataBits, stopBits;
  QString connectionSettings = QStringLiteral("9600,N,8,1");  // what the command channel opens with

  bool isUsb() const { return number >= Usb && number <= 12; }
  bool isLan() const { return number == Lan; }
};

// Returns the number in a port's name, such as 10 for "COM10", or 0 if there is none. Throws Overflow if the number is
// too large.
int portNumber(const QString& port);
// Returns the defaults if the file is missing. Throws Overflow if the port's number is too large.
PortSettings readPortSettings(const QString& iniFile);

}  // namespace common
