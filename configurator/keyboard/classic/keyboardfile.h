#pragma once

#include "configurator/keyboard/classic/keytables.h"

// How the editor reads and saves the keyboard of the open configuration. Both functions throw RunTimeError if they
// fail, and change nothing then.
namespace configurator::classic {

// Returns empty tables if the configuration has no keyboard file.
KeyTables readFromKeyboardFile(const Session& session, const Keyboard& keyboard);
void saveToKeyboardFile(Session& session, const Keyboard& keyboard, KeyTable& table);

}  // namespace configurator::classic
