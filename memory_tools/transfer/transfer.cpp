#include "memory_tools/transfer/transfer.h"

#include <algorithm>

#include "platform/numbers.h"
#include "platform/program.h"

namespace memory_tools {
namespace {

constexpr int addressDigits = 8;
constexpr qint64 addressSpace = qint64{1} << 32;

struct Access {
  const char* command;
  int blockSize;
  int maxLength;
  int timeout;
};
constexpr Access readAccess{"13", 96, 32767, 12000};
constexpr Access writeAccess{"12", 48, 16383, 3000};

using ShowAddress = std::function<void(const QString& address)>;

struct Extent {
  quint32 address;
  int length;
};

std::optional<Extent> parseExtent(const Area& area, const Access& access) {
  if (area.address.isEmpty() || area.address.size() > addressDigits || !hasOnlyHexDigits(area.address))
    return {};
  const double length = platform::leadingNumber(area.length);
  if (area.length.isEmpty() || !area.length.front().isDigit() || length > access.maxLength)
    return {};
  const Extent extent{platform::leadingHex(area.address), platform::roundToInt32(length)};
  if (qint64{extent.address} + extent.length > addressSpace)
    return {};
  return extent;
}

common::Command memoryCommand(const Access& access, quint32 address) {
  return common::Command(access.command).add(platform::upperHex(address, addressDigits));
}

std::optional<QString> readBlockAsHex(devices::ParameterControl& control, quint32 address, int byteCount) {
  constexpr int dataField = 3;
  QByteArray reply;
  const QObject context;
  QObject::connect(&control, &devices::ParameterControl::answerReceived, &context,
                   [&reply](int, const QByteArray& answer) { reply = answer; });
  if (control.sendCommand(memoryCommand(readAccess, address).add(byteCount)) != 0)
    return {};
  const QString data = common::parseAnswer(reply)[dataField];
  if (data.size() != 2 * byteCount || !hasOnlyHexDigits(data))
    return {};
  return data;
}

std::optional<QString> readAreaAsHex(devices::ParameterControl& control, const Extent& extent,
                                     const ShowAddress& showAddress) {
  QString value;
  for (int offset = 0; offset < extent.length; offset += readAccess.blockSize) {
    showAddress(platform::upperHex(extent.address + offset));
    const auto block =
        readBlockAsHex(control, extent.address + offset, std::min(readAccess.blockSize, extent.length - offset));
    if (!block)
      return {};
    value += *block;
  }
  return value;
}

// Sends the value block by block. If the value does not fill the memory area, the remaining blocks are sent without
// data.
bool sendArea(devices::ParameterControl& control, const Extent& extent, const QString& value,
              const ShowAddress& showAddress) {
  const QString digits = value.left(2 * extent.length);
  int offset = 0;
  do {
    showAddress(platform::upperHex(extent.address + offset));
    if (control.sendCommand(memoryCommand(writeAccess, extent.address + offset)
                                .add(digits.mid(2 * offset, 2 * writeAccess.blockSize))) != 0)
      return false;
    offset += writeAccess.blockSize;
  } while (offset < extent.length);
  return true;
}

std::optional<std::vector<Item>> itemsForRegister(const MemoryFile& machines, const RegisterMemory& identity) {
  std::optional<std::vector<Item>> items;
  for (const RegisterMemory& memory : machines) {
    if (memory.family != identity.family || memory.release != identity.release)
      continue;
    if (!items)
      items.emplace();
    std::ranges::copy(memory.items, std::back_inserter(*items));
  }
  return items;
}

std::vector<Area*> areasOf(std::vector<Item>& items) {
  std::vector<Area*> areas;
  for (Item& item : items) {
    for (Area& area : item.areas)
      areas.push_back(&area);
  }
  return areas;
}

using TransferArea = std::function<bool(Area& area, const Extent& extent, const ShowAddress& showAddress)>;

// Transfers the areas one after the other. If one of them is malformed, nothing is transferred.
Outcome transferAreas(devices::ParameterControl& control, const Access& access, const std::vector<Area*>& areas,
                      const Progress& progress, const TransferArea& transferArea) {
  if (!std::ranges::all_of(areas, [&access](const Area* area) { return parseExtent(*area, access).has_value(); }))
    return Outcome::MalformedArea;
  control.setTimeout(platform::scaledTime(access.timeout));
  const int areaCount = static_cast<int>(areas.size());
  int areasDone = 0;
  const ShowAddress showAddress = [&](const QString& address) { progress(address, areasDone, areaCount); };
  for (Area* const area : areas) {
    if (!transferArea(*area, *parseExtent(*area, access), showAddress))
      return Outcome::LinkFailed;
    ++areasDone;
  }
  showAddress({});
  return Outcome::Done;
}

}  // namespace

Outcome downloadMemory(devices::ParameterControl& control, const MemoryFile& map, RegisterMemory& memory,
                       const Progress& progress) {
  const std::optional<std::vector<Item>> items = itemsForRegister(map, memory);
  if (!items)
    return Outcome::NoMatchingEntry;
  memory.items = *items;
  return transferAreas(control, readAccess, areasOf(memory.items), progress,
                       [&control](Area& area, const Extent& extent, const ShowAddress& showAddress) {
                         area.value = readAreaAsHex(control, extent, showAddress);
                         return area.value.has_value();
                       });
}

Outcome uploadMemory(devices::ParameterControl& control, const MemoryFile& imageFile, const RegisterMemory& identity,
                     const Progress& progress) {
  std::optional<std::vector<Item>> items = itemsForRegister(imageFile, identity);
  if (!items)
    return Outcome::NoMatchingEntry;
  const std::vector<Area*> areas = areasOf(*items);
  if (std::ranges::any_of(areas, [](const Area* area) { return area->value && !hasOnlyHexDigits(*area->value); }))
    return Outcome::MalformedArea;
  const auto write = [&control](Area& area, const Extent& extent, const ShowAddress& showAddress) {
    return !area.value || sendArea(control, extent, *area.value, showAddress);
  };
  const Outcome outcome = transferAreas(control, writeAccess, areas, progress, write);
  return outcome == Outcome::LinkFailed ? Outcome::HalfWritten : outcome;
}

}  // namespace memory_tools
