#pragma once

#include "configurator/core/asking.h"
#include "configurator/core/mover.h"

namespace configurator {

struct Step;

// The state of a step in a transfer. Refused: done but for some records, which the log names. Skipped: there was no
// error, but the file was left out, or the log names data that were not sent or that the register has lost.
enum class StepState { Waiting, Running, Done, Refused, Skipped, Failed };

class TransferProgress : public Progress {
 public:
  virtual void showStepState(const Step& step, StepState stepState) = 0;
  virtual void showStepsDone(int done, int steps) = 0;
  virtual void traceFormatCommand(const QByteArray& command) = 0;
};

// Like attempt() of core/report.h, but for use during a transfer: if the register stops answering, this is written to
// the log and not reported as an error of the program.
template <typename Result, typename Body>
Result attempt(Session& session, Progress& progress, const ErrorContext& context, const Result& fallback,
               const Body& body) {
  return attempt(session, context, fallback, [&]() -> Result {
    try {
      return body();
    } catch (const Silence&) {
      progress.line("    " + silenceText(session));
      return fallback;
    }
  });
}

}  // namespace configurator
