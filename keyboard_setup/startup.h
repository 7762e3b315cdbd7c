#pragma once

#include "keyboard_setup/model/linesettings.h"
#include "keyboard_setup/windows/messages.h"

// What happens before the main window opens. Both functions may show a message and end the program.
namespace keyboard_setup {

void ensureSingleInstance();

// Reads the program's texts in the suite's language, and the number and the settings of the serial line.
Messages loadSettings(ChosenLine& line);

}  // namespace keyboard_setup
