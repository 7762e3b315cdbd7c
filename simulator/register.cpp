#include "simulator/register.h"

#include <QTimer>
#include <algorithm>

#include "devices/calls.h"
#include "simulator/memory.h"
#include "simulator/pendrive.h"

namespace simulator {
namespace {

using common::Trait;

struct Outcome {
  int code = Done;
  QStringList data = {};
  bool echo = true;  // the command's own fields come before the data
};

QStringList texts(const std::vector<int>& numbers) {
  QStringList texts;
  for (const int number : numbers)
    texts += QString::number(number);
  return texts;
}

// Operations that every database knows by the same number.
enum Operation {
  Probe = 0,
  Information = 2,
  FormatPart = 4,
  Insert = 12,
  Read = 13,
  Delete = 16,
  Store = 19,
  Write = 20,
  Clear = 21
};

Outcome inform(const Database& database, int part) {
  const int sets = static_cast<int>(database.layout().totalSets.size());
  constexpr int firstSet = 3;
  if (part == 1)
    return {Done, {database.description()}};
  if (part == 2) {
    std::vector<int> numbers{0};
    for (const FormatNumber& number : database.layout().format)
      numbers.push_back(number.value);
    return {Done, texts(numbers)};
  }
  if (part >= firstSet && part < firstSet + sets)
    return {Done, texts(database.totals(static_cast<std::size_t>(part - firstSet)))};
  if (part == firstSet + sets)
    return {Done, texts(database.counts())};
  if (part == 7 && database.layout().byCode)
    return {Done, texts({database.capacity(), database.capacity() - database.occupied()})};
  return {Missing};
}

// Programs clear a database part by part; it is empty after any of them.
Outcome clear(Database& database, int part) {
  if (part < 1 || part > 5)
    return {Refused};
  database.clear();
  return {};
}

// The part that a configuration holds, or what the register keeps with the record.
Outcome read(Database& database, int type, const QString& key, int part) {
  const QStringList* const record = database.find(type, key);
  if (record == nullptr)
    return {database.layout().byCode ? CodeMissing : Refused};
  const auto fields = static_cast<qsizetype>(database.layout().fields.size());
  constexpr int account = 4;
  return {Done, part == account ? record->mid(fields) : record->first(fields)};
}

Outcome readNext(Database& database) {
  int type = 0;
  QString code;
  if (!database.next(type, code))
    return {CodeMissing};
  Outcome outcome = read(database, type, code, 1);
  outcome.data = QStringList{"0", QString::number(type), code, "1", "1"} + outcome.data;
  return outcome;
}

Outcome operate(Database& database, int operation, const QStringList& fields) {
  const int type = fields.value(1).toInt();
  const QString key = fields.value(2);
  switch (operation) {
    case Probe:
      return {};
    case Information:
      return inform(database, fields.value(0).toInt());
    case FormatPart:
      return {database.formatPart(type, fields.mid(2))};
    case Clear:
      return clear(database, type);
    case Read:
      return fields.isEmpty() ? readNext(database) : read(database, type, key, fields.value(3).toInt());
    case Write:
      return {database.write(type, key, fields.mid(3))};
    case Delete:
      return {database.remove(type, key)};
    case Store:
      if (database.find(type, key) != nullptr)
        return {database.write(type, key, fields.mid(3))};
      [[fallthrough]];
    case Insert:
      return {database.insert(type, key, fields.mid(3))};
    default:
      return {Missing};
  }
}

Outcome tellDimensions(const Database& database) {
  Outcome outcome;
  int identifier = 0;
  for (const FormatNumber& number : database.dimensions())
    outcome.data += texts({++identifier, number.value, number.minimum, number.maximum});
  return outcome;
}

// Identifiers and values in turn, up to identifier 99.
Outcome chooseDimensions(Database& database, const QStringList& pairs) {
  for (qsizetype index = 0; index + 1 < pairs.size() && pairs[index] != QLatin1StringView("99"); index += 2) {
    const int result = database.choose(pairs[index].toInt(), pairs[index + 1].toInt());
    if (result != Done)
      return {result};
  }
  return {};
}

Outcome formatDatabases(Memory& memory, const QStringList& fields) {
  if (!memory.model.has(Trait::FormatQuery))
    return {Missing};
  Database* const database = memory.databaseOfItem(fields.value(2).toInt());
  switch (fields.value(1).toInt()) {
    case 1:
      return database == nullptr ? Outcome{Missing} : tellDimensions(*database);
    case 2:
      return database == nullptr ? Outcome{Missing} : chooseDimensions(*database, fields.mid(3));
    case 3:
      memory.reformat();
      return {};
    case 4:
      memory.restoreFormat();
      return {};
    default:
      return {Missing};
  }
}

Outcome keyLevels(Memory& memory, const QStringList& fields) {
  const int layer = fields.value(1).toInt();
  const int first = fields.value(2).toInt();
  const int count = fields.value(3).toInt();
  if (fields.value(0) == QLatin1StringView("5"))
    return {memory.keys.write(Keys::Level, layer, first, count, fields.value(4))};
  QString levels;
  const int result = memory.keys.read(Keys::Level, layer, first, count, levels);
  return {result, {levels}};
}

// Its answer tells whether the link was on already, so that only who switched it on switches it off.
Outcome switchExternalLink(Memory& memory, const QStringList& fields) {
  if (!memory.model.has(Trait::ExternalLink))
    return {Missing};
  const bool before = std::exchange(memory.externalLink, fields.value(0) == QLatin1StringView("1"));
  return {Done, {before ? "1" : "0"}, false};
}

Outcome machineValue(Memory& memory, const QStringList& fields) {
  const Parameters::Parameter* const value = memory.parameters.find("machine", fields.value(0).toInt());
  return value == nullptr ? Outcome{Missing} : Outcome{Done, {value->value}};
}

// The count is not echoed: the data are the answer's fourth field.
Outcome readMemory(const Memory& memory, const QStringList& fields) {
  QString data;
  const int result = memory.addresses.read(fields.value(0), fields.value(1).toInt(), data);
  return result == Done ? Outcome{Done, {fields.value(0), data}, false} : Outcome{result};
}

Outcome command(Memory& memory, const QString& name, const QStringList& fields) {
  const int number = name.toInt();
  constexpr int operations = 100;
  if (Database* const database = memory.database(number / operations))
    return operate(*database, number % operations, fields);
  switch (number) {
    case 2:
      return {Done, {memory.identity}};
    case 12:
      return {memory.addresses.write(fields.value(0), fields.value(1)), {}, false};
    case 13:
      return readMemory(memory, fields);
    case 102:
      return {Done, {QString::fromLatin1(memory.profile.lineWidths)}};
    case 550:
      return switchExternalLink(memory, fields);
    case 1002:
      return memory.release.isEmpty() ? Outcome{Missing} : Outcome{Done, {memory.release}};
    case 1091:
      return keyLevels(memory, fields);
    case 1092:
      return formatDatabases(memory, fields);
    case 1095:
      return {memory.pictures.storeText(fields.value(1)), {}, false};
    case 1202:
      return {Done, {memory.model.has(Trait::Touch) ? "EAN,C39,DATA-MATRIX" : "EAN,C39"}, false};
    case 1302:
      return machineValue(memory, fields);
    case 1090:  // what was sent takes effect
    case 1093:
    case 1356:
    case 1387:
      return {};
    default:
      return {name.startsWith(QLatin1StringView("TRACE_")) ? Done : Missing};
  }
}

Outcome identification(const Memory& memory, const QString& member) {
  if (member == QLatin1StringView("ModelName"))
    return {Done, {memory.reportedName}};
  if (member == QLatin1StringView("Identity"))
    return {Done, {memory.identity}};
  if (member == QLatin1StringView("ManagementRelease"))
    return {Done, {memory.managementRelease}};
  if (member == QLatin1StringView("ElaRelease"))
    return {Done, {"2.05"}};
  return {Done, {"1.00"}};  // the fiscal release
}

Outcome parameter(Memory& memory, const QStringList& call) {
  static const QStringList kinds{"Flag", "Text", "Number", "Register", "Date"};
  const QString& member = call.first();
  const auto kind =
      std::find_if(kinds.begin(), kinds.end(), [&](const QString& name) { return member.endsWith(name); });
  if (kind == kinds.end())
    return {Missing};
  const int identifier = call.value(1).toInt();
  const QString name = kind->toLower();
  if (member.startsWith(u'W'))
    return {memory.parameters.write(name, identifier, call.value(2))};
  const Parameters::Parameter* const found = memory.parameters.find(name, identifier);
  if (found == nullptr)
    return {Missing};
  if (member.startsWith(u'R'))
    return {Done, {found->value}};
  return {found->locked ? Refused : Done,
          name == QLatin1StringView("text") ? texts({found->maximum}) : texts({found->minimum, found->maximum})};
}

Outcome keyBlock(Memory& memory, const QStringList& call) {
  const QString& member = call.first();
  const int layer = call.value(1).toInt();
  const int first = call.value(2).toInt();
  const int count = call.value(3).toInt();
  if (member == QLatin1StringView("QueryKeys"))
    return {memory.keys.hasGroup(layer) ? Done : Missing};
  if (member == QLatin1StringView("WriteKeys"))
    return {memory.keys.write(Keys::Function, layer, first, count, call.value(4))};
  const bool states = member == QLatin1StringView("ReadKeys");
  QString data;
  const int result = memory.keys.read(states ? Keys::State : Keys::Function, layer, first, count, data);
  return {result, {data}};
}

Outcome application(Memory& memory, const QStringList& call) {
  if (call.first() == QLatin1StringView("GetStatus"))
    return {Done, {QString(), QString(), memory.state}};
  if (call.first() == QLatin1StringView("ModelName"))
    return identification(memory, call.first());
  return call.first().contains(QLatin1StringView("Keys")) ? keyBlock(memory, call) : parameter(memory, call);
}

// Database, operation, type, record, two flags, texts; a code takes the place of the record's number.
Outcome transferRecord(Database& database, const QStringList& call) {
  const int operation = call.value(2).toInt() % 100;
  const int type = call.value(3).toInt();
  const bool byCode = database.layout().byCode;
  const QStringList texts = call.mid(byCode ? 8 : 7);
  const QString key = byCode ? call.value(7) : call.value(4);
  if (operation == Read) {
    Outcome outcome = read(database, type, key, 1);
    outcome.data = outcome.data.mid(0, database.layout().transferred);
    return outcome;
  }
  return operation == Write    ? Outcome{database.write(type, key, texts)}
         : operation == Delete ? Outcome{database.remove(type, key)}
                               : Outcome{Missing};
}

Outcome transfer(Memory& memory, const QStringList& call) {
  Database* const database = memory.database(call.value(1).toInt());
  if (database == nullptr || database->layout().transferred == 0)
    return {Missing};
  const QString& member = call.first();
  if (member == QLatin1StringView("Request"))
    return transferRecord(*database, call);
  if (member == QLatin1StringView("Info"))
    return {Done, texts(database->information())};
  if (member == QLatin1StringView("Description"))
    return {Done, {database->description()}};
  return member == QLatin1StringView("Clear") ? clear(*database, call.value(2).toInt()) : Outcome{Missing};
}

Outcome printer(Memory& memory, const QStringList& call) {
  Outcome outcome;
  outcome.code = memory.pictures.answer(call, outcome.data);
  return outcome;
}

Outcome additionalDatabase(Memory& memory, const QStringList& call) {
  Outcome outcome{memory.additionalPlus ? Done : Missing};
  if (memory.additionalPlus && call.first() != QLatin1StringView("DevOpen"))
    outcome.code = memory.additionalPlus->answer(call, outcome.data);
  return outcome;
}

Outcome callDevice(Memory& memory, const QString& device, const QStringList& call) {
  if (device == QLatin1StringView("DBA"))
    return additionalDatabase(memory, call);
  if (call.first() == QLatin1StringView("DevOpen"))
    return {};
  if (device == QLatin1StringView("TRC"))
    return identification(memory, call.first());
  if (device == QLatin1StringView("APP"))
    return application(memory, call);
  if (device == QLatin1StringView("PRN"))
    return printer(memory, call);
  return device == QLatin1StringView("NDB") ? transfer(memory, call) : Outcome{Missing};
}

QStringList answer(Memory& memory, const QStringList& fields) {
  static const QStringList devices{"TRC", "APP", "NDB", "KEY", "KBD", "BCR", "PRN", "DBA"};
  const QString name = fields.value(0);
  const QStringList rest = fields.mid(1);
  const bool isCall = devices.contains(name) && !rest.isEmpty();
  const Outcome outcome = isCall ? callDevice(memory, name, rest) : command(memory, name, rest);
  QStringList answer{name, QString::number(outcome.code)};
  if (outcome.code != Done && outcome.data.isEmpty())
    return answer;
  if (isCall)
    answer += QString();
  else if (outcome.echo)
    answer += rest;
  return answer + outcome.data;
}

}  // namespace

Register::Register(const QString& model, QObject* parent)
    : QObject(parent),
      memory_(std::make_unique<Memory>(model)),
      links_([this](const QByteArray& command, const Links::Reply& reply) { take(command, reply); }) {
  if (memory_->model.has(Trait::ExternalLink))
    links_.setGreeting("#100");
}

Register::~Register() = default;

quint16 Register::listen(quint16 port) {
  return links_.listen(port);
}

QString Register::openTerminal() {
  return links_.openTerminal();
}

void Register::take(const QByteArray& command, const Links::Reply& reply) {
  commands_.push_back(command);
  if (lateAnswer_)
    std::exchange(lateAnswer_, nullptr)();
  const QStringList fields = devices::decodeCall(command);
  const auto ownAnswer = [&] { return devices::encodeCall(answer(*memory_, fields)); };
  const std::optional<Fault> fault = dueFault(command);
  if (!fault) {
    reply(ownAnswer());
    return;
  }
  switch (fault->kind) {
    case Fault::Kind::Refuse:
      reply(devices::encodeCall({fields.value(0), QString::number(fault->value)}));
      break;
    case Fault::Kind::Delay:
      QTimer::singleShot(fault->value, this, [reply, late = ownAnswer()] { reply(late); });
      break;
    case Fault::Kind::Silence:
      break;
    case Fault::Kind::DropLine:
      reply.dropLine();
      break;
    case Fault::Kind::Garble:
      reply(ownAnswer().prepend('~'));
      break;
    case Fault::Kind::LateAnswer:
      lateAnswer_ = [reply, late = ownAnswer()] { reply(late); };
      break;
  }
}

std::optional<Register::Fault> Register::dueFault(const QByteArray& command) {
  const auto fault = std::find_if(faults_.begin(), faults_.end(),
                                  [&command](const Fault& one) { return command.startsWith(one.command); });
  if (fault == faults_.end())
    return {};
  if (fault->after > 0) {
    --fault->after;
    return {};
  }
  const Fault due = *fault;
  if (fault->times > 0 && --fault->times == 0)
    faults_.erase(fault);
  return due;
}

void Register::inject(const Fault& fault) {
  faults_.push_back(fault);
}

void Register::clearFaults() {
  faults_.clear();
}

void Register::dropLines() {
  links_.dropLines();
}

void Register::scan(const QString& code) {
  links_.send(devices::encodeCall({"BCR", code}));
}

void Register::turnKey(int position) {
  const QString device = memory_->model.has(Trait::Touch) ? "514" : "KEY";
  links_.send(devices::encodeCall({device, QString::number(position)}));
}

void Register::type(const QString& data) {
  links_.send(devices::encodeCall({"KBD", data}));
}

QStringList Register::record(int database, int type, int number) const {
  Database* const found = memory_->database(database);
  if (found == nullptr || number < 1 || number > found->records(type))
    return {};
  if (!found->layout().byCode)
    return *found->find(type, QString::number(number));
  const QString code = found->codes(type)[number - 1];
  return QStringList{code} + *found->find(type, code);
}

void Register::setRecord(int database, int type, int number, const QStringList& texts) {
  Database* const found = memory_->database(database);
  if (found == nullptr || texts.isEmpty())
    return;
  const bool byCode = found->layout().byCode;
  const QString key = byCode ? texts.first() : QString::number(number);
  if (byCode && found->find(type, key) == nullptr)
    found->insert(type, key, {});
  QStringList* const record = found->find(type, key);
  const QStringList fields = texts.mid(byCode ? 1 : 0);
  if (record != nullptr)
    *record = fields + record->mid(std::min(fields.size(), record->size()));
}

int Register::records(int database, int type) const {
  const Database* const found = memory_->database(database);
  return found == nullptr ? 0 : found->records(type);
}

void Register::setRecords(int database, int type, int count) {
  if (Database* const found = memory_->database(database))
    found->resize(type, count);
}

int Register::format(int database, int number) const {
  const Database* const found = memory_->database(database);
  return found == nullptr ? 0 : found->format(number);
}

void Register::setFormat(int database, int number, int value) {
  if (Database* const found = memory_->database(database))
    found->setFormat(number, value);
}

QString Register::description(int database) const {
  const Database* const found = memory_->database(database);
  return found == nullptr ? QString() : found->description();
}

void Register::setParameter(const char* kind, int identifier, const QString& value) {
  if (Parameters::Parameter* const found = memory_->parameters.find(kind, identifier))
    found->value = value;
  else
    memory_->parameters.set(kind, identifier, {value, 0, 9999});
}

void Register::removeParameter(const char* kind, int identifier) {
  memory_->parameters.remove(kind, identifier);
}

void Register::unplugKeyboard() {
  constexpr int sixtyKeys = 3;
  memory_->keys.removeGroup(sixtyKeys);
}

void Register::setState(const QString& state) {
  memory_->state = state;
}

void Register::setIdentity(const QString& modelName, const QString& identity, const QString& release) {
  memory_->reportedName = modelName;
  memory_->identity = identity;
  memory_->release = release;
}

bool Register::installFirmware(const QString& release) {
  if (!memory_->addresses.install(QString::fromLatin1(memory_->model.name), release))
    return false;
  memory_->identity = release;
  return true;
}

void Register::setManagementRelease(const QString& release) {
  memory_->managementRelease = release;
}

QString Register::writePenDrive(const QString& drive) const {
  simulator::writePenDrive(*memory_, drive);
  return penDriveFolder(drive);
}

QString Register::penDriveFolder(const QString& drive) const {
  return simulator::penDriveFolder(*memory_, drive);
}

AdditionalPlus& Register::additionalPlus() {
  return memory_->additionalPlus.value();
}

Pictures& Register::pictures() {
  return memory_->pictures;
}

QStringList Register::dump() const {
  return memory_->dump();
}

const std::vector<QByteArray>& Register::commands() const {
  return commands_;
}

void Register::forgetCommands() {
  commands_.clear();
}

}  // namespace simulator
