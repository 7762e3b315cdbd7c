#include "simulator/register.h"

#include <QTimer>
#include <algorithm>

#include "devices/calls.h"
#include "simulator/answers/answer.h"
#include "simulator/memory/memory.h"
#include "simulator/pendrive.h"

namespace simulator {

using common::Trait;

Register::Register(const QString& model, QObject* parent)
    : QObject(parent),
      memory_(std::make_unique<Memory>(model)),
      server_([this](const QByteArray& command, const Server::Reply& reply) { handleCommand(command, reply); }) {
  if (memory_->model.has(Trait::ExternalLink))
    server_.setGreeting("#100");
}

Register::~Register() = default;

quint16 Register::listen(quint16 port) {
  return server_.listen(port);
}

QString Register::openTerminal() {
  return server_.openTerminal();
}

void Register::handleCommand(const QByteArray& command, const Server::Reply& reply) {
  commands_.push_back(command);
  if (sendLateAnswer_)
    std::exchange(sendLateAnswer_, nullptr)();
  const QStringList fields = devices::decodeCall(command);
  const auto executeCommand = [&] { return devices::encodeCall(execute(*memory_, fields)); };
  const std::optional<Fault> fault = takeDueFault(command);
  if (!fault) {
    const QByteArray answer = executeCommand();
    if (bytesPerSecond_ == 0)
      return reply(answer);
    constexpr int frameLength = 8;  // the bytes around a command, and around an answer
    const auto byteCount = static_cast<int>(command.size() + answer.size() + 2 * frameLength);
    const int milliseconds = 1000 * byteCount / bytesPerSecond_;
    millisecondsOnLine_ += milliseconds;
    QTimer::singleShot(milliseconds, Qt::PreciseTimer, this, [reply, answer] { reply(answer); });
    return;
  }
  switch (fault->kind) {
    case Fault::Kind::Refuse:
      reply(devices::encodeCall({fields.value(0), QString::number(fault->value)}));
      break;
    case Fault::Kind::Delay:
      QTimer::singleShot(fault->value, this, [reply, answer = executeCommand()] { reply(answer); });
      break;
    case Fault::Kind::Silence:
      break;
    case Fault::Kind::DropLine:
      reply.closeConnection();
      break;
    case Fault::Kind::CutCable:
      reply.ignoreFurtherCommands();
      break;
    case Fault::Kind::Restart:
      memory_->isExternalLinkOn = false;
      reply.closeConnection();
      break;
    case Fault::Kind::GoAway:
      server_.stopListening();
      reply.closeConnection();
      break;
    case Fault::Kind::Replace:
      originalMemory_ = std::exchange(memory_, std::make_unique<Memory>(QString::fromLatin1(memory_->model.name)));
      memory_->firmwareVersion = "V9.99";
      reply.closeConnection();
      break;
    case Fault::Kind::TurnKey:
      turnKey(2);
      break;
    case Fault::Kind::Garble:
      reply(executeCommand().prepend('~'));
      break;
    case Fault::Kind::LateAnswer:
      sendLateAnswer_ = [reply, answer = executeCommand()] { reply(answer); };
      break;
  }
}

std::optional<Register::Fault> Register::takeDueFault(const QByteArray& command) {
  const auto fault = std::find_if(faults_.begin(), faults_.end(),
                                  [&command](const Fault& candidate) { return command.startsWith(candidate.command); });
  if (fault == faults_.end())
    return {};
  if (fault->skipCount > 0) {
    --fault->skipCount;
    return {};
  }
  const Fault dueFault = *fault;
  if (fault->times > 0 && --fault->times == 0)
    faults_.erase(fault);
  return dueFault;
}

void Register::inject(const Fault& fault) {
  faults_.push_back(fault);
}

void Register::clearFaults() {
  faults_.clear();
}

void Register::dropLines() {
  server_.dropLines();
}

void Register::becomeReachableAgain() {
  if (originalMemory_) {
    memory_ = std::move(originalMemory_);
    dropLines();
  }
  server_.listenAgain();
}

void Register::scan(const QString& letterAndCode) {
  server_.sendToAllLines(devices::encodeCall({"BCR", letterAndCode}));
}

void Register::turnKey(int position) {
  const QString device = memory_->model.has(Trait::Touch) ? "514" : "KEY";
  server_.sendToAllLines(devices::encodeCall({device, QString::number(position)}));
}

void Register::type(const QString& data) {
  server_.sendToAllLines(devices::encodeCall({"KBD", data}));
}

QStringList Register::record(int databaseNumber, int type, int number) const {
  Database* const database = memory_->database(databaseNumber);
  if (database == nullptr || number < 1 || number > database->recordCount(type))
    return {};
  if (!database->layout().hasCodes)
    return *database->find(type, QString::number(number));
  const QString code = database->codes(type)[number - 1];
  return QStringList{code} + *database->find(type, code);
}

void Register::setRecord(int databaseNumber, int type, int number, const QStringList& texts) {
  Database* const database = memory_->database(databaseNumber);
  if (database == nullptr || texts.isEmpty())
    return;
  const bool hasCodes = database->layout().hasCodes;
  const QString key = hasCodes ? texts.first() : QString::number(number);
  if (hasCodes && database->find(type, key) == nullptr)
    database->insert(type, key, {});
  QStringList* const record = database->find(type, key);
  const QStringList fields = texts.mid(hasCodes ? 1 : 0);
  if (record != nullptr)
    *record = fields + record->mid(std::min(fields.size(), record->size()));
}

int Register::recordCount(int databaseNumber, int type) const {
  const Database* const database = memory_->database(databaseNumber);
  return database == nullptr ? 0 : database->recordCount(type);
}

void Register::setRecordCount(int databaseNumber, int type, int count) {
  if (Database* const database = memory_->database(databaseNumber))
    database->resize(type, count);
}

int Register::formatNumberAt(int databaseNumber, int position) const {
  const Database* const database = memory_->database(databaseNumber);
  return database == nullptr ? 0 : database->formatNumberAt(position);
}

void Register::setFormatNumberAt(int databaseNumber, int position, int value) {
  if (Database* const database = memory_->database(databaseNumber))
    database->setFormatNumberAt(position, value);
}

QString Register::formatName(int databaseNumber) const {
  const Database* const database = memory_->database(databaseNumber);
  return database == nullptr ? QString() : database->formatName();
}

void Register::setParameter(const char* kind, int identifier, const QString& value) {
  if (Parameters::Parameter* const parameter = memory_->parameters.find(kind, identifier))
    parameter->value = value;
  else
    memory_->parameters.set(kind, identifier, {value, 0, 9999});
}

void Register::removeParameter(const char* kind, int identifier) {
  memory_->parameters.remove(kind, identifier);
}

void Register::unplug60KeyKeyboard() {
  constexpr int sixtyKeys = 3;
  memory_->keys.removeGroup(sixtyKeys);
}

void Register::setMachineState(const QString& machineState) {
  memory_->machineState = machineState;
}

void Register::setModelAndFirmware(const QString& modelName, const QString& firmwareVersion,
                                   const QString& firmwareRelease) {
  memory_->reportedName = modelName;
  memory_->firmwareVersion = firmwareVersion;
  memory_->firmwareRelease = firmwareRelease;
}

bool Register::installFirmware(const QString& release) {
  if (!memory_->addressSpace.fillWithFactoryValues(QString::fromLatin1(memory_->model.name), release))
    return false;
  memory_->firmwareVersion = release;
  return true;
}

void Register::setManagementRelease(const QString& release) {
  memory_->managementRelease = release;
}

QString Register::writePenDrive(const QString& drive) const {
  simulator::writePenDrive(*memory_, drive);
  return registerFolderOnDrive(drive);
}

QString Register::registerFolderOnDrive(const QString& drive) const {
  return simulator::registerFolderOnDrive(*memory_, drive);
}

AdditionalPlu& Register::additionalPlu() {
  return memory_->additionalPlu.value();
}

Memory& Register::memory() {
  return *memory_;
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
