#pragma once

#include "configurator/keyboard/classic/keytables.h"

// The editor's work on the linked register.
namespace configurator::classic {

// Fills empty tables. Returns what the user must be told, if anything; what was read before that stays.
QString readFromRegister(Session& session, const Keyboard& keyboard, KeyTables& tables);

struct Sending {
  bool accepted = true;
  QString refusedKeys{};  // for the user: the codes of the blocks
  QString failure{};      // the same for everything else
};
Sending sendToRegister(Session& session, KeyTable& table);  // the blocks and levels that differ from the register's

}  // namespace configurator::classic
