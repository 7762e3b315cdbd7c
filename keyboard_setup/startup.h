#pragma once

#include "keyboard_setup/model/poscfg.h"
#include "keyboard_setup/windows/messages.h"

// What happens before the frame is there. Both may end the program, after a box that says why.
namespace keyboard_setup {

void refuseSecondCopy();

// The suite's language, its port settings, and the message table of that language.
Messages CARICALINGUA(PosCfg& MainCfg);

}  // namespace keyboard_setup
