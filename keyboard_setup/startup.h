#pragma once

#include "keyboard_setup/model/linesettings.h"
#include "keyboard_setup/windows/messages.h"

// These functions prepare the program before the main window opens. They may show a message and end the program.
namespace keyboard_setup {

void ensureSingleInstance();

struct SuiteSettings {
  Messages messages;  // in the suite's language
  ChosenLine line;
};
SuiteSettings loadSettings();

}  // namespace keyboard_setup
