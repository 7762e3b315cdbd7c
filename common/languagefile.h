#pragma once

#include <array>

#include "common/settings.h"

// TolvLang.ini: the languages of the installation, the chosen one and the tool-set type. The launcher writes the file,
// all other programs read the choice.
namespace common {

struct LanguageFile {
  struct Entry {
    QString code;  // "ITA"; codes that the suite does not know are kept
    QString name;  // "Italiano"
  };

  std::array<Entry, 10> languages;
  QString chosen;
  QString toolSet = QStringLiteral("TipoA");
  QString registryKey, registrySubKey;  // carried along for the installer
};

LanguageFile readLanguageFile(const QString& path);
void writeLanguageFile(const QString& path, const LanguageFile& file);

// Whether the configurator takes a model: the national and the international tool set have models of their own.
bool isInToolSet(const QString& model, const QString& toolSet);

// What the other programs want to know. Without the file: English and the national set.
struct LanguageChoice {
  Language language = Language::English;
  bool isInternational = false;
};
LanguageChoice readLanguageChoice(const QString& path);

}  // namespace common
