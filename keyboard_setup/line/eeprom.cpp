#include "keyboard_setup/line/eeprom.h"

#include "keyboard_setup/model/failure.h"
#include "platform/errors.h"

namespace keyboard_setup {
namespace {

// A message to a module begins with the module's address; one of these commands follows. In the module's EEPROM, the
// identity block begins at 00 AA.
const QByteArray identifyCommand = QByteArray::fromHex("F7");
const QByteArray readCommand = QByteArray::fromHex("F9 00 AA 08");
const QByteArray writeCommand = QByteArray::fromHex("FA 00 AA");

constexpr int blockLength = 8;
constexpr int firstDeviceOffset = 2;  // the block begins with AA 55
constexpr int identifyReplyLength = 6, maxIdentifyReplyLength = 10;
constexpr int readReplyLength = 10, maxReadReplyLength = 14;
constexpr int replyTimeout = 500;

constexpr int searchedAddressCount = 7;
constexpr int searchStepCount = 21;
constexpr int firstModuleStepCount = 7;

constexpr std::array mainBlockKinds{Kind::MainKeyboard, Kind::Display, Kind::KeyLock};

bool sharesMainKeyboardBlock(Kind kind) {
  return std::ranges::count(mainBlockKinds, kind) > 0;
}

// Searches an identity block from the offset `from` on, and returns the offset of the first device found, or the
// block's last offset if no device is found. A block can name several devices: the main keyboard, its display and its
// key lock are in the same block.
int nextDeviceOffset(const QByteArray& block, int from) {
  int offset = std::min(from, blockLength - 1);
  while (offset < blockLength - 1 && (block[offset] == '\0' || block[offset] == '\xFF'))
    ++offset;
  return offset;
}

const Device* deviceAt(const QByteArray& block, int offset) {
  for (const Device& device : deviceTable()) {
    if (device.identityOffset == offset && device.identityValue == quint8(block[offset]))
      return &device;
  }
  return nullptr;
}

}  // namespace

std::vector<const Device*> devicesAllowedAt(int moduleAddress) {
  if (moduleAddress < int(mainBlockKinds.size()))
    return {&defaultDevice(mainBlockKinds[moduleAddress])};
  std::vector<const Device*> devices;
  for (const Device& device : deviceTable()) {
    if (!sharesMainKeyboardBlock(device.kind))
      devices.push_back(&device);
  }
  return devices;
}

QByteArray identityBlock(const Device& device) {
  QByteArray block = QByteArray("\xAA\x55").leftJustified(blockLength, '\0');
  const auto addToBlock = [&block](const Device& each) { block[each.identityOffset] = char(each.identityValue); };
  if (sharesMainKeyboardBlock(device.kind)) {
    for (const Kind kind : mainBlockKinds)
      addToBlock(defaultDevice(kind));
  }
  addToBlock(device);
  return block;
}

Eeprom::Eeprom(ModuleLine& line, Progress& progress, Reporter report)
    : line_(line), progress_(progress), report_(std::move(report)) {}

int Eeprom::findModules() {
  const Operation operation(progress_, "EEPROM programming", searchStepCount);
  int progressStep = 0;
  for (const int speed : ModuleLine::speeds) {
    line_.setSpeed(speed);
    if (const int addressCount = probeAddresses(progressStep); addressCount > 0)
      return addressCount;
  }
  return 0;
}

// Sends the message a second time if the first attempt brings no correct answer. Otherwise a single lost answer could
// hide a module and all modules behind it.
Eeprom::Exchange Eeprom::askWithRetry(const QByteArray& message, int replyLength, int maxReplyLength) {
  Exchange exchange;
  for (int attempt = 0; attempt < 2; ++attempt) {
    exchange = {line_.send(message)};
    if (exchange.sendError != LineError::None)
      continue;
    exchange.reply = line_.receive(maxReplyLength, replyTimeout);
    if (exchange.reply.error == LineError::None && exchange.reply.data.size() == replyLength)
      break;
  }
  return exchange;
}

int Eeprom::probeAddresses(int& progressStep) {
  int addressCount = 0;
  bool canSend = true;
  for (int address = 0; canSend && address < searchedAddressCount; ++address) {
    const auto [sendError, reply] =
        askWithRetry(char(address) + identifyCommand, identifyReplyLength, maxIdentifyReplyLength);
    canSend = sendError == LineError::None;
    if (!canSend) {
      ++progressStep;
    } else if (reply.error == LineError::None && reply.data.size() == identifyReplyLength) {
      progressStep = addressCount > 0 ? searchStepCount : progressStep + firstModuleStepCount;
      addressCount = address + 1;
    }
    progress_.setProgress(progressStep);
    if (progress_.isAborted())
      throw Failure(userAborted);
  }
  return addressCount;
}

bool Eeprom::read(int addressCount, std::vector<Identity>& identities) {
  if (addressCount > maxAddressCount)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  const Operation operation(progress_, "Reading Eeprom data");
  identities.assign(addressCount, {});
  int offset = firstDeviceOffset;
  for (int address = 0; address < addressCount; ++address) {
    const auto [sendError, reply] = askWithRetry(char(address) + readCommand, readReplyLength, maxReadReplyLength);
    if (!check(sendError))
      return false;
    Identity& identity = identities[address];
    identity.hasAnswered = check(reply.error) && (reply.data.isEmpty() || reply.data.size() == readReplyLength);
    if (!identity.hasAnswered || reply.data.isEmpty())
      continue;
    identity.block = reply.data.last(blockLength);
    if (address > 0)
      offset = nextDeviceOffset(identity.block,
                                identity.block == identities[address - 1].block ? offset + 1 : firstDeviceOffset);
    identity.device = deviceAt(identity.block, offset);
  }
  return true;
}

bool Eeprom::write(std::span<const Device* const> devices) {
  const Operation operation(progress_, "Writing Eeprom data");
  for (char address = 0; const Device* device : devices) {
    if (device && !check(line_.send(address + writeCommand + identityBlock(*device))))
      return false;
    ++address;
  }
  return true;
}

bool Eeprom::check(LineError error) const {
  if (error != LineError::None)
    report_(error);
  return error == LineError::None;
}

}  // namespace keyboard_setup
