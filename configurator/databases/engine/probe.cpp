#include "configurator/databases/engine/probe.h"

#include "configurator/core/asking.h"
#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/report.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using devices::Answer;

// The information command reports the format of a database, that is, its sizes and fields, in several parts. These are
// the numbers of the parts.
constexpr int namePart = 1;
constexpr int numbersPart = 2;
constexpr int firstTotalsPart = 3;
constexpr int minCountsPart = 5;
constexpr int firstValueField = 3;   // the field of an answer at which the values begin
constexpr int firstNumberField = 4;  // the same for the answer about numbersPart

// Asks the register for the sizes and fields of a database, one question after the other. The inquiry ends if the
// register is silent or refuses an essential question.
class Prober {
 public:
  Prober(Session& session, const Database& database)
      : link_(session.link()), database_(database), format_(emptyFormat(database)) {}

  Probe run(RequestedBy requestedBy, bool needsDescriptionLength) {
    const Protocol& protocol = database_.protocol;
    const bool sendsProbe = protocol.hasProbe && (requestedBy == RequestedBy::Transfer || !protocol.informationLayout);
    if (const int code = sendsProbe ? ask(makeCommand(database_, Protocol::Operation::Probe)).code() : 0; code != 0)
      return failedProbe(code, true);
    if (const int code = protocol.informationLayout ? readInformationRecord() : queryNameAndNumbers(requestedBy);
        code != 0)
      return failedProbe(code, !sendsProbe);
    if (needsDescriptionLength && descriptionLength(database_, format_) == 0)
      return {ProbeStatus::NotFormatted};
    if (const int code =
            protocol.informationLayout ? queryMissingInformation(requestedBy) : queryCountsAndTotals(requestedBy);
        code != 0)
      return failedProbe(code, false);
    return {ProbeStatus::Present, withValidCounts(database_, format_), 0, toleratedRefusal_};
  }

 private:
  // Returns the result of an inquiry that failed. A register that lacks the database refuses the first step of the
  // inquiry. A later refusal has other reasons.
  static Probe failedProbe(ResultCode code, bool isFirstStep) {
    if (isFirstStep && answerKind(code) == AnswerKind::Refused)
      return {ProbeStatus::Absent, {}, code == Answer::NoSuchThing ? 0 : code};
    return {ProbeStatus::Unreadable, {}, code};
  }

  ResultCode tolerateRefusal(ResultCode code) {
    if (answerKind(code) != AnswerKind::Refused)
      return code;
    toleratedRefusal_ = code;
    return 0;
  }

  static void readNumbers(const Answer& answer, std::span<int> numbers) {
    int fieldIndex = firstValueField;
    for (int& number : numbers)
      number = answer.isSuccess() ? answer.fields.integer(fieldIndex++) : 0;
  }

  Answer ask(const common::Command& command) { return link_.channel.exchange(command); }

  Answer queryFormatPart(int part) { return ask(makeCommand(database_, Protocol::Operation::Information).add(part)); }

  ResultCode queryFormatNumbersAfter(int lastKnownPosition) {
    const Answer answer = queryFormatPart(numbersPart);
    for (std::size_t index = 0; answer.isSuccess() && index < format_.formatNumbers.size(); ++index)
      if (const int position = database_.formatTable.numbers[index].position; position > lastKnownPosition)
        format_.formatNumbers[index] =
            platform::roundToInt16(answer.fields.leadingNumber(firstNumberField + position - 1));
    return answer.code();
  }

  ResultCode readInformationRecord() {
    constexpr int firstWord = 2;
    devices::DatabaseInfo info;
    const int code = link_.databases.readInfo(database_.protocol.databaseId(), info);
    const Protocol::InformationLayout& layout = *database_.protocol.informationLayout;
    for (std::size_t index = 0; index < format_.formatNumbers.size(); ++index)
      if (const int position = database_.formatTable.numbers[index].position; position <= layout.formatNumberCount)
        format_.formatNumbers[index] = info.word(static_cast<std::size_t>(firstWord + position - 1));
    auto wordIndex = static_cast<std::size_t>(layout.totalsOffset);
    for (std::vector<int>* numbers : {&format_.lengthsOfTotals, &format_.counts})
      for (int& value : *numbers)
        value = info.word(wordIndex++);
    return code;
  }

