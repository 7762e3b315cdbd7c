#include "simulator/keyboard/keyboardmemory.h"

#include <QList>
#include <QtEndian>
#include <algorithm>

namespace simulator {
namespace {

constexpr char mainKeyboard = '\xD6', extension = '\xBF', litDisplay = '\x17', darkDisplay = '\x1F', keyLock = '\x04',
               chipCard = '\x08';

constexpr int flashSize = 8192;
constexpr int originByteAddress = 6;
constexpr int deviceListAddress = 128, deviceListLength = 14;
constexpr int keyTablesAddress = 256, keyTablesLength = 512, pointerLength = 2;
constexpr int keyDataAddress = 1024, slotLength = 32;  // what one key sends

// Each module of a keyboard has a block of bytes that tells which devices the module has. If the byte at `offset` is
// `value`, the module has the device `deviceCode`. Several devices of a module are reported in the order of this table.
struct Identity {
  char deviceCode;
  int offset;
  char value;
};
constexpr Identity identities[] = {
    {mainKeyboard, 2, mainKeyboard},
    {extension, 2, extension},
    {litDisplay, 3, litDisplay},
    {darkDisplay, 3, darkDisplay},
    {keyLock, 6, keyLock},
    {chipCard, 4, chipCard},
    {'\x01', 5, '\x0B'},
    {'\x02', 5, '\x02'},
    {'\x03', 5, '\x03'},
};

bool isBuiltIntoMainKeyboard(char deviceCode) {
  return deviceCode == litDisplay || deviceCode == darkDisplay || deviceCode == keyLock;
}

QByteArray deviceCodesIn(const QByteArray& block) {
  QByteArray codes;
  for (const Identity& identity : identities) {
    if (block[identity.offset] == identity.value)
      codes += identity.deviceCode;
  }
  return codes;
}

// How a device's keys are wired and what each of them sends.
struct DeviceKeys {
  int capacity = 0;
  QByteArray contacts = {};           // the line and the column of each key's contact, "-" for a place without a key
  QList<QByteArray> keystrokes = {};  // empty for a key that sends nothing
};

QByteArray keystroke(char sourceMark, const QByteArray& text, bool hasEndMark = true) {
  return QByteArray("\x02\x0C") + sourceMark + text + (hasEndMark ? "\x83" : "");
}

// Makes keys that send their number. The numbers continue from one device of the chain to the next.
DeviceKeys numberedKeys(int capacity, const QByteArray& contacts, int& nextNumber) {
  DeviceKeys keys{capacity, contacts};
  for (const QByteArray& contact : contacts.split(' ')) {
    keys.keystrokes << keystroke('\x82', contact == "-" ? QByteArray() : QByteArray::number(nextNumber));
    ++nextNumber;
  }
  return keys;
}

DeviceKeys keyLockKeys() {
  DeviceKeys keys{16, "h1 a1 b1 c1 d1 e1 f1 g1 a2 b2 c2"};
  for (const char position : QByteArray("70123456--8"))
    keys.keystrokes << (position == '-' ? QByteArray() : keystroke('\xA2', QByteArray(1, position)));
  return keys;
}

DeviceKeys cardReaderKeys() {
  DeviceKeys keys{16, "a1 b1 c1 d1 e1 f1 g1 h1 a2 b2 c2", {keystroke('\xC2', "Y"), keystroke('\xC2', "N")}};
  for (const char* track : {"1", "2", "3"})
    keys.keystrokes << keystroke('\xC2', track, false) << "\x02\x0C\x83"
                    << "\x02\x0C^";
  return keys;
}

DeviceKeys chipCardKeys(int& nextNumber) {
  DeviceKeys keys = numberedKeys(32, "a1 f1 a2 f2 c2 h2 c1 h1 b1 e1 b2 e2 d2 g2 d1 g1 e3 f3", nextNumber);
  keys.keystrokes[16] = keystroke('\xE2', "Y");
  keys.keystrokes[17] = keystroke('\xE2', "N");
  return keys;
}

DeviceKeys createDeviceKeys(char deviceCode, int& nextNumber) {
  switch (deviceCode) {
    case mainKeyboard:
      return numberedKeys(96,
                          "h6 a2 - - - - - - - - h5 a7 b1 c4 - - - - - - - - b3 c8 h2 a6 - - - - - - - - h7 a5 "
                          "b4 c1 b12 c9 b7 c5 b2 c6 b10 c11 b8 c3 d6 e2 d11 e10 d3 e8 d1 e4 d9 e12 d5 e7 "
                          "f1 g4 f9 g12 f5 g7 f6 g2 f11 g10 f3 g8 d2 e6 d10 e11 d8 e3 d4 e1 d12 e9 d7 e5 "
                          "f4 g1 f12 g9 f7 g5 f2 g6 f10 g11 f8 g3",
                          nextNumber);
    case extension:
      return numberedKeys(64,
                          "h5 a7 h6 a2 h3 a8 h1 a4 b3 c8 b1 c4 b5 c7 b6 c2 h7 a5 h2 a6 h8 a3 h4 a1 "
                          "b8 c3 b4 c1 b7 c5 b2 c6 d5 e7 d6 e2 d3 e8 d1 e4 f3 g8 f1 g4 f5 g7 f6 g2 "
                          "d7 e5 d2 e6 d8 e3 d4 e1 f8 g3 f4 g1 f7 g5 f2 g6",
                          nextNumber);
    case chipCard:
      return chipCardKeys(nextNumber);
    case keyLock:
      return keyLockKeys();
    case litDisplay:
    case darkDisplay:
      return {};
    default:
      return cardReaderKeys();
  }
}

// Returns the entry of a key in the key table. Usually this is the address of the keystrokes that the key sends. On the
// main keyboard, keys 82 and 94 are wide: each of them also covers the place of the next key, and the table marks both
// places.
quint16 keyTableEntry(char deviceCode, int keyIndex, int address) {
  constexpr int wideKeyFlag = 0x8000, coveredKeyMark = 1;
  if (deviceCode == mainKeyboard && (keyIndex == 82 || keyIndex == 94))
    return quint16(wideKeyFlag + address);
  return quint16(deviceCode == mainKeyboard && (keyIndex == 83 || keyIndex == 95) ? coveredKeyMark : address);
}

void writeKeys(QByteArray& flash, char deviceCode, const DeviceKeys& keys, int keyOffset) {
  const QList<QByteArray> contacts = keys.contacts.split(' ');
  for (int keyIndex = 0; keyIndex < keys.keystrokes.size(); ++keyIndex) {
    const int address = keyDataAddress + slotLength * (keyOffset + keyIndex);
    flash.replace(address, slotLength, keys.keystrokes[keyIndex].leftJustified(slotLength, '\0'));
    if (const QByteArray& contact = contacts[keyIndex]; contact != "-") {
      const int contactIndex = 8 * (contact.mid(1).toInt() - 1) + (contact[0] - 'a');
      qToBigEndian(keyTableEntry(deviceCode, keyIndex, address),
                   flash.data() + keyTablesAddress + pointerLength * (keyOffset + contactIndex));
    }
  }
}

}  // namespace

bool isValidChain(const QByteArray& chain) {
  const auto isKnown = [](char deviceCode) {
    return std::ranges::count(identities, deviceCode, &Identity::deviceCode) > 0;
  };
  const auto isUnique = [&chain](char deviceCode) { return chain.count(deviceCode) == 1; };
  const auto isCardReader = [](char deviceCode) { return deviceCode >= 1 && deviceCode <= 3; };
  return chain.startsWith(mainKeyboard) && std::ranges::all_of(chain, isKnown) &&
         std::ranges::all_of(chain, isUnique) && std::ranges::count_if(chain, isCardReader) <= 1 &&
         IdentityBlocks(chain).deviceCodes() == chain;
}

QByteArray factoryFlash(const QByteArray& chain) {
  QByteArray flash(flashSize, '\xFF');
  // The flash memory of a real keyboard also has data that do not belong to the configuration. In their place, the
  // simulated keyboard has a pattern whose neighbouring bytes always differ.
  for (int address = 0; address < keyDataAddress; ++address)
    flash[address] = char(0x21 + address % 89);
  flash[originByteAddress] = '0';
  flash.replace(deviceListAddress, deviceListLength, QByteArray(deviceListLength, '\0'));
  flash.replace(keyTablesAddress, keyTablesLength, QByteArray(keyTablesLength, '\0'));
  int keyOffset = 0, nextNumber = 1;
  for (int deviceIndex = 0; deviceIndex < chain.size(); ++deviceIndex) {
    const DeviceKeys keys = createDeviceKeys(chain[deviceIndex], nextNumber);
    flash[deviceListAddress + deviceIndex] = char(keys.capacity);
    writeKeys(flash, chain[deviceIndex], keys, keyOffset);
    keyOffset += keys.capacity;
  }
  return flash;
}

IdentityBlocks::IdentityBlocks(const QByteArray& chain) {
  for (const char deviceCode : chain) {
    if (blocks_.empty() || !isBuiltIntoMainKeyboard(deviceCode))
      blocks_.push_back(QByteArray("\xAA\x55").leftJustified(8, '\0'));
    if (const Identity* identity = std::ranges::find(identities, deviceCode, &Identity::deviceCode);
        identity != std::end(identities))
      (isBuiltIntoMainKeyboard(deviceCode) ? blocks_.front() : blocks_.back())[identity->offset] = identity->value;
  }
}

QByteArray IdentityBlocks::deviceCodes() const {
  QByteArray codes;
  for (const QByteArray& block : blocks_)
    codes += deviceCodesIn(block);
  return codes;
}

QByteArray* IdentityBlocks::blockOfModule(int address) {
  for (QByteArray& block : blocks_) {
    address -= std::max(int(deviceCodesIn(block).size()), 1);  // a module without devices has an address, too
    if (address < 0)
      return &block;
  }
  return nullptr;
}

}  // namespace simulator
