#pragma once

#include "configurator/keyboard/classic/keytables.h"

// How the editor reads and sends the keyboard of the linked register.
namespace configurator::classic {

// Fills the tables, which must be empty. Returns an error message for the user, or an empty text. Tables that were
// filled before the error stay filled. There is no message if the register merely refuses to report permission levels.
QString readFromRegister(Session& session, const Keyboard& keyboard, KeyTables& tables);

struct SendResult {
  bool isAccepted = true;
  // Message about refused keys, with the result code of each command. Empty if there is no such message.
  QString refusedKeysText{};
  QString failure{};  // message about any other failure
};
SendResult sendChangesToRegister(Session& session, KeyTable& table);

}  // namespace configurator::classic
