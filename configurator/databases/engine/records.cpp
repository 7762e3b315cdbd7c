#include "configurator/databases/engine/records.h"

#include "configurator/core/link.h"
#include "configurator/core/session.h"
#include "platform/ansi.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using common::Command;
using Operation = Database::Operation;
using Transport = Database::Transport;

// Commands have an empty field where others name the type.
Command recordCommand(const Database& database, Operation operation, Address address) {
  Command command = configurator::command(database, operation).add(0);
  if (database.mostTypes > 0)
    command.add(address.type);
  else
    command.add("");
  return command.add(address.number);
}

}  // namespace

Command command(const Database& database, Operation operation) {
  return Command(QString::number(database.operation(operation)));
}

RecordAnswer readRecord(Session& session, const Database& database, Address address) {
  Link& link = session.link();
  RecordAnswer record{};
  if (database.transport == Transport::DatabaseTransfer) {
    record.code = link.NDBControl1.Request(
        database.number,
        {.operation = database.operation(Operation::Read), .type = address.type, .record = address.number});
    if (record.code == 0)
      record.texts = link.NDBControl1.Record(database.number);
  } else {
    constexpr int firstText = 7;
    const devices::Answer answer =
        link.BoxC1.exchange(recordCommand(database, Operation::Read, address).add(1).add(""));
    record.code = answer.code();
    const int fields = record.code == 0 ? static_cast<int>(database.fields.size()) : 0;
    record.texts.reserve(fields);
    for (int text = 0; text < fields; ++text)
      record.texts += answer[firstText + text];
  }
  for (QString& text : record.texts)  // registers fill them up with blanks
    text = platform::trimBlanks(text);
  return record;
}

int writeRecord(Session& session, const Database& database, Address address, const QStringList& texts, Writer writer) {
  Link& link = session.link();
  if (database.transport == Transport::DatabaseTransfer)
    return link.NDBControl1.Request(database.number, {.operation = database.operation(Operation::Write),
                                                      .type = address.type,
                                                      .record = address.number,
                                                      .texts = texts,
                                                      .transfer = writer == Writer::Transfer ? 1 : 0});
  Command command = recordCommand(database, Operation::Write, address);
  for (const QString& text : texts)
    command.add(platform::trimBlanks(text));
  return link.BoxC1.exchange(command).code();
}

QString descriptionFor(const Session& session, const Database& database, Writer writer, const QString& text) {
  const char* const last = writer == Writer::Editor ? database.capitalsFromEditor : database.capitalsFromFile;
  if (last == nullptr || session.has(common::Touch))
    return text;
  // Releases are compared as texts.
  const QString& release = session.facts.ReleaseEcr;
  const QString& model = session.ModelloCorrente;
  const bool anyCase = ((model == u"VELMORA 180" || model == u"VELMORA 420") && release >= u"R1.5.0") ||
                       (model == u"VELMORA 150" && release > u"R2.1.0") ||
                       (model == u"QLP120FX" && release > QLatin1StringView(last));
  return anyCase ? text : platform::capitals(text);
}

platform::Record fileRecord(const Database& database, Place::File file, const QStringList& texts) {
  platform::Record record(database.recordLength, ' ');
  for (std::size_t index = 0; index < database.fields.size(); ++index)
    if (const Place& place = database.fields[index].place; place.file == file)
      record.setText(place.offset, place.width, texts.value(static_cast<qsizetype>(index)));
  return record;
}

}  // namespace configurator
