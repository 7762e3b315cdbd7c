#include "companion/words.h"

#include "common/installation.h"
#include "platform/errors.h"
#include "platform/textfile.h"

namespace companion {

common::Language readLanguage() {
  using common::Language;
  QStringList lines;
  try {
    lines = platform::readLines(common::languageSettingsPath());
  } catch (const platform::RunTimeError&) {
    return Language::Italian;
  }
  Language language = Language::Italian;
  for (qsizetype index = 0; index + 1 < lines.size(); ++index) {
    if (lines[index].startsWith(u"[CHOOSE]"))
      language = lines[++index].contains(u"ITA") ? Language::Italian : Language::English;
  }
  return language;
}

}  // namespace companion
