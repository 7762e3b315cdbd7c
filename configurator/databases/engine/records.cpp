#include "configurator/databases/engine/records.h"

#include "configurator/core/link.h"
#include "configurator/core/rules.h"
#include "configurator/settings/parameter.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/numbers.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using common::Command;
using Operation = Protocol::Operation;

constexpr int dataPart = 1;
constexpr int statePart = 4;

bool usesDatabaseTransfer(const Database& database) {
  return database.protocol.transport == Protocol::Transport::DatabaseTransfer;
}

Command recordCommand(const Database& database, Operation operation, Address address) {
  Command command = configurator::command(database, operation).add(0);
  if (database.format.hasTypes())
    command.add(address.type);
  else
    command.add("");
  return command.add(address.number);
}

template <typename TextOf>
RecordAnswer toRecordAnswer(ResultCode code, std::span<const Field> fields, const TextOf& textOf) {
  RecordAnswer record{.code = code, .texts = {}};
  if (code != 0)
    return record;
  record.texts.reserve(std::ssize(fields));
  for (const Field& field : fields) {
    const QString& text = textOf(static_cast<int>(record.texts.size()));
    const Coding& coding = field.content.coding;
    record.texts += coding.keepsPadding || coding.loaded != nullptr ? text : withoutFieldPadding(field, text);
  }
  return record;
}

RecordAnswer readPart(Session& session, const Database& database, Address address, int part) {
  constexpr int firstText = 7;
  const devices::Answer answer = session.link().channel.exchange(
      recordCommand(database, Operation::Read, address).add(part).add(database.protocol.readEnd));
  return toRecordAnswer(answer.code(), part == statePart ? database.state : database.fields,
                        [&answer](int index) -> const QString& { return answer[firstText + index]; });
}

QStringList stateOnPenDrive(const Session& session, const Database& database, int recordNumber) {
  const QStringList lines = platform::readLines(session.workFolder + '/' + database.penDrive->stateFile);
  if (recordNumber > lines.size())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  QStringList state = lines[recordNumber - 1].split(u';').mid(database.penDrive->stateFrom);
  state.resize(std::ssize(database.state));
  return state;
}

// Returns the text as the file stores it. If its end would be cut off, the blanks around the text are dropped: with
// room for six characters, " Coffee" becomes "Coffee".
QString storedForm(const Field& field, const QString& text) {
  if (field.content.coding.stored != nullptr)
    return field.content.coding.stored(text);
  const int width = field.place.width;
  return text.size() > width && !QStringView(text).mid(width).trimmed().isEmpty() ? platform::trimBlanks(text) : text;
}

}  // namespace

RecordAnswer readRecord(Session& session, const Database& database, Address address) {
  if (!usesDatabaseTransfer(database))
    return readPart(session, database, address, dataPart);
  devices::DatabaseControl& control = session.link().databases;
  const int code = control.request(
      database.protocol.database(),
      {.operation = database.protocol.operation(Operation::Read), .type = address.type, .record = address.number});
  return toRecordAnswer(code, database.fields,
                        [&](int index) { return control.lastReadRecord(database.protocol.database()).value(index); });
}

RecordAnswer readValuesKeptByRegister(Session& session, const Database& database, Address address) {
  return readPart(session, database, address, statePart);
}

bool isBlankOrZero(const QStringList& texts) {
  return std::ranges::none_of(texts.join(QString()),
                              [](QChar character) { return character.isLetterOrNumber() && character != u'0'; });
}

double amountIn(QString text) {
  return platform::leadingNumber(text.replace(u',', u'.'));
}

QStringList readBalanceFromFile(const Session& session, const Database& database, int recordNumber) {
  if (session.onPenDrive())
    return stateOnPenDrive(session, database, recordNumber);
  const int length = database.file.recordLength;
  const platform::Record record = platform::RecordFile::load(database.names.file.path(session))
                                      .at(database.recordOffset(recordNumber) + length, length);
  QStringList state;
  for (const Field& field : database.state)
    state += storedText(field, record);
  return state;
}

ResultCode sendRecord(Session& session, const Database& database, Address address, const QStringList& texts,
                      RequestedBy requestedBy) {
  Link& link = session.link();
  if (usesDatabaseTransfer(database))
    return link.databases.request(database.protocol.database(),
                                  {.operation = database.protocol.operation(Operation::Write),
                                   .type = address.type,
                                   .record = address.number,
                                   .texts = texts,
                                   .transfer = requestedBy == RequestedBy::Transfer ? 1 : 0});
  Command command = recordCommand(database, Operation::Write, address);
  for (const QString& text : texts)
    command.add(text);
  return link.channel.exchange(command).code();
}

QString textToSend(const Session& session, const Format& format, const Field& field, QString text,
                   bool emptyMeansUnchanged) {
  const bool isAvailable = hasField(format, field);
  if ((field.sent == Sent::UnlessZero && platform::leadingNumber(text) == 0) ||
      (field.sent == Sent::IfAvailable && !isAvailable) || lacksFurtherPrice(format, field))
    text.clear();
  if (text.isEmpty())
    return isAvailable && !emptyMeansUnchanged ? QStringLiteral(" ") : text;
  return inRegisterCase(session, field, RequestedBy::Transfer, text);
}

QString inRegisterCase(const Session& session, const Field& field, RequestedBy requestedBy, const QString& text) {
  const Capitals& capitals = field.content.capitals;
  const auto wanted = requestedBy == RequestedBy::Editor ? capitals.fromEditor : capitals.fromFile;
  return wanted != nullptr && wanted(session) ? platform::capitals(text) : text;
}

QString withoutFieldPadding(const Field& field, const QString& text) {
  if (field.content.isText)
    return withoutTrailingBlanks(text);
  const QString trimmed = platform::trimBlanks(text);
  const auto isOfNumber = [](QChar each) {
    return (each >= u'0' && each <= u'9') || each == u',' || each == u'.' || each == u'-';
  };
  return std::ranges::all_of(trimmed, isOfNumber) ? trimmed : withoutTrailingBlanks(text);
}

bool isTruncatedByFile(const Field& field, const QString& text) {
  const int width = field.place.width;
  const QString number = platform::trimBlanks(text).replace(u'.', u',');
  if (number.size() <= width)
    return false;
  if (field.content.isText || isNeitherEmptyNorNumber(number))
    return true;
  const bool keepsDecimals = number.left(width - 1).contains(u',');
  return !keepsDecimals || number.mid(width).count(u'0') < number.size() - width;
}

bool isShortenedInFile(const Field& field, const QString& inFile, const QString& onRegister) {
  return isTruncatedByFile(field, onRegister) &&
         withoutFieldPadding(field, storedForm(field, onRegister).left(field.place.width)) == inFile;
}

platform::Record fileRecord(std::span<const Field> fields, int length, Place::File file, const QStringList& texts) {
  platform::Record record(length, ' ');
  for (qsizetype index = 0; index < texts.size(); ++index) {
    const Field& field = fields[static_cast<std::size_t>(index)];
    if (field.place.file == file)
      record.setText(field.place.offset, field.place.width, storedForm(field, texts[index]));
  }
  return record;
}

QString storedText(const Field& field, const platform::Record& record) {
  const auto loaded = field.content.coding.loaded;
  // Saves time: most fields are blank, and this test is quicker than the conversion below.
  if (loaded == nullptr && record.isBlank(field.place.offset, field.place.width))
    return {};
  const QString text = record.paddedText(field.place.offset, field.place.width);
  return loaded == nullptr ? withoutFieldPadding(field, text) : loaded(text);
}

}  // namespace configurator
