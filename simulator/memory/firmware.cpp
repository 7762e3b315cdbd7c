#include "simulator/memory/firmware.h"

#include <QRegularExpression>
#include <array>

namespace simulator {
namespace {

constexpr int memorySize = 0x80000;
constexpr int maxReadBytes = 96;
constexpr int maxWriteDigits = 96;
constexpr int addressDigits = 8;

constexpr int keyCount = 96;
constexpr int departmentCount = 32;

QByteArray numberedText(const char* word, int index) {
  return word + QByteArray::number(index + 1);
}

QByteArray factoryKeyCodes(int) {
  QByteArray codes;
  for (int key = 1; key <= keyCount; ++key)
    codes += static_cast<char>(key);
  return codes;
}

QByteArray factoryDepartmentName(int index) {
  return numberedText("REPARTO ", index);
}

QByteArray factoryPlu(int index) {
  constexpr int departmentOffset = 31;
  return numberedText("ARTICOLO ", index).leftJustified(departmentOffset, '\0') +
         static_cast<char>(index % departmentCount + 1);
}

QByteArray factoryTopUpService(int index) {
  return static_cast<char>(index + 1) + numberedText("RICARICA ", index);
}

QByteArray factoryTelephone(int) {
  return "123456789";
}

QByteArray flagOnByDefault(int) {
  return "\1";
}

QByteArray flagOffByDefault(int) {
  return {};
}

struct Release {
  const char* family;
  const char* name;
};
constexpr std::array releases{Release{"BREVIX", "1.10I"}, Release{"BREVIX", "1.20I"},    Release{"BREVIX", "1.31I"},
                              Release{"BREVIX", "1.32I"}, Release{"BREVIX", "1.40I_03"}, Release{"ARVO", "1.00I"},
                              Release{"ARVO", "1.01I_01"}};

struct Row {
  const char* name;
  int length;
  int entryCount;
  QByteArray (*factoryValue)(int index);
  std::array<int, releases.size()> addresses;  // 0: the release has no such item
};

// clang-format off
constexpr Row rows[] = {
    //                          length entries                      1.10I    1.20I    1.31I    1.32I    1.40I_03 1.00I   1.01I_01
    {"Tastiera",                96,    1,   factoryKeyCodes,       {0x8000,  0x8040,  0x8100,  0x8180,  0x8200,  0x4000, 0x4080}},
    {"Reparti",                 48,    32,  factoryDepartmentName, {0xA000,  0xA100,  0xA200,  0xA300,  0xA400,  0x5000, 0x5100}},
    {"PLU",                     32,    250, factoryPlu,            {0x10000, 0x10200, 0x10400, 0x10600, 0x10800, 0x6000, 0x6200}},
    {"RighePerPaginaSlip",      2,     1,   flagOffByDefault,      {0x8F00,  0x8F10,  0x8F20,  0x8F30,  0x8F40,  0x4800, 0x4810}},
    {"LunghezzaGiornaleSlip",   1,     1,   flagOnByDefault,       {0x8F80}},
    {"NoStampaGiornale",        1,     1,   flagOnByDefault,       {0,       0x8F90,  0x8FA0,  0x8FB0,  0x8FC0}},
    {"AddMode",                 1,     1,   flagOnByDefault,       {0,       0x8FE5,  0x90A1,  0x90A1,  0x9191}},
    {"FlagCodiceFarmacia",      2,     1,   flagOnByDefault,       {0,       0x5C178, 0x5C1B8, 0x5C1B8, 0x5C24C}},
    {"FlagAbilitazioneServizi", 1,     1,   flagOnByDefault,       {0,       0,       0x90A3,  0x90A3,  0x9193}},
    {"nTelefono",               21,    1,   factoryTelephone,      {0,       0,       0x75D24, 0x75D24, 0x774F8}},
    {"FlagRestoRicariche",      1,     1,   flagOffByDefault,      {0,       0,       0x90A4,  0x90A4,  0x9194}},
    {"FlagPoint000",            1,     1,   flagOnByDefault,       {0,       0,       0x90A2,  0x90A2,  0x9192}},
    {"Servizio",                196,   90,  factoryTopUpService,   {0,       0,       0x7148C, 0x7148C, 0x72C60}},
    {"FlagCodiceBilancia",      2,     1,   flagOnByDefault,       {0,       0,       0x5C1BA, 0x5C1BA, 0x5C24E}},
};
// clang-format on

bool hasOnlyHexDigits(const QString& text) {
  static const QRegularExpression digits(QRegularExpression::anchoredPattern("[0-9A-Fa-f]*"));
  return digits.match(text).hasMatch();
}

qsizetype parseHexAddress(const QString& address) {
  return address.toLongLong(nullptr, 16);
}

}  // namespace

std::vector<Firmware> firmwareReleases(const QString& family) {
  std::vector<Firmware> result;
  for (std::size_t column = 0; column < releases.size(); ++column) {
    if (family != QLatin1StringView(releases[column].family))
      continue;
    result.push_back({family, releases[column].name, {}});
    for (const Row& row : rows) {
      if (row.addresses[column] != 0)
        result.back().items.push_back({row.name, row.addresses[column], row.length, row.entryCount, row.factoryValue});
    }
  }
  return result;
}

bool AddressSpace::fillWithFactoryValues(const QString& family, const QString& release) {
  for (const Firmware& firmware : firmwareReleases(family)) {
    if (firmware.release != release)
      continue;
    bytes_.fill('\xFF', memorySize);
    for (const Firmware::Item& item : firmware.items) {
      for (int index = 0; index < item.entryCount; ++index) {
        bytes_.replace(item.address + index * item.length, item.length,
                       item.factoryValue(index).leftJustified(item.length, '\0'));
      }
    }
    return true;
  }
  return false;
}

Result AddressSpace::checkRange(const QString& hexAddress, qsizetype byteCount) const {
  if (bytes_.isEmpty())
    return Missing;
  const bool isInside = hexAddress.size() == addressDigits && hasOnlyHexDigits(hexAddress) &&
                        parseHexAddress(hexAddress) + byteCount <= bytes_.size();
  return isInside ? Done : Refused;
}

Result AddressSpace::read(const QString& hexAddress, int byteCount, QString& hexData) const {
  const Result result = byteCount < 1 || byteCount > maxReadBytes ? Refused : checkRange(hexAddress, byteCount);
  if (result == Done)
    hexData = QString::fromLatin1(bytes_.mid(parseHexAddress(hexAddress), byteCount).toHex().toUpper());
  return result;
}

Result AddressSpace::write(const QString& hexAddress, const QString& hexData) {
  const qsizetype byteCount = hexData.size() / 2;
  const Result result =
      hexData.size() > maxWriteDigits || !hasOnlyHexDigits(hexData) ? Refused : checkRange(hexAddress, byteCount);
  if (result == Done)
    bytes_.replace(parseHexAddress(hexAddress), byteCount,
                   QByteArray::fromHex(hexData.first(2 * byteCount).toLatin1()));
  return result;
}

}  // namespace simulator
