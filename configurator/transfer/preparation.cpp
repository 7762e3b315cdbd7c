#include "configurator/transfer/preparation.h"

#include <algorithm>

#include "common/fields.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "configurator/transfer/formats.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;
using platform::Record;
using platform::RecordFile;

constexpr qsizetype pluRecordLength = 210;

RecordFile openBarCodePlu(const Session& session) {
  return RecordFile::open(session.PercorsoConfigurazione + '/' + findDataFile(u"PEX")->fileName());
}

void addLines(const Session& session, TransferProgress& progress, std::initializer_list<Text> lines) {
  for (const Text line : lines)
    progress.line(session.texts[line]);
  progress.line(" ");
}

void reportMismatch(const Session& session, const Step& step, int result, TransferProgress& progress) {
  const TestiLingua& texts = session.texts;
  const QString database = "DB " + texts.trimmed(step.file().name);
  const QStringList lines =
      result == NotChecked ? QStringList{database + " :", texts[Text{587}]}
                           : QStringList{database + " (" + texts[Text{170}] + ')', texts[Text{639}], texts[Text{640}]};
  for (const QString& line : lines)
    progress.line("    " + line);
  progress.line(" ");
  progress.mark(step, Fate::Failed);
  platform::boxes::critical(lines.join(u'\n'));
}

enum class Room { Enough, Declined, NotChecked };

// Compares the register's room for bar-code PLUs with what they took where they come from.
Room roomForBarCodePlu(Session& session, TransferProgress& progress) {
  const Answer answer = session.link().transfer(Command("3102").add(7));
  if (answer.code() == Answer::TimedOut)
    return Room::NotChecked;
  constexpr int OccupazionePluBcr = 181;
  const double needed = openBarCodePlu(session).at(0, pluRecordLength).real(OccupazionePluBcr);
  if (!answer.done() || platform::strictNumber(answer[3]) >= needed)  // a register that does not tell takes what it can
    return Room::Enough;

  using namespace platform::boxes;
  const QString question = session.texts.lines({Text{821}, Text{822}, Text{823}});
  if (show(question, Icon::Critical, Buttons::YesNo) == Reply::Yes) {
    addLines(session, progress, {Text{821}, Text{822}, Text{825}, Text{826}, Text{827}, Text{828}, Text{829}});
    return Room::Enough;
  }
  addLines(session, progress, {Text{821}, Text{822}, Text{824}});
  return Room::Declined;
}

// The device control knows only the older databases.
bool hasClearCommand(const Step& step) {
  constexpr int lastOfControl = 37;
  return step.place.number > lastOfControl;
}

void clear(Session& session, const Step& step, TransferProgress& progress) {
  const bool byCommand = hasClearCommand(step);
  Link& link = session.link();
  char letter = 'a';
  for (const char* part = step.place.parts; *part != '\0'; ++part, ++letter) {
    const int number = *part - '0';
    const int code =
        byCommand ? link.transfer(Command(QString::number(100 * step.place.number + 21)).add(0).add(number)).code()
                  : link.NDBControl1.Clear(static_cast<devices::Database>(step.place.number), number);
    link.check(code);
    if (code == devices::Answer::TimedOut)  // the other parts would keep the user waiting for nothing
      throw platform::RunTimeError(platform::ErrorNumber::DeviceUnavailable);
    if (code != 0)
      progress.line(QStringLiteral("    Clean %1 (%2): %3").arg(step.abbreviation).arg(letter).arg(code));
  }
}

void addNumber(Command& command, int value, int highest = 32767) {
  if (value == 0 || value > highest)
    command.add("");
  else
    command.add(value);
}

Command formatPart(int part) {
  return Command("3104").add(0).add(part);
}

// The description and the numbers of the format, in the order in which the register wants them.
Command firstPart(const Record& header) {
  const auto format = [&header](int number) { return header.word(149 + 2 * number); };
  const auto further = [&header](int number) { return header.word(187 + 2 * number); };
  Command command = formatPart(1);
  command.add(platform::trimBlanks(header.text(101, 50)));
  command.add(format(1) == 0 ? 2 : format(1)).add(format(3)).add(format(2)).add(format(4));
  for (const int number : {7, 5, 6, 8, 9, 10, 11, 12})
    addNumber(command, format(number));
  addNumber(command, further(5), 12);
  for (const int number : {1, 2, 3, 4})
    addNumber(command, further(number), 2);
  return command;
}

