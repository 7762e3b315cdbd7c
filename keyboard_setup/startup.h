#pragma once

#include "keyboard_setup/model/layoutsettings.h"
#include "keyboard_setup/windows/messages.h"

// What happens before the main window is there. Both may end the program, after a box that says why.
namespace keyboard_setup {

void refuseSecondCopy();

// The suite's language, its port settings, and the message table of that language.
Messages loadMessages(LayoutSettings& settings);

}  // namespace keyboard_setup
