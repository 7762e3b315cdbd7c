#pragma once

#include "configurator/core/asking.h"
#include "configurator/core/mover.h"

namespace configurator {

struct Step;

// The state of a step in a transfer. PassedOver: the file or a part of it was left out, which is no error.
enum class Fate { Waiting, Running, Done, Refused, PassedOver, Failed };

// What a transfer reports while it runs. The transfer window shows it.
class TransferProgress : public Progress {
 public:
  virtual void mark(const Step& step, Fate fate) = 0;
  virtual void countSteps(int done, int steps) = 0;
  virtual void sendsFormat(const QByteArray& command) = 0;
};

// attempt() within a transfer. If the register falls silent, the log says so, and no error of the program is reported.
template <typename Result, typename Body>
Result attempt(Session& session, Progress& progress, const Trap& trap, const Result& fallback, const Body& body) {
  return attempt(session, trap, fallback, [&]() -> Result {
    try {
      return body();
    } catch (const Silence&) {
      progress.line("    " + silenceText(session));
      return fallback;
    }
  });
}

}  // namespace configurator