Command totalsPart(int part, const Record& validity) {
  constexpr int numbers = 32;
  Command command = formatPart(part);
  for (int number = 0; number < numbers; ++number)
    addNumber(command, validity.word(2 * ((part - 2) * numbers + number)));
  return command;
}

void formatBarCodePlu(Session& session, TransferProgress& progress) {
  addLines(session, progress, {Text{818}});
  const RecordFile file = openBarCodePlu(session);
  const Record validity = file.record(2, pluRecordLength);
  Link& link = session.link();
  // Only the last answer tells what came of it all.
  for (const Command& command :
       {firstPart(file.record(1, pluRecordLength)), totalsPart(2, validity), totalsPart(3, validity)})
    link.transfer(command);
  if (const int code = link.transfer(formatPart(4)).code(); code != 0)
    platform::boxes::critical(session.texts[Text{819}] + '\n' + session.texts[Text{820}] + QString::number(code));
}

int checkDatabases(Session& session, const std::vector<const Step*>& steps, TransferProgress& progress) {
  for (const Step* step : steps) {
    if (step->mover.database == nullptr || step->place.mismatch == 0)
      continue;
    const Database& database = *step->mover.database;
    const int result = VERIFICACONGRUENZADATIFORMATDESCR(session, database, readHeader(session, database));
    if (result != 0) {
      reportMismatch(session, *step, result, progress);
      return step->place.mismatch;
    }
  }
  return 0;
}

int checkBarCodePlu(Session& session, std::vector<const Step*>& steps, TransferProgress& progress) {
  const auto step = std::ranges::find(steps, Group::BarCodePlu, &Step::group);
  if (step == steps.end())
    return 0;
  const Room room = roomForBarCodePlu(session, progress);
  if (room == Room::NotChecked) {
    reportMismatch(session, **step, NotChecked, progress);
    return NotChecked;
  }
  if (room == Room::Declined) {
    progress.mark(**step, Fate::PassedOver);
    steps.erase(step);
  }
  return 0;
}

}  // namespace

bool isCleared(const Session& session, const Step& step) {
  const bool takesCommands = session.has(common::CustomerDatabases) && !session.has(common::FormatQuery);
  return *step.place.parts != '\0' && (takesCommands || !hasClearCommand(step));
}

int VERIFICACONGRUENZADBFILE_ECR(Session& session, Clearing clearing, std::vector<const Step*>& steps,
                                 TransferProgress& progress) {
  return trapped(session, {.name = "VERIFICACONGRUENZADBFILE_ECR", .module = "Routine_G"}, NotChecked, [&] {
    const int result = clearing == Clearing::Formats ? 0 : checkDatabases(session, steps, progress);
    return result != 0 ? result : checkBarCodePlu(session, steps, progress);
  });
}

int AZZERACAMPISUECR(Session& session, Clearing clearing, const std::vector<const Step*>& steps,
                     TransferProgress& progress) {
  return trapped(session, {.name = "AZZERACAMPISUECR", .module = "Routine_G"}, NotChecked, [&] {
    if (clearing == Clearing::Formats) {
      if (const int result = PROCEDURAFORMAT_QZV(session, progress); result != 0) {
        addLines(session, progress, {Text{797}});
        return result;
      }
    } else {
      const auto clears = [&session](const Step* step) { return isCleared(session, *step); };
      if (std::ranges::any_of(steps, clears))
        addLines(session, progress, {Text{817}});
      for (const Step* step : steps)
        if (clears(step))
          clear(session, *step, progress);
    }
    if (std::ranges::find(steps, Group::BarCodePlu, &Step::group) != steps.end())
      formatBarCodePlu(session, progress);
    return 0;
  });
}

}  // namespace configurator
