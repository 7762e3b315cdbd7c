#pragma once

#include <array>

#include "common/settings.h"

// TolvLang.ini: the languages of the installation, the chosen one and the tool-set type. The launcher writes the file,
// all other programs read the choice.
namespace common {

struct LanguageFile {
  struct Entry {
    QString code;  // "ITA"; codes that the suite does not know are kept
    QString text;  // "Italiano"
  };

  std::array<Entry, 10> TabellaLingue;
  QString CodiceLingua;
  QString CasoTipologia = QStringLiteral("TipoA");
  QString registryKey, registrySubKey;  // carried along for the installer
};

LanguageFile LEGGIFILELINGUAGGI(const QString& path);
void writeLanguageFile(const QString& path, const LanguageFile& file);

// Whether the configurator takes a model: the national and the international tool set have models of their own.
bool isInToolSet(const QString& model, const QString& CasoTipologia);

// What the other programs want to know. Without the file: English and the national set.
struct LanguageChoice {
  Language IndiceLingua = Language::English;
  bool Internazionale = false;
};
LanguageChoice readLanguageChoice(const QString& path);

}  // namespace common
