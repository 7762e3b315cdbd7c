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
  ++(code == 0 ? taken_ : refused_);
  if (code != 0)
    code_ = code;
}

Outcome Tally::outcome() const {
  using enum Outcome::Kind;
  const Outcome::Kind kind = refused_ == 0 ? Done : taken_ == 0 ? Failed : Refused;
  return {kind, code_, refused_, hasLeftOut_};
}

Outcome runStepBody(Session& session, Progress& progress, const ErrorContext& routine, const char* abbreviation,
                    const std::function<Outcome()>& body, const QString& headline) {
  ErrorContext context = routine;
  context.box = ErrorContext::Box::None;
  try {
    return body();
  } catch (const Silence& silence) {
    progress.line("    " + silenceText(session));
    report(session, context, silence);
    return Outcome::brokenOff(devices::Answer::TimedOut);
  } catch (const RunTimeError& error) {
    const QString usual = session.texts[words::errorOccurred] + '(' + abbreviation + ") : %1";
    QString lines = headline.isEmpty() ? usual : headline;
    if (!lines.contains("%2"))  // a mover's headline may have its own place for the description
      lines += "\n    %2";
    for (const QString& line : lines.arg(QString::number(error.number()), error.description()).split(u'\n'))
      progress.line(line);
    report(session, context, error);
    return isDataError(error) ? Outcome::failed() : Outcome::brokenOff();
  }
}

}  // namespace configurator