  // readInformationRecord() reads most of the format. This function asks the register for the rest: the format's name
  // and, for some databases, further sizes.
  ResultCode queryMissingInformation(RequestedBy requestedBy) {
    const auto [knownCount, totalsOffset, needsAllNumbers] = *database_.protocol.informationLayout;
    int code = knownCount < std::ssize(format_.formatNumbers) ? queryFormatNumbersAfter(knownCount) : 0;
    if (!needsAllNumbers || (requestedBy == RequestedBy::Editor && database_.editor.probeOptions.toleratesRefusal))
      code = tolerateRefusal(code);
    if (code != 0)
      return code;
    return link_.databases.readFormatName(database_.protocol.databaseId(), format_.name);
  }

  // Asks for the format's name and its numbers. The register may refuse to report the name, unless the description of
  // the database says that it is needed.
  ResultCode queryNameAndNumbers(RequestedBy requestedBy) {
    const Answer nameAnswer = queryFormatPart(namePart);
    format_.name = nameAnswer.isSuccess() ? nameAnswer[firstValueField] : QString();
    const bool needsName =
        database_.protocol.needsName || (requestedBy == RequestedBy::Editor && database_.editor.probeOptions.needsName);
    const int code = needsName ? nameAnswer.code() : tolerateRefusal(nameAnswer.code());
    return code != 0 ? code : queryFormatNumbersAfter(0);
  }

  // Asks for the counts of records and the lengths of the totals. If the register refuses to report these lengths, the
  // inquiry goes on, because records can be transferred without them.
  ResultCode queryCountsAndTotals(RequestedBy requestedBy) {
    const std::span<const TotalSet> sets = database_.formatTable.totals;
    const Answer countsAnswer =
        queryFormatPart(std::max(minCountsPart, firstTotalsPart + static_cast<int>(sets.size())));
    readNumbers(countsAnswer, format_.counts);
    int code = countsAnswer.code();
    std::span<int> remainingLengths(format_.lengthsOfTotals);
    const std::size_t setCount =
        requestedBy == RequestedBy::Transfer ? sets.size() : database_.editor.probeOptions.totalSetCount;
    for (std::size_t setIndex = 0; setIndex < setCount && code == 0; ++setIndex) {
      const auto lengthCount = static_cast<std::size_t>(sets[setIndex].lengthCount());
      const Answer totalsAnswer = queryFormatPart(firstTotalsPart + static_cast<int>(setIndex));
      readNumbers(totalsAnswer, remainingLengths.first(lengthCount));
      remainingLengths = remainingLengths.subspan(lengthCount);
      code = tolerateRefusal(totalsAnswer.code());
    }
    return code;
  }

  Link& link_;
  const devices::Channel::RefusalRetry refusalRetry_{link_.channel};
  const Database& database_;
  Format format_;
  int toleratedRefusal_ = 0;
};

// A register that lacks a database may refuse the question for it with any code, like a register at which somebody is
// selling. So such a refusal counts only if the register answers another question, and then refuses this one again.
Probe runProbe(Session& session, const Database& database, RequestedBy requestedBy, bool needsDescriptionLength) {
  const auto run = [&] { return Prober(session, database).run(requestedBy, needsDescriptionLength); };
  const Probe probe = run();
  if (probe.status != ProbeStatus::Absent || probe.code == 0)
    return probe;
  return answersAboutDatabases(session) ? run() : Probe{ProbeStatus::Unreadable, {}, probe.code};
}

