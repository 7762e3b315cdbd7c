#pragma once

#include "configurator/keyboard/classic/keytables.h"

// The editor's work on the open configuration. What fails throws RunTimeError and has changed nothing.
namespace configurator::classic {

KeyTables readFromFile(const Session& session, const Keyboard& keyboard);  // empty ones without a file
void saveToFile(Session& session, const Keyboard& keyboard, KeyTable& table);

}  // namespace configurator::classic
