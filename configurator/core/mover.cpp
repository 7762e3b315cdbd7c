#include "configurator/core/mover.h"

#include "configurator/core/asking.h"
#include "configurator/core/messages.h"

namespace configurator {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;

// Whether an error comes from the data of one step of the transfer, so that the other steps can still be done. Any
// other error counts as a failure of the disk.
bool isDataError(const RunTimeError& error) {
  return error.is(ErrorNumber::InvalidCall) || error.is(ErrorNumber::Overflow) || error.is(ErrorNumber::OutOfRange) ||
         error.is(ErrorNumber::TypeMismatch) || error.is(ErrorNumber::PastEndOfFile);
}

}  // namespace

void Tally::add(ResultCode code) {
  ++(code == 0 ? acceptedCount_ : refusedCount_);
  if (code != 0)
    lastError_ = code;
}

Outcome Tally::outcome() const {
  using enum Outcome::Kind;
  const Outcome::Kind kind = refusedCount_ == 0 ? Done : acceptedCount_ == 0 ? Failed : Partial;
  return {kind, lastError_, refusedCount_, isIncomplete_};
}

Outcome attemptTransfer(Session& session, Progress& progress, const ErrorContext& routine, const char* abbreviation,
                        const std::function<Outcome()>& body, const QString& headline) {
  ErrorContext context = routine;
  context.box = ErrorContext::Box::None;
  try {
    return body();
  } catch (const NoAnswerError& error) {
    progress.addLine("    " + noAnswerText(session));
    report(session, context, error);
    return Outcome::aborted(devices::Answer::TimedOut);
  } catch (const RunTimeError& error) {
    const QString defaultHeadline = session.texts[words::errorOccurred] + '(' + abbreviation + ") : %1";
    QString lines = headline.isEmpty() ? defaultHeadline : headline;
    if (!lines.contains("%2"))  // a mover's headline may have its own place for the description
      lines += "\n    %2";
    for (const QString& line : lines.arg(QString::number(error.number()), error.description()).split(u'\n'))
      progress.addLine(line);
    report(session, context, error);
    return isDataError(error) ? Outcome::failed() : Outcome::aborted();
  }
}

}  // namespace configurator
