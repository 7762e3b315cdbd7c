#pragma once

#include <functional>

#include "platform/boxes.h"

namespace platform::boxes {

using FaultOf = std::function<QString(const QString& answer)>;  // empty: it can be taken

// An input box that comes again, with the answer as it was typed, until that can be taken; the user is told each fault.
// Null when he cancels, which an emptied box is not.
inline QString rightInput(const QString& prompt, const QString& title, const QString& preset, const FaultOf& faultOf) {
  for (QString answer = preset;;) {
    answer = input(prompt, title, answer);
    const QString fault = answer.isNull() ? QString() : faultOf(answer);
    if (fault.isEmpty())
      return answer;
    exclamation(fault);
  }
}

}  // namespace platform::boxes
