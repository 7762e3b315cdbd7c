#pragma once

#include <QDeadlineTimer>

class QKeyEvent;

namespace platform {

// Finds the keys with which the user goes on typing although a message box has opened, so that Application can drop
// them: a Tab, a blank or an Enter in his text would answer the box. He can answer it a second after his last key.
class TypingFilter {
 public:
  bool accept(const QKeyEvent& keyPress);  // false: the key must be dropped
  void endText() { textEnd_ = {}; }        // the user has done something else than typing

 private:
  QDeadlineTimer textEnd_;  // until then, each key may belong to the text
};

}  // namespace platform
