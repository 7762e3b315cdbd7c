#pragma once

#include "configurator/core/asking.h"
#include "configurator/core/mover.h"

namespace configurator {

struct Step;

// The state of a step in a transfer. PassedOver: the file or a part of it was left out, which is no error.
enum class Fate { Waiting, Running, Done, Refused, PassedOver, Failed };

class TransferProgress : public Progress {
 public:
  virtual void mark(const Step& step, Fate fate) = 0;
  virtual void countSteps(int done, int steps) = 0;
  virtual void sendsFormat(const QByteArray& command) = 0;
};

// Like attempt() of core/report.h, but for use during a transfer: if the register stops answering, this is written to
// the log and not reported as an error of the program.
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
