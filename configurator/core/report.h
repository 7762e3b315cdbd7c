#pragma once

#include "configurator/core/session.h"
#include "platform/errors.h"

namespace configurator {

// How a routine reports an unexpected error. The trace file always gets a line. Box says which kind of message box the
// user sees, if any.
struct ErrorContext {
  enum class Box {
    None,
    RoutineLast,   // "... 53   (description)", "nel modulo NAME."
    RoutineFirst,  // "... NAME : 53 -- description"
  };
  const char* routine;
  const char* module;
  Box box = Box::RoutineLast;
  const char* boxPrefix = nullptr;              // replaces "NAME : " in a box of the kind RoutineFirst
  const char* traceSeparator = " in routine ";  // stands between the number and the name in Trace.txt
};

void report(Session& session, const ErrorContext& context, const platform::RunTimeError& error);

// Runs a routine's body and returns its result. If it throws, the error is reported and the fallback returned.
template <typename Body, typename Result>
Result attempt(Session& session, const ErrorContext& context, const Result& fallback, Body&& body) {
  try {
    return body();
  } catch (const platform::RunTimeError& error) {
    report(session, context, error);
    return fallback;
  }
}

// Runs a body that has no result. If it throws, the error is reported. Returns whether the body ran to its end.
template <typename Body>
bool attempt(Session& session, const ErrorContext& context, Body&& body) {
  try {
    body();
    return true;
  } catch (const platform::RunTimeError& error) {
    report(session, context, error);
    return false;
  }
}

}  // namespace configurator
