#pragma once

#include "configurator/core/session.h"
#include "platform/errors.h"

namespace configurator {

// The one way in which a routine reports an error that it did not expect: a box in one of the program's forms, or none,
// and always a line in the trace file.
struct Trap {
  enum class Box {
    None,
    Module,   // "... 53   (description)", "nel modulo NAME."
    Routine,  // "... NAME : 53 -- description"
  };
  const char* name;
  const char* module;
  Box box = Box::Module;
  const char* identification = nullptr;  // in place of "NAME : " in the box of a window's handler
  const char* where = " in routine ";    // the trace line's words before the name
};

void report(Session& session, const Trap& trap, const platform::RunTimeError& error);

// Runs a routine's body; an error is reported and the fallback returned.
template <typename Body, typename Result>
Result attempt(Session& session, const Trap& trap, const Result& fallback, Body&& body) {
  try {
    return body();
  } catch (const platform::RunTimeError& error) {
    report(session, trap, error);
    return fallback;
  }
}

// The same for a body without a result: whether it got to its end.
template <typename Body>
bool attempt(Session& session, const Trap& trap, Body&& body) {
  try {
    body();
    return true;
  } catch (const platform::RunTimeError& error) {
    report(session, trap, error);
    return false;
  }
}

}  // namespace configurator
