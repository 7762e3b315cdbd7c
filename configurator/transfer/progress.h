#pragma once

#include "configurator/core/asking.h"
#include "configurator/core/mover.h"

namespace configurator {

struct Step;

enum class StepState {
  Waiting,
  Running,
  Done,
  Partial,  // done except for some records, which the register has refused
  Skipped,  // no error, but the file was left out, some data were not sent, or the register has lost data
  Failed
};

class TransferProgress : public Progress {
 public:
  virtual void showStepState(const Step& step, StepState stepState) = 0;
  // Called before each step and after the last one. `recordCounts` tells how many records each step is expected to
  // transfer.
  virtual void showStepsDone(int doneCount, const std::vector<int>& recordCounts) = 0;
  virtual void traceFormatCommand(const QByteArray& command) = 0;
};

// For use during a transfer. Returns the result of body() or, after an error, `fallback`. An error is reported as by
// attempt() in core/report.h. But if the register stops answering, only the log of the transfer says so.
template <typename Result, typename Body>
Result attempt(Session& session, Progress& progress, const ErrorContext& context, const Result& fallback,
               const Body& body) {
  return attempt(session, context, fallback, [&]() -> Result {
    try {
      return body();
    } catch (const NoAnswerError&) {
      progress.addLine("    " + noAnswerText(session));
      return fallback;
    }
  });
}

}  // namespace configurator
