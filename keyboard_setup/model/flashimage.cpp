#include "keyboard_setup/model/flashimage.h"

#include <QtEndian>
#include <numeric>

#include "keyboard_setup/model/hex.h"
#include "keyboard_setup/model/keymap.h"
#include "platform/numbers.h"

namespace keyboard_setup {
namespace {

// In the flash image, a 16-bit pointer describes a key. Its lower 14 bits are the address of the data that the key
// sends, and its two top bits are the shape of the key.
constexpr int shapeShift = 14;
constexpr quint16 addressMask = 0x3FFF;
constexpr quint16 noKeyPointer = 0;
constexpr quint16 unusedAddress = 1;
constexpr quint8 erasedByte = 0xFF;

// The data that a key sends usually begins with one of these bytes. The byte tells whether the data comes from an
// ordinary key, a key lock, a card reader or the switches of a chip-card unit.
constexpr char keyPrefix = '\x82', keyLockPrefix = '\xA2', cardReaderPrefix = '\xC2', chipCardPrefix = '\xE2';
constexpr char endOfData = '\x83';

constexpr int dumpLineLength = 16;
constexpr int pageLength = 256;

void fill(FlashImage& image, flash::Segment segment, quint8 value) {
  std::fill_n(image.begin() + segment.start, segment.length, value);
}

int slotAddress(const DeviceRecord& record, int keyIndex) {
  return record.keyDataAddress + flash::slotLength * keyIndex;
}

quint16 pointerOf(char keyType, int address) {
  if (keyType == key::none)
    return noKeyPointer;
  if (keyType == key::unused)
    return unusedAddress;
  return quint16(key::isUsedKey(keyType) ? address | (keyType - key::single) << shapeShift : address);
}

void writeKeyPointers(const DeviceRecord& record, FlashImage& image) {
  for (int keyIndex = 0; keyIndex < record.keyCount(); ++keyIndex) {
    if (const int offset = record.keyTableOffset(keyIndex); offset >= 0)
      qToBigEndian(pointerOf(record.keyMap[keyIndex], slotAddress(record, keyIndex)),
                   &image[record.keyTableAddress + offset]);
  }
}

void buildKeyTables(const Chain& chain, FlashImage& image) {
  fill(image, flash::deviceList, 0);
  fill(image, flash::keyTables, 0);
  int address = flash::deviceList.start;
  for (const DeviceRecord& record : chain.records()) {
    image[address++] = quint8(record.slotCount());
    writeKeyPointers(record, image);
  }
}

QByteArray dataSentByKeyLock(int keyIndex) {
  constexpr char positions[] = "70123456  8";
  return positions[keyIndex] == ' ' ? QByteArray() : QByteArray(1, keyLockPrefix) + positions[keyIndex] + endOfData;
}

// The keys of a card reader are events: the first two report a good and a bad reading, then each track has three, for
// its beginning, its end and its separator.
QByteArray dataSentByCardReader(int keyIndex) {
  constexpr int firstTrackKey = 2, keysPerTrack = 3;
  if (keyIndex < firstTrackKey)
    return QByteArray(1, cardReaderPrefix) + "YN"[keyIndex] + endOfData;
  const int track = (keyIndex - firstTrackKey) / keysPerTrack + 1;
  const std::array data{cardReaderPrefix + QByteArray::number(track), QByteArray(1, endOfData), QByteArray("^")};
  return data[(keyIndex - firstTrackKey) % keysPerTrack];
}

QByteArray dataSentByKey(const DeviceRecord& record, int keyIndex, int keyNumber) {
  if (record.kind() == Kind::KeyLock)
    return dataSentByKeyLock(keyIndex);
  if (record.kind() == Kind::CardReader)
    return dataSentByCardReader(keyIndex);
  // The last two keys of the chip-card unit are not on its grid. They are switches that report the card: the first
  // sends "Y", the second "N".
  if (const int switchIndex = keyIndex - record.kindInfo().rowCount * record.kindInfo().columnCount; switchIndex >= 0)
    return QByteArray(1, chipCardPrefix) + "YN"[switchIndex] + endOfData;
  return keyPrefix + (record.keyTableOffset(keyIndex) < 0 ? QByteArray() : QByteArray::number(keyNumber)) + endOfData;
}

void buildKeyData(const Chain& chain, FlashImage& image) {
  fill(image, flash::keyData, erasedByte);
  for (const DeviceRecord& record : chain.records()) {
    const int firstNumber = chain.firstKeyNumber(record.kind());
    for (int keyIndex = 0; keyIndex < record.keyCount(); ++keyIndex) {
      const QByteArray data = dataSentByKey(record, keyIndex, firstNumber + keyIndex);
      const QByteArray slot = data.isEmpty() ? data : "\x02\x0C" + data;
      std::ranges::copy(slot.leftJustified(flash::slotLength, '\0'), image.begin() + slotAddress(record, keyIndex));
    }
  }
}

QString dumpLine(const FlashImage& image, int address) {
  QString hex, characters;
  for (const quint8 byte : std::span(image).subspan(address, dumpLineLength)) {
    hex += platform::upperHex(byte, 2) + u' ';
    characters += byte >= ' ' && byte <= '~' ? QChar(byte) : QChar(u'.');
  }
  return platform::upperHex(address - address % pageLength, 4) + u':' + platform::upperHex(address % pageLength, 2) +
         u' ' + hex + characters + "\r\n";
}

}  // namespace

void writeConfigurationBytes(const Chain& chain, Origin origin, FlashImage& image) {
  fill(image, flash::originByte, quint8(origin));
  buildKeyTables(chain, image);
  buildKeyData(chain, image);
}

QByteArray readKeyMap(DeviceRecord record, const FlashImage& image) {
  const std::span slotCounts = std::span(image).subspan(flash::deviceList.start, flash::deviceList.length);
  // The list holds the slot count of each device. This is enough to find the module, because no two modules with a key
  // grid have the same slot count.
  const auto entry = std::ranges::find(slotCounts, record.slotCount());
  if (entry == slotCounts.end())
    return {};
  record.setFlashAddresses(std::accumulate(slotCounts.begin(), entry, 0));
  // An interrupted write can leave a new device list together with an old or partly empty key table. No key map is read
  // from such a table.
  const std::span keyTable =
      std::span(image).subspan(record.keyTableAddress, flash::pointerLength * record.slotCount());
  for (std::size_t blockStart = 0; blockStart < keyTable.size(); blockStart += flash::blockLength) {
    if (std::ranges::count(keyTable.subspan(blockStart, flash::blockLength), 0) == flash::blockLength)
      return {};
  }
  QByteArray map(record.keyCount(), key::none);
  for (int keyIndex = 0; keyIndex < map.size(); ++keyIndex) {
    const int offset = record.keyTableOffset(keyIndex);
    if (offset < 0)
      continue;
    const auto pointer = qFromBigEndian<quint16>(&image[record.keyTableAddress + offset]);
    const int address = pointer & addressMask;
    const bool isUsed = address > unusedAddress;
    if (isUsed && address != slotAddress(record, keyIndex))
      return {};
    map[keyIndex] = isUsed ? char(key::single + (pointer >> shapeShift)) : key::unused;
  }
  return map;
}

int firstDifference(const FlashImage& one, const FlashImage& other) {
  for (int address = 0; address < flash::size; ++address) {
    if (one[address] != other[address] && flash::isConfiguration(address) && !flash::originByte.contains(address))
      return address;
  }
  return 0;
}

void copyKeyboardBytes(FlashImage& image, const FlashImage& keyboardImage) {
  for (int address = 0; address < flash::size; ++address) {
    if (!flash::isConfiguration(address))
      image[address] = keyboardImage[address];
  }
}

QString flashDump(int start, int length, const FlashImage& image, const QByteArray& deviceCodes) {
  if (start < 0 || start >= flash::size)
    return {};
  start -= start % dumpLineLength;
  QString text = "'DeviceMap: " + hexDump(deviceCodes) + "\r\n";
  for (int address = start; address - start < length && address < flash::size; address += dumpLineLength)
    text += dumpLine(image, address);
  return text;
}

}  // namespace keyboard_setup
