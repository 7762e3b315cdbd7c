#pragma once

#include <functional>

#include "configurator/core/session.h"

namespace configurator::touch {

// A handler of the two windows, and what it tells when its work on the files fails.
struct Handler {
  const char* name;
  const char* window;
  Text failure;
};

// Empty when the work was done. Else the error is in the trace file, and this is the message for the user.
QString failureOf(Session& session, const Handler& handler, const std::function<void()>& work);
bool attempt(Session& session, const Handler& handler, const std::function<void()>& work);  // or shows that message

inline constexpr auto saveFailed = Text{1702};

}  // namespace configurator::touch
