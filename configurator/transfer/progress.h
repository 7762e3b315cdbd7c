#pragma once

#include "configurator/core/asking.h"
#include "configurator/core/mover.h"

namespace configurator {

struct Step;

// How a data file fares in a transfer. One that is passed over, or a part of it, is none that the register takes.
enum class Fate { Waiting, Running, Done, Refused, PassedOver, Failed };

// What the transfer of a whole configuration tells of itself while it runs: to its window, or to nobody.
class TransferProgress : public Progress {
 public:
  virtual void mark(const Step& step, Fate fate) = 0;
  virtual void countSteps(int done, int steps) = 0;
  virtual void sendsFormat(const QByteArray& command) = 0;  // for those who look over the register's shoulder
};

// attempt() within a transfer. A register that falls silent is no error of the program's: the log tells of it.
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
