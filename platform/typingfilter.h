#pragma once

#include <QDeadlineTimer>

class QKeyEvent;

namespace platform {

// Recognises keys that the user presses because he has not noticed yet that a message box has opened while he was
// typing. Application drops these keys, because a blank or an Enter in the user's text would answer the box. The box
// takes keys again a second after the last dropped key, but a dropped Enter does not prolong the wait.
class TypingFilter {
 public:
  bool accept(const QKeyEvent& keyPress);  // false: the key must be dropped
  void endText() { textEnd_ = {}; }        // the user has done something else than typing

 private:
  QDeadlineTimer textEnd_;  // until then, each key may belong to the text
};

}  // namespace platform
