#include "common/languagefile.h"

#include <algorithm>

#include "common/models.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/textfile.h"

namespace common {

namespace {

QString languageSection(std::size_t index) {
  return QStringLiteral("LANG%1").arg(index);
}

}  // namespace

LanguageSettings readLanguageSettings(const QString& path) {
  const platform::IniFile file(path);
  LanguageSettings settings;
  settings.chosenCode = file.value("CHOOSE", "EXT");
  settings.registryKey = file.value("REG_KEYS", "RK_REG_KEY");
  settings.registrySubKey = file.value("REG_KEYS", "RK_REG_SUB_KEY");
  if (const QString edition = file.value("Tipologia", "Caso"); !edition.isEmpty())
    settings.edition = edition;
  for (std::size_t index = 0; index < settings.languages.size(); ++index) {
    const QString section = languageSection(index);
    settings.languages[index] = {.code = file.value(section, "EXT"), .name = file.value(section, "OPTION")};
  }
  return settings;
}

// Some programs search for a section's heading and read only the line below it. So neither the order of the lines nor
// the empty lines may change.
void writeLanguageSettings(const QString& path, const LanguageSettings& settings) {
  QStringList lines;
  for (std::size_t index = 0; index < settings.languages.size(); ++index) {
    const auto& [code, name] = settings.languages[index];
    if (code.trimmed().isEmpty())
      continue;
    lines += QStringList{'[' + languageSection(index) + ']', "OPTION =" + name, "EXT =" + code, ""};
  }
  lines += QStringList{"[CHOOSE]", "EXT =" + settings.chosenCode, ""};
  lines += QStringList{"[Tipologia]", "Caso =" + settings.edition, ""};
  lines +=
      QStringList{"[REG_KEYS]", "RK_REG_KEY =" + settings.registryKey, "RK_REG_SUB_KEY =" + settings.registrySubKey};
  // The file is written only if its content changes. Otherwise a user who may not write to it would get an error even
  // if he has changed nothing.
  const QByteArray content = platform::joinLines(lines);
  if (!platform::fileExists(path) || platform::readFile(path) != content)
    platform::writeFile(path, content);
}

bool isSupportedByEdition(const QString& model, const QString& edition) {
  return std::ranges::any_of(configurableModels(), [&](const RegisterModel& candidate) {
    return model == candidate.name && candidate.has(International) == (edition != "TipoA");
  });
}

LanguageChoice readLanguageChoice(const QString& path) {
  LanguageChoice choice;
  QStringList lines;
  try {
    lines = platform::readLines(path);
  } catch (const platform::RunTimeError&) {
    return choice;
  }
  for (qsizetype index = 0; index + 1 < lines.size(); ++index) {
    const QString& value = lines[index + 1];
    if (lines[index].startsWith("[CHOOSE]"))
      choice.language = parseLanguage(value, Language::English);
    else if (lines[index].startsWith("[Tipologia]"))
      choice.isInternational = !value.contains("TipoA");
  }
  return choice;
}

}  // namespace common
