#pragma once

#include <array>

#include "common/settings.h"

// TolvLang.ini: the languages of the installation, the chosen language, and the edition of the suite: the national one
// for registers sold in Italy, or the international one. The launcher writes the file, the other programs read the
// chosen language and the edition.
namespace common {

struct LanguageSettings {
  struct Entry {
    QString code;  // "ITA"; codes that the suite does not know are kept
    QString name;  // "Italiano"
    bool operator==(const Entry&) const = default;
  };

  std::array<Entry, 10> languages;
  QString chosenCode;
  QString edition = QStringLiteral("TipoA");  // "TipoA": the national edition; otherwise the international one
  QString registryKey, registrySubKey;        // not used by the suite, but kept for the installer
  bool operator==(const LanguageSettings&) const = default;
};

// If the file is missing, the edition is the national one, and all other settings are empty.
LanguageSettings readLanguageSettings(const QString& path);
void writeLanguageSettings(const QString& path, const LanguageSettings& settings);

// Whether the configurator supports the model in this edition of the suite. The national edition supports the registers
// that are sold in Italy, the international one all others.
bool isSupportedByEdition(const QString& model, const QString& edition);

// The chosen language, and whether the suite is the international edition. If TolvLang.ini cannot be read: English and
// the national edition.
struct LanguageChoice {
  Language language = Language::English;
  bool isInternational = false;
};
LanguageChoice readLanguageChoice(const QString& path);

}  // namespace common
