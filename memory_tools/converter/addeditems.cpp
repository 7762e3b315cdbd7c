#include "memory_tools/converter/addeditems.h"

#include <algorithm>
#include <array>

#include "memory_tools/converter/values.h"
#include "platform/numbers.h"

namespace memory_tools {
namespace {

QString zeros(int byteCount) {
  return QString(2 * byteCount, u'0');
}

QString topUpServiceRecord(int index) {
  constexpr int servicesPerGroup = 10;
  const QString name = hexText("0001") + zeros(1) + hexText("SERVIZIO" + twoDigits(index + 1)) + zeros(15);
  const QString transaction = hexText("N.TRANS. ############") + zeros(4);
  const QString traffic = hexText("n ####### DI TRAFFICO") + zeros(4);
  return hexByte(index + 1) + name + transaction.repeated(2) + traffic.repeated(2) + zeros(6) +
         hexByte(TopUp::firstReservedDepartment + index / servicesPerGroup) + "0001" + zeros(56);
}

template <int Bytes>
QString zerosForEntry(int) {
  return zeros(Bytes);
}

QString enabledFlagForEntry(int) {
  return hexByte(1);
}

QString defaultTelephoneForEntry(int) {
  return defaultTelephoneInHex();
}

constexpr std::array<QStringView, 4> targetReleases{u"1.20I", u"1.31I", u"1.32I", u"1.40I_03"};

struct Addition {
  QStringView name;
  QStringView
      blockingItemName;  // nothing is added if the image has this item; the items of the top-up service come together
  std::array<int, targetReleases.size()> addresses;  // 0: the release lacks the item
  int entryCount;
  QString (*value)(int index);
};

// clang-format off
constexpr Addition brevixAdditions[] = {
    {u"AddMode",                 u"AddMode",            {0x8FE5,  0x90A1,  0x90A1,  0x9191},  1,  zerosForEntry<1>},
    {u"FlagCodiceFarmacia",      u"FlagCodiceFarmacia", {0x5C178, 0x5C1B8, 0x5C1B8, 0x5C24C}, 1,  zerosForEntry<2>},
    {u"FlagAbilitazioneServizi", u"Servizio",           {0,       0x90A3,  0x90A3,  0x9193},  1,  zerosForEntry<1>},
    {u"nTelefono",               u"Servizio",           {0,       0x75D24, 0x75D24, 0x774F8}, 1,  defaultTelephoneForEntry},
    {u"FlagRestoRicariche",      u"Servizio",           {0,       0x90A4,  0x90A4,  0x9194},  1,  enabledFlagForEntry},
    {u"FlagPoint000",            u"Servizio",           {0,       0x90A2,  0x90A2,  0x9192},  1,  zerosForEntry<1>},
    {u"Servizio",                u"Servizio",           {0,       0x7148C, 0x7148C, 0x72C60}, 90, topUpServiceRecord},
    {u"FlagCodiceBilancia",      u"FlagCodiceBilancia", {0,       0x5C1BA, 0x5C1BA, 0x5C24E}, 1,  zerosForEntry<2>},
};
// clang-format on

Item makeItem(const Addition& addition, int address) {
  Item item{addition.name.toString()};
  for (int index = 0; index < addition.entryCount; ++index) {
    const QString value = addition.value(index);
    const int length = static_cast<int>(value.size() / 2);
    item.areas.push_back({platform::upperHex(address + index * length), QString::number(length), value});
  }
  return item;
}

}  // namespace

std::vector<Item> addedItems(const RegisterMemory& memory, const QString& targetRelease) {
  const auto column = std::ranges::find(targetReleases, QStringView(targetRelease));
  if (memory.family != brevix || column == targetReleases.end())
    return {};
  std::vector<Item> items;
  for (const Addition& addition : brevixAdditions) {
    const int address = addition.addresses[column - targetReleases.begin()];
    const auto matches = [&addition](const Item& item) { return item.name == addition.blockingItemName; };
    if (address != 0 && std::ranges::none_of(memory.items, matches))
      items.push_back(makeItem(addition, address));
  }
  return items;
}

}  // namespace memory_tools
