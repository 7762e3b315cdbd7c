#pragma once

#include "keyboard_setup/model/linesettings.h"
#include "keyboard_setup/windows/messages.h"

// What happens before the main window is there. Both may end the program, after a box that says why.
namespace keyboard_setup {

void refuseSecondCopy();

// The suite's language, its line with the port settings, and the message table of that language.
Messages loadMessages(ChosenLine& line);

}  // namespace keyboard_setup
