#include "configurator/transfer/formats.h"

#include <QDate>

#include "common/fields.h"
#include "configurator/configurations/datafiles.h"
#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/limits.h"
#include "configurator/core/link.h"
#include "configurator/core/report.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using devices::Answer;
using platform::Record;
using platform::RecordFile;
using platform::RunTimeError;

constexpr int items = 20;
constexpr int numbers = 24;      // of an item
constexpr int sentNumbers = 22;  // the last two are only told
constexpr qsizetype recordLength = 300;

constexpr QStringView absent = u"----";  // in place of a number that the register does not have

const DataFile& dataFile() {
  return *findDataFile(u"QZV");
}

QString pathOf(const Session& session) {
  return session.PercorsoConfigurazione + '/' + dataFile().fileName();
}

// The four texts of a number: identifier, value, lowest and highest value.
struct Place {
  int offset;
  int width;
};
constexpr Place places[] = {{0, 2}, {2, 4}, {6, 2}, {8, 4}};
enum { Id, Valore, Minimo };

QString textOf(const Record& item, int number, int which) {
  return item.text(2 + 12 * number + places[which].offset, places[which].width);
}

Record headerRecord(const Session& session) {
  Record header(recordLength);
  const QString today = QDate::currentDate().toString("ddMMyy");
  header.setText(0, 20, session.facts.ModelloCollegato);
  header.setText(20, 20, session.facts.IdentificativoEcr);
  header.setText(40, 6, today);
  header.setText(46, 6, today);
  header.setText(52, 2, u"01");
  header.setReal(54, now());
  header.setText(250, 50, u"");
  return header;
}

Record itemRecord(const Answer& answer) {
  Record item(recordLength, ' ');
  item.setText(0, 2, answer.done() ? u"11" : u"01");
  for (int number = 0; number < numbers; ++number) {
    for (int which = 0; which < int(std::size(places)); ++which) {
      const QString text = answer.done() ? answer[5 + 4 * number + which] : QString();
      item.setText(2 + 12 * number + places[which].offset, places[which].width, text.isEmpty() ? absent : text);
    }
  }
  item.setText(290, 10, u"--------");
  return item;
}

// A register answers with another code for an item that it does not have.
bool isRefusal(int code) {
  return code == 2 || code == 5 || code == Answer::TimedOut;
}

// The command that sends the numbers of an item; empty when it has none.
QByteArray valuesCommand(int item, const Record& record) {
  Command command("1092");
  command.add(0).add(2).add(item);
  const qsizetype begun = command.bytes().size();
  for (int number = 0; record.text(0, 1) != u"0" && number < sentNumbers; ++number)
    if (textOf(record, number, Id) != u"--" && textOf(record, number, Valore) != absent)
      command.add(platform::trimBlanks(textOf(record, number, Id)))
          .add(platform::trimBlanks(textOf(record, number, Valore)));
  return command.bytes().size() == begun ? QByteArray() : command.add("99").add(0).bytes();
}

bool sendValues(Session& session, TransferProgress& progress) {
  progress.line(" ");
  progress.line(session.texts[Text{542}]);
  const RecordFile file = RecordFile::open(pathOf(session));
  for (int item = 1; item <= items; ++item) {
    const QByteArray command = valuesCommand(item, file.record(item + 1, recordLength));
    if (command.isEmpty())
      continue;
    progress.sendsFormat(command);
    if (const int code = session.link().transfer(command).code(); code != 0) {
      progress.line(session.texts[Text{798}] + " (" + QString::number(item) + " : " + QString::number(code) + ')');
      return false;
    }
  }
  progress.line("    " + session.texts[Text{544}] + '.');
  return true;
}

void explainRefusal(const TestiLingua& texts, TransferProgress& progress) {
  for (const Text reason : {Text{548}, Text{549}, Text{550}, Text{551}, Text{552}, Text{553}})
    progress.line(texts[reason]);
}

int formatDatabases(Session& session, TransferProgress& progress) {
  const TestiLingua& texts = session.texts;
  const auto order = [&session](int step) { return session.link().transfer(Command("1092").add(0).add(step)).code(); };
  progress.line(texts[Text{545}]);
  const int code = order(3);
  if (code == 0) {
    progress.line("    OK.");
    return code;
  }
  progress.line(texts[Text{546}] + QString::number(code));
  progress.line(texts[Text{547}]);
  constexpr int wrongState = 5;
  if (code == wrongState) {
    explainRefusal(texts, progress);
    return -code;
  }
  progress.line(texts[Text{554}]);
  progress.line(texts[Text{555}]);
  if (order(4) == 0)
    progress.line("    " + texts[Text{544}] + '.');
  return code;
}

}  // namespace

int RICHIESTAINFOFORMAT_QZV(Session& session, TransferProgress& progress) {
  const Trap trap{.name = "RICHIESTAINFOFORMAT_QZV", .module = "R_QZVformat", .box = Trap::Box::None};
  try {
    RecordFile file = RecordFile::create(pathOf(session));
    file.setRecord(1, headerRecord(session));
    for (int item = 1; item <= items; ++item) {
      const Answer answer = askFormat(session, item);
      session.link().check(answer.code());
      if (isRefusal(answer.code())) {
        progress.line("    " + session.texts.trimmed(Text{529}) + ' ' + QString::number(answer.code()) + " (" +
                      QString::number(item) + ')');
        return 2;
      }
      file.setRecord(item + 1, itemRecord(answer));
    }
    const qsizetype stampPlace = dataFile().stampPlace(session);
    seal(file, stampPlace);
    file.save();
    writeValidity(session.PercorsoConfigurazione, dataFile().validityRecord, DataOraFile(file, stampPlace));
    return 0;
  } catch (const RunTimeError& error) {
    report(session, trap, error);
    progress.line(session.texts[Text{543}] + "(QZV) : " + QString::number(error.number()));
    progress.line("    " + error.description());
    return -1;
  }
}

int PROCEDURAFORMAT_QZV(Session& session, TransferProgress& progress) {
  if (!platform::fileExists(pathOf(session))) {
    progress.line(session.texts[Text{796}] + session.texts.trimmed(dataFile().name).toUpper());
    return -1;
  }
  return trapped(session, {.name = "PROCEDURAFORMAT_QZV", .module = "R_QZVformat"}, -2,
                 [&] { return sendValues(session, progress) ? formatDatabases(session, progress) : 2; });
}

void EstraiLimitiDescrittori(Session& session) {
  const Trap trap{.name = "EstraiLimitiDescrittori", .module = "Routine_G", .box = Trap::Box::None, .where = " in "};
  const RecordFile file =
      trapped(session, trap, RecordFile(), [&session] { return RecordFile::openOrEmpty(pathOf(session)); });
  const auto lowest = [&file](int formatItem, int number) -> std::optional<QString> {
    const QString text = textOf(file.record(formatItem + 1, recordLength), number, Minimo);
    return file.size() == 0 || text == u"--" ? std::nullopt : std::optional(text);
  };
  setDescriptionLimits(session, trap.name, lowest);
}

}  // namespace configurator
