#pragma once

#include <functional>

#include "configurator/core/session.h"

namespace configurator::touch {

// How an error is reported. Trace.txt says that it happened in the routine `name` of the window `window`. The message
// for the user begins with `failure`.
struct FailureContext {
  const char* name;
  const char* window;
  Text failure;
};

// Runs the work. If it fails, writes the error to Trace.txt and returns the message for the user; otherwise returns an
// empty text.
QString attemptQuietly(Session& session, const FailureContext& context, const std::function<void()>& work);
// Runs the work. If it fails, writes the error to Trace.txt, shows the message to the user and returns false.
bool attempt(Session& session, const FailureContext& context, const std::function<void()>& work);

inline constexpr auto saveFailedText = Text{1702};

}  // namespace configurator::touch
