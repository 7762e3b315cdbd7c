#include "keyboard_setup/model/devicetable.h"

#include <algorithm>

#include "platform/errors.h"

namespace keyboard_setup {
namespace {

constexpr KindInfo kindTable[] = {
    {Kind::MainKeyboard, "QK096", 8, 12,
     "11        11"
     "11        11"
     "11        11"
     "111111111111"
     "111111111111"
     "111111111111"
     "111111111130"
     "111111111130",
     "h6 ,a2 ,   ,   ,   ,   ,   ,   ,   ,   ,h5 ,a7 ,"
     "b1 ,c4 ,   ,   ,   ,   ,   ,   ,   ,   ,b3 ,c8 ,"
     "h2 ,a6 ,   ,   ,   ,   ,   ,   ,   ,   ,h7 ,a5 ,"
     "b4 ,c1 ,b12,c9 ,b7 ,c5 ,b2 ,c6 ,b10,c11,b8 ,c3 ,"
     "d6 ,e2 ,d11,e10,d3 ,e8 ,d1 ,e4 ,d9 ,e12,d5 ,e7 ,"
     "f1 ,g4 ,f9 ,g12,f5 ,g7 ,f6 ,g2 ,f11,g10,f3 ,g8 ,"
     "d2 ,e6 ,d10,e11,d8 ,e3 ,d4 ,e1 ,d12,e9 ,d7 ,e5 ,"
     "f4 ,g1 ,f12,g9 ,f7 ,g5 ,f2 ,g6 ,f10,g11,f8 ,g3  "},
    {Kind::Display, nullptr, 0, 0, "", ""},
    {Kind::KeyLock, nullptr, 0, 0, "XXXXXXXXXXX", "h1 ,a1 ,b1 ,c1 ,d1 ,e1 ,f1 ,g1 ,a2 ,b2 ,c2 ,   ,   ,   ,   ,    "},
    {Kind::Extension, "QK064", 8, 8, "1111111111111111111111111111111111111111111111111111111111111111",
     "h5 ,a7 ,h6 ,a2 ,h3 ,a8 ,h1 ,a4 ,b3 ,c8 ,b1 ,c4 ,b5 ,c7 ,b6 ,c2 ,"
     "h7 ,a5 ,h2 ,a6 ,h8 ,a3 ,h4 ,a1 ,b8 ,c3 ,b4 ,c1 ,b7 ,c5 ,b2 ,c6 ,"
     "d5 ,e7 ,d6 ,e2 ,d3 ,e8 ,d1 ,e4 ,f3 ,g8 ,f1 ,g4 ,f5 ,g7 ,f6 ,g2 ,"
     "d7 ,e5 ,d2 ,e6 ,d8 ,e3 ,d4 ,e1 ,f8 ,g3 ,f4 ,g1 ,f7 ,g5 ,f2 ,g6  "},
    {Kind::CardReader, "MCR", 0, 0, "XXXXXXXXXXX", "a1 ,b1 ,c1 ,d1 ,e1 ,f1 ,g1 ,h1 ,a2 ,b2 ,c2 ,   ,   ,   ,   ,    "},
    {Kind::ChipCardUnit, "ICCR", 4, 4, "1111111111111111XX",
     "a1 ,f1 ,a2 ,f2 ,c2 ,h2 ,c1 ,h1 ,b1 ,e1 ,b2 ,e2 ,d2 ,g2 ,d1 ,g1 ,"
     "e3 ,f3 ,   ,   ,   ,   ,   ,   ,   ,   ,   ,   ,   ,   ,   ,    "},
};

// clang-format off
constexpr Device devices[] = {
    // code  kind                setting  identity: offset, value, name
    {214,    Kind::MainKeyboard, "",      2, 0xD6, "QK96CM"},
    {31,     Kind::Display,      "NO",    3, 0x1F, "LCD (unlit)"},
    {23,     Kind::Display,      "YES",   3, 0x17, "LCD"},
    {4,      Kind::KeyLock,      "",      6, 0x04, "KEYLOCK"},
    {191,    Kind::Extension,    "",      2, 0xBF, "QK64"},
    {1,      Kind::CardReader,   "1,2",   5, 0x0B, "MCR 1+2"},
    {2,      Kind::CardReader,   "2,3",   5, 0x02, "MCR 2+3"},
    {3,      Kind::CardReader,   "1,2,3", 5, 0x03, "MCR 1+2+3"},
    {8,      Kind::ChipCardUnit, "",      4, 0x08, "ICCR"},
};
// clang-format on

constexpr int slotLength = 16;
constexpr int maxOffset = 255;

// The position of a key's contact, such as "b12".
struct ContactPosition {
  int letter = 0, number = 0;

  bool isBlank() const { return letter == 0 && number == 0; }
  bool isComplete() const { return letter > 0 && number > 0; }
  char keyTableOffset() const {
    const int value = 2 * (letter - 1) + slotLength * (number - 1);
    if (value > maxOffset)
      throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
    return char(value);
  }
};

// Reads a position, which is blank or has letters followed by digits. Returns false if only one of the two parts is
// there, or if they are in the wrong order.
bool parseContactPosition(const QByteArray& text, ContactPosition& position) {
  const auto appendDigit = [](int& value, int digit) { value = std::min(value * 10 + digit, maxOffset); };
  for (const char character : text.toUpper()) {
    const bool isLetter = character >= 'A' && character <= 'J';
    const bool isDigit = character >= '0' && character <= '9';
    if ((isLetter && position.number > 0) || (isDigit && position.letter == 0))
      return false;
    if (isLetter)
      appendDigit(position.letter, character - 'A' + 1);
    if (isDigit)
      appendDigit(position.number, character - '0');
  }
  return position.isBlank() || position.isComplete();
}

}  // namespace

std::span<const KindInfo> kindInfos() {
  return kindTable;
}

const KindInfo& infoOf(Kind kind) {
  return *std::ranges::find(kindTable, kind, &KindInfo::kind);
}

std::span<const Device> deviceTable() {
  return devices;
}

const Device* findDevice(quint8 code) {
  const Device* device = std::ranges::find(devices, code, &Device::code);
  return device == std::end(devices) ? nullptr : device;
}

// Returns the best equipped device of this kind, which is the last of its kind in the table.
const Device& defaultDevice(Kind kind) {
  return *std::ranges::find(std::rbegin(devices), std::rend(devices), kind, &Device::kind);
}

bool isPartOfMainKeyboard(Kind kind) {
  return infoOf(kind).sectionName == nullptr;
}

QByteArray keyTableOffsetsOf(const QByteArray& contacts) {
  QByteArray offsets;
  const QList<QByteArray> entries = contacts.split(',');
  for (qsizetype index = 0; index < entries.size(); ++index) {
    ContactPosition position;
    if (!parseContactPosition(entries[index], position))
      return {};
    if (position.isComplete())
      offsets += position.keyTableOffset();
    else if (index + 1 < entries.size())
      offsets += noContact;
  }
  return offsets.leftJustified((offsets.size() + slotLength - 1) / slotLength * slotLength, noContact);
}

}  // namespace keyboard_setup
