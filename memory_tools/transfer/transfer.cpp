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
  int blockBytes;
  int longestArea;
  int timeout;
};
constexpr Access reading{"13", 96, 32767, 12000};
constexpr Access writing{"12", 48, 16383, 3000};

using ShowAddress = std::function<void(const QString& address)>;

struct Extent {
  quint32 address;
  int length;
};

std::optional<Extent> parseExtent(const Area& area, const Access& access) {
  if (area.address.isEmpty() || area.address.size() > addressDigits || !hasOnlyHexDigits(area.address))
    return {};
  const double length = platform::leadingNumber(area.length);
  if (area.length.isEmpty() || !area.length.front().isDigit() || length > access.longestArea)
    return {};
  const Extent extent{platform::leadingHex(area.address), platform::roundToInt32(length)};
  if (qint64{extent.address} + extent.length > addressSpace)
    return {};
  return extent;
}

common::Command request(const Access& access, quint32 address) {
  return common::Command(access.command).add(platform::upperHex(address, addressDigits));
}

std::optional<QString> readBlockAsHex(devices::ParameterControl& link, quint32 address, int byteCount) {
  constexpr int dataField = 3;
  QByteArray reply;
  const QObject listener;
  QObject::connect(&link, &devices::ParameterControl::replied, &listener,
                   [&reply](int, const QByteArray& answer) { reply = answer; });
  if (link.sendAnyCommand(request(reading, address).add(byteCount)) != 0)
    return {};
  const QString data = common::parseAnswer(reply)[dataField];
  if (data.size() != 2 * byteCount || !hasOnlyHexDigits(data))
    return {};
  return data;
}

std::optional<QString> readAreaAsHex(devices::ParameterControl& link, const Extent& extent, const ShowAddress& show) {
  QString value;
  for (int done = 0; done < extent.length; done += reading.blockBytes) {
    show(platform::upperHex(extent.address + done));
    const auto block = readBlockAsHex(link, extent.address + done, std::min(reading.blockBytes, extent.length - done));
    if (!block)
      return {};
    value += *block;
  }
  return value;
}

// Sends the value block by block. If the value does not fill the memory area, the remaining blocks are sent without
// data.
bool sendArea(devices::ParameterControl& link, const Extent& extent, const QString& value, const ShowAddress& show) {
  const QString digits = value.left(2 * extent.length);
  int done = 0;
  do {
    show(platform::upperHex(extent.address + done));
    if (link.sendAnyCommand(
            request(writing, extent.address + done).add(digits.mid(2 * done, 2 * writing.blockBytes))) != 0)
      return false;
    done += writing.blockBytes;
  } while (done < extent.length);
  return true;
}

std::optional<std::vector<Item>> itemsFor(const Machines& file, const Machine& connected) {
  std::optional<std::vector<Item>> items;
  for (const Machine& machine : file) {
    if (machine.family != connected.family || machine.release != connected.release)
      continue;
    if (!items)
      items.emplace();
    std::ranges::copy(machine.items, std::back_inserter(*items));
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

using TransferArea = std::function<bool(Area& area, const Extent& extent, const ShowAddress& show)>;

// Transfers nothing if one of the areas is malformed.
Outcome transferAreas(devices::ParameterControl& link, const Access& access, const std::vector<Area*>& areas,
                      const Progress& progress, const TransferArea& transferArea) {
  if (!std::ranges::all_of(areas, [&access](const Area* area) { return parseExtent(*area, access).has_value(); }))
    return Outcome::MalformedArea;
  link.setTimeout(platform::scaledTime(access.timeout));
  const int count = static_cast<int>(areas.size());
  int done = 0;
  const ShowAddress show = [&](const QString& address) { progress(address, done, count); };
  for (Area* const area : areas) {
    if (!transferArea(*area, *parseExtent(*area, access), show))
      return Outcome::LinkFailed;
    ++done;
  }
  show({});
  return Outcome::Done;
}

}  // namespace

Outcome downloadMemoryFromRegister(devices::ParameterControl& link, const Machines& map, Machine& image,
                                   const Progress& progress) {
  const std::optional<std::vector<Item>> items = itemsFor(map, image);
  if (!items)
    return Outcome::NoEntry;
  image.items = *items;
  return transferAreas(link, reading, areasOf(image.items), progress,
                       [&link](Area& area, const Extent& extent, const ShowAddress& show) {
                         area.value = readAreaAsHex(link, extent, show);
                         return area.value.has_value();
                       });
}

Outcome uploadMemoryToRegister(devices::ParameterControl& link, const Machines& file, const Machine& connected,
                               const Progress& progress) {
  std::optional<std::vector<Item>> items = itemsFor(file, connected);
  if (!items)
    return Outcome::NoEntry;
  const std::vector<Area*> areas = areasOf(*items);
  if (std::ranges::any_of(areas, [](const Area* area) { return area->value && !hasOnlyHexDigits(*area->value); }))
    return Outcome::MalformedArea;
  const auto write = [&link](Area& area, const Extent& extent, const ShowAddress& show) {
    return !area.value || sendArea(link, extent, *area.value, show);
  };
  const Outcome outcome = transferAreas(link, writing, areas, progress, write);
  return outcome == Outcome::LinkFailed ? Outcome::HalfWritten : outcome;
}

}  // namespace memory_tools
