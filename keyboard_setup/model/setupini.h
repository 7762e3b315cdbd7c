#pragma once

#include "keyboard_setup/model/configfile.h"
#include "keyboard_setup/model/linesettings.h"

// What the program takes from the suite's two INI files. Only a bad line of the wanted section is an error.
namespace keyboard_setup {

// [CHOOSE] of TolvLang.ini. The code names files, so one that is not made of letters and digits counts as "ENG".
std::optional<TextError> parseLanguageChoice(const QString& text, QString& languageCode);

// [PORT SETTING] of TolvIta.ini. After an error the line is as it was.
std::optional<TextError> parsePortSettings(const QString& text, ChosenLine& line);

}  // namespace keyboard_setup
