#pragma once

#include <array>

#include "common/settings.h"

// TolvLang.ini: the languages of the installation, the chosen language, and whether the suite uses its national tool
// set, for registers that are sold in Italy, or its international one. The launcher writes the file, the other programs
// read the choice.
namespace common {

struct LanguageSettings {
  struct Entry {
    QString code;  // "ITA"; codes that the suite does not know are kept
    QString name;  // "Italiano"
  };

  std::array<Entry, 10> languages;
  QString chosen;
  QString toolSet = QStringLiteral("TipoA");  // "TipoA": the national tool set; otherwise the international one
  QString registryKey, registrySubKey;        // not used by the suite, but kept for the installer
};

LanguageSettings readLanguageSettings(const QString& path);
void writeLanguageSettings(const QString& path, const LanguageSettings& file);

// Whether the configurator supports the model if the suite uses this tool set. The national tool set supports the
// registers that are sold in Italy, the international one all others.
bool isInToolSet(const QString& model, const QString& toolSet);

// The chosen language, and whether the suite uses its tool set for registers that are sold abroad. If TolvLang.ini
// cannot be read: English and the tool set for Italy.
struct LanguageChoice {
  Language language = Language::English;
  bool isInternational = false;
};
LanguageChoice readLanguageAndToolSet(const QString& path);

}  // namespace common
