#pragma once

#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/model/linesettings.h"

// Reads what the program needs from the suite's two INI files. Errors in other sections are ignored.
namespace keyboard_setup {

// Reads [CHOOSE] of TolvLang.ini. The language code becomes part of file names, so a code with anything but letters and
// digits is replaced by "ENG".
std::optional<TextError> parseLanguageChoice(const QString& text, QString& languageCode);

// Reads [PORT SETTING] of TolvIta.ini. After an error the line has its former settings.
std::optional<TextError> parsePortSettings(const QString& text, ChosenLine& line);

}  // namespace keyboard_setup