const ReportTexts::AbsenceTexts& absenceTexts(const Database& database, const Probe& probe) {
  return probe.status == ProbeStatus::NotFormatted ? database.reportTexts.unformatted
                                                   : database.reportTexts.unavailable;
}

// Returns the line for the main window's list that says why the database cannot be used. Empty: the list gets no line.
QString failureLine(const Session& session, const Database& database, RequestedBy requestedBy, const Probe& probe) {
  const char* const editorSuffix =
      requestedBy == RequestedBy::Editor ? database.editor.messages.failureSuffix : nullptr;
  const QString suffix = editorSuffix != nullptr ? editorSuffix : database.reportTexts.failureSuffix;
  if (answerKind(probe.code) == AnswerKind::Silent)
    return ' ' + noAnswerText(session) + ' ' + database.reportTexts.failureSuffix;
  const ReportTexts::AbsenceTexts& texts = absenceTexts(database, probe);
  if (!texts.isListed || suffix.isEmpty() ||
      (requestedBy == RequestedBy::Editor && probe.status == ProbeStatus::Absent))
    return {};
  if (!texts.line.isEmpty())
    return texts.line.translated(session.texts);
  return session.texts[probe.status == ProbeStatus::NotFormatted ? words::notFormatted : words::databaseNotOnRegister] +
         ' ' + suffix;
}

}  // namespace

Probe probeRegister(Session& session, const Database& database, RequestedBy requestedBy) {
  const bool ignoresLength =
      requestedBy == RequestedBy::Editor && database.editor.probeOptions.ignoresDescriptionLength;
  const bool needsDescriptionLength =
      (database.formatTable.needsDescriptionLength && !ignoresLength) || !session.has(common::FormatQuery);
  const Probe probe = runProbe(session, database, requestedBy, needsDescriptionLength);
  if (probe.status == ProbeStatus::Present)
    return probe;
  if (const QString line = failureLine(session, database, requestedBy, probe); !line.isEmpty())
    session.log.addToMessageList(" *INF :" + line);
  return probe;
}

void warnIfAbsent(const Session& session, const Database& database, const Probe& probe) {
  const Caption& boxText = absenceTexts(database, probe).boxText;
  if ((probe.status == ProbeStatus::Absent || probe.status == ProbeStatus::NotFormatted) && !boxText.isEmpty())
    platform::boxes::information(boxText.translated(session.texts));
}

Probe probeRegisterWithoutLog(Session& session, const Database& database) {
  return runProbe(session, database, RequestedBy::Transfer, false);
}

std::optional<Format> formatOrWarn(Session& session, const Database& database) {
  try {
    const Probe probe = probeRegister(session, database);
    session.link().endProgramIfLost(probe.code);
    warnIfAbsent(session, database, probe);
    return probe.status == ProbeStatus::Present ? std::optional(probe.format) : std::nullopt;
  } catch (const platform::RunTimeError& error) {
    reportFailure(session, database, database.reportTexts.routines.probe, error);
    return {};
  }
}

std::optional<Format> formatFromRegister(Session& session, const Database& database) {
  const Probe probe = probeRegisterWithoutLog(session, database);
  requireAnswer(session, probe.code);
  return probe.status == ProbeStatus::Present ? std::optional(probe.format) : std::nullopt;
}

void reportFailure(Session& session, const Database& database, const char* routine,
                   const platform::RunTimeError& error) {
  const ReportTexts::Routines& routines = database.reportTexts.routines;
  report(session, {.routine = routine, .module = routines.module, .box = ErrorContext::Box::None}, error);
  platform::boxes::critical(routines.errorPrefix.translated(session.texts, routine) +
                            platform::withLeadingBlank(error.number()) + " -- " + error.description());
}

common::Command makeCommand(const Database& database, Protocol::Operation operation) {
  return common::Command(QString::number(database.protocol.operation(operation)));
}

}  // namespace configurator
