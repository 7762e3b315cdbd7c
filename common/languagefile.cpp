#include "common/languagefile.h"

#include <algorithm>

#include "common/models.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/textfile.h"

namespace common {

namespace {

QString languageSection(std::size_t entry) {
  return QStringLiteral("LANG%1").arg(entry);
}

}  // namespace

LanguageSettings readLanguageSettings(const QString& path) {
  const auto value = [&path](const QString& section, const QString& key) {
    return platform::readProfile(path, section, key);
  };

  LanguageSettings file;
  file.chosen = value("CHOOSE", "EXT");
  file.registryKey = value("REG_KEYS", "RK_REG_KEY");
  file.registrySubKey = value("REG_KEYS", "RK_REG_SUB_KEY");
  if (const QString edition = value("Tipologia", "Caso"); !edition.isEmpty())
    file.edition = edition;
  for (std::size_t entry = 0; entry < file.languages.size(); ++entry) {
    const QString section = languageSection(entry);
    file.languages[entry] = {.code = value(section, "EXT"), .name = value(section, "OPTION")};
  }
  return file;
}

// Some programs search for a section's heading and read only the line below it. So neither the order of the lines nor
// the empty lines may change.
void writeLanguageSettings(const QString& path, const LanguageSettings& file) {
  QStringList lines;
  for (std::size_t entry = 0; entry < file.languages.size(); ++entry) {
    const auto& [code, name] = file.languages[entry];
    if (code.trimmed().isEmpty())
      continue;
    lines += QStringList{'[' + languageSection(entry) + ']', "OPTION =" + name, "EXT =" + code, ""};
  }
  lines += QStringList{"[CHOOSE]", "EXT =" + file.chosen, ""};
  lines += QStringList{"[Tipologia]", "Caso =" + file.edition, ""};
  lines += QStringList{"[REG_KEYS]", "RK_REG_KEY =" + file.registryKey, "RK_REG_SUB_KEY =" + file.registrySubKey};
  // The file is written only if its content changes. Otherwise a user who may not write to it would get an error even
  // if he has changed nothing.
  const QByteArray content = platform::joinLines(lines);
  if (!platform::fileExists(path) || platform::readFile(path) != content)
    platform::writeFile(path, content);
}

bool isSupportedByEdition(const QString& model, const QString& edition) {
  return std::ranges::any_of(configurableModels(), [&](const RegisterModel& each) {
    return model == each.name && each.has(International) == (edition != "TipoA");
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
  for (qsizetype header = 0; header + 1 < lines.size(); ++header) {
    const QString& value = lines[header + 1];
    if (lines[header].startsWith("[CHOOSE]"))
      choice.language = languageFromCodeIn(value, Language::English);
    else if (lines[header].startsWith("[Tipologia]"))
      choice.isInternational = !value.contains("TipoA");
  }
  return choice;
}

}  // namespace common
