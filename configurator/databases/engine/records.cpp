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

bool usesDatabaseControl(const Database& database) {
  return database.protocol.transport == Protocol::Transport::DatabaseControl;
}

Command recordCommand(const Database& database, Operation operation, Address address) {
  Command command = configurator::makeCommand(database, operation).add(0);
  if (database.formatTable.hasTypes())
    command.add(address.type);
  else
    command.add("");
  return command.add(address.number);
}

template <typename TextOf>
RecordAnswer toRecordAnswer(ResultCode code, std::span<const Field> fields, const TextOf& textAt) {
  RecordAnswer answer{.code = code, .texts = {}};
  if (code != 0)
    return answer;
  answer.texts.reserve(std::ssize(fields));
  for (const Field& field : fields) {
    const QString& text = textAt(static_cast<int>(answer.texts.size()));
    const Coding& coding = field.content.coding;
    answer.texts += coding.keepsPadding || coding.decode != nullptr ? text : withoutFieldPadding(field, text);
  }
  return answer;
}

RecordAnswer readPart(Session& session, const Database& database, Address address, int part) {
  constexpr int firstTextField = 7;
  const devices::Answer answer = session.link().channel.exchange(
      recordCommand(database, Operation::Read, address).add(part).add(database.protocol.readSuffix));
  return toRecordAnswer(answer.code(), part == statePart ? database.stateFields : database.fields,
                        [&answer](int index) -> const QString& { return answer[firstTextField + index]; });
}

QStringList readStateFromPenDrive(const Session& session, const Database& database, int recordNumber) {
  const QStringList lines = platform::readLines(session.workFolder + '/' + database.exchangeFiles->stateFile);
  if (recordNumber > lines.size())
    throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
  QStringList state = lines[recordNumber - 1].split(u';').mid(database.exchangeFiles->firstStateField);
  state.resize(std::ssize(database.stateFields));
  return state;
}

}  // namespace

RecordAnswer readRecord(Session& session, const Database& database, Address address) {
  if (!usesDatabaseControl(database))
    return readPart(session, database, address, dataPart);
  devices::DatabaseControl& control = session.link().databases;
  const int code =
      control.request(database.protocol.databaseId(), {.operation = database.protocol.operation(Operation::Read),
                                                       .type = address.type,
                                                       .recordNumber = address.number});
  return toRecordAnswer(code, database.fields,
                        [&](int index) { return control.lastReadRecord(database.protocol.databaseId()).value(index); });
}

RecordAnswer readState(Session& session, const Database& database, Address address) {
  return readPart(session, database, address, statePart);
}

bool isBlankOrZero(QStringView text) {
  return std::ranges::none_of(text, [](QChar character) { return character.isLetterOrNumber() && character != u'0'; });
}

bool isBlankOrZero(const QStringList& texts) {
  return std::ranges::all_of(texts, [](const QString& text) { return isBlankOrZero(text); });
}

double amountIn(QString text) {
  return platform::leadingNumber(text.replace(u',', u'.'));
}

QStringList readStateFromFile(const Session& session, const Database& database, int recordNumber) {
  if (session.isOnPenDrive())
    return readStateFromPenDrive(session, database, recordNumber);
  const int length = database.fileLayout.recordLength;
  const platform::Record record = platform::RecordFile::load(database.dataFile.path(session))
                                      .at(database.recordOffset(recordNumber) + length, length);
  QStringList state;
  for (const Field& field : database.stateFields)
    state += storedText(field, record);
  return state;
}

ResultCode sendRecord(Session& session, const Database& database, Address address, const QStringList& texts,
                      RequestedBy requestedBy) {
  Link& link = session.link();
  if (usesDatabaseControl(database))
    return link.databases.request(database.protocol.databaseId(),
                                  {.operation = database.protocol.operation(Operation::Write),
                                   .type = address.type,
                                   .recordNumber = address.number,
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
      (field.sent == Sent::IfAvailable && !isAvailable) || lacksPrice(format, field))
    text.clear();
  if (text.isEmpty())
    return isAvailable && !emptyMeansUnchanged ? QStringLiteral(" ") : text;
  return toRegisterCase(session, field, RequestedBy::Transfer, text);
}

QString toRegisterCase(const Session& session, const Field& field, RequestedBy requestedBy, const QString& text) {
  const Capitals& capitals = field.content.capitals;
  const auto needsCapitals = requestedBy == RequestedBy::Editor ? capitals.fromEditor : capitals.fromFile;
  return needsCapitals != nullptr && needsCapitals(session) ? platform::toUpperAnsi(text) : text;
}

QString withoutFieldPadding(const Field& field, const QString& text) {
  if (field.content.isText || !text.startsWith(u' '))
    return withoutTrailingBlanks(text);
  const QString trimmed = platform::trimBlanks(text);
  const auto isNumeric = [](QChar character) {
    return (character >= u'0' && character <= u'9') || character == u',' || character == u'.' || character == u'-';
  };
  return std::ranges::all_of(trimmed, isNumeric) ? trimmed : withoutTrailingBlanks(text);
}

QString encodedText(const Field& field, const QString& text) {
  if (field.content.coding.encode != nullptr)
    return field.content.coding.encode(text);
  const int width = field.location.width;
  return text.size() > width && !QStringView(text).mid(width).trimmed().isEmpty() ? platform::trimBlanks(text) : text;
}

bool isTooLongForFile(const Field& field, const QString& text) {
  const int width = field.location.width;
  const QString number = platform::trimBlanks(text).replace(u'.', u',');
  if (number.size() <= width)
    return false;
  if (field.content.isText || isInvalidNumber(number))
    return true;
  const bool keepsDecimals = number.left(width - 1).contains(u',');
  return !keepsDecimals || number.mid(width).count(u'0') < number.size() - width;
}

bool isShortenedInFile(const Field& field, const QString& fileText, const QString& registerText) {
  return isTooLongForFile(field, registerText) &&
         withoutFieldPadding(field, encodedText(field, registerText).left(field.location.width)) == fileText;
}

platform::Record fileRecord(std::span<const Field> fields, int length, Location::File file, const QStringList& texts) {
  platform::Record record(length, ' ');
  for (qsizetype index = 0; index < texts.size(); ++index) {
    const Field& field = fields[static_cast<std::size_t>(index)];
    if (field.location.file == file)
      record.setText(field.location.offset, field.location.width, encodedText(field, texts[index]));
  }
  return record;
}

QString storedText(const Field& field, const platform::Record& record) {
  const auto decode = field.content.coding.decode;
  const Location& location = field.location;
  return decode == nullptr ? withoutFieldPadding(field, record.text(location.offset, location.width))
                           : decode(record.paddedText(location.offset, location.width));
}

}  // namespace configurator
