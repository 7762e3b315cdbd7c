#pragma once

#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/model/linesettings.h"

// Reads the sections that this program needs from the texts of the suite's two INI files. Errors in all other sections
// are ignored.
namespace keyboard_setup {

// Reads [CHOOSE] of TolvLang.ini. The language code becomes part of file names, so a code with anything but letters and
// digits is replaced by "ENG".
std::optional<TextError> parseLanguageCode(const QString& iniText, QString& languageCode);

// Reads the serial port and its settings from [PORT SETTING] of TolvIta.ini. After an error, the line is unchanged.
std::optional<TextError> parsePortSettings(const QString& iniText, ChosenLine& line);

}  // namespace keyboard_setup
