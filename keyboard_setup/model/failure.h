#pragma once

#include <exception>

namespace keyboard_setup {

// The number of a text in the message table. Always write it as Message{260}, because a test searches the source for
// this spelling and checks that every language has the text.
struct Message {
  int number = 0;  // 0: no text
  bool operator==(const Message&) const = default;
};

// An error, with the number of the text that explains it to the user.
struct Failure : std::exception {
  explicit Failure(Message text) : message(text) {}
  const char* what() const noexcept override { return "keyboard set-up failure"; }

  Message message;
};

inline constexpr auto deviceRefused = Message{260};
inline constexpr auto syntaxError = Message{263};
inline constexpr auto emptyFile = Message{264};
inline constexpr auto endMissing = Message{265};
inline constexpr auto userAborted = Message{290};

}  // namespace keyboard_setup
