#pragma once

#include <functional>

#include "configurator/core/session.h"

namespace configurator::touch {

// What a handler of the two windows tells when its work on the files fails.
struct Attempt {
  const char* handler;
  const char* window;
  Text failure;
};

// Empty when the work was done. Else the error is in the trace file, and this is the message for the user.
QString failureOf(Session& session, const Attempt& attempt, const std::function<void()>& work);
bool succeeds(Session& session, const Attempt& attempt, const std::function<void()>& work);  // or shows that message

inline constexpr auto saveFailed = Text{1702};

}  // namespace configurator::touch
