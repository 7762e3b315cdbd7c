#include "configurator/receipt/items.h"

#include <algorithm>

#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

using enum Area;
using enum Role;
using Kind = ParameterKind;

// A series of parameters that hold one kind of value, such as the font, for the lines or messages of one area of the
// receipt. The parameter's identifier rises by 1 from line to line, and by messageStride from message to message.
struct ItemRange {
  Area area;
  Role role;
  Kind kind;
  int firstId;
  int messageCount;
  int lineCount;
  int messageStride = 1;
  int firstLine = 0;
  int firstIdInLongHeader = firstId;
};

// clang-format off
constexpr ItemRange itemRanges[] = {
    // area           role          kind          first messages lines next line long header
    {PreBill,         Description,  Kind::Text,   167,    1,     3},
    {PreBill,         Attribute,    Kind::Number, 526,    1,     3},
    {PreBill,         Font,         Kind::Number, 529,    1,     3},
    {PreBill,         Logo,         Kind::Number, 532,    1,     3},
    {PreBill,         Alignment,    Kind::Number, 535,    1,     3},
    {AdditionalLines, Description,  Kind::Text,   157,    1,     8,    1,   0,   89},
    {AdditionalLines, Logo,         Kind::Number, 483,    1,     8,    1,   0,  203},
    {AdditionalLines, Attribute,    Kind::Number, 493,    1,     8,    1,   0,  223},
    {AdditionalLines, Font,         Kind::Number, 503,    1,     8,    1,   0,  243},
    {AdditionalLines, Alignment,    Kind::Number, 513,    1,     8,    1,   0,  263},
    {Recycling,       Description,  Kind::Text,   148,    1,     6},
    {Promotion,       Description,  Kind::Text,     1,    1,     4},
    {Holidays,        Description,  Kind::Text,     9,    9,     1,    1,   0},
    {Holidays,        Description,  Kind::Text,    18,    9,     1,    1,   1},
    {Holidays,        Description,  Kind::Text,    27,    9,     1,    1,   2},
    {Holidays,        Description,  Kind::Text,    36,    9,     1,    1,   3},
    {Header,          Description,  Kind::Text,    82,    1,     7},
    {Courtesy,        Description,  Kind::Text,   102,    1,     6},
    {Holidays,        FirstDay,     Kind::Date,     1,    9,     1},
    {Holidays,        LastDay,      Kind::Date,    10,    9,     1},
    {Promotion,       Activation,   Kind::Flag,     1,    1,     1},
    {Holidays,        Activation,   Kind::Flag,     2,    9,     1},
    {Promotion,       Icon,         Kind::Number,   1,    1,     1},
    {Promotion,       PhraseKind,   Kind::Number,  18,    1,     1},
    {Promotion,       PhraseNumber, Kind::Number,  19,    1,     1},
    {Promotion,       Attribute,    Kind::Number,   2,    1,     4},
    {Promotion,       Font,         Kind::Number,  10,    1,     4},
    {Holidays,        Icon,         Kind::Number,  21,    9,     1},
    {Holidays,        Attribute,    Kind::Number,  30,    9,     1,    1,   0},
    {Holidays,        Font,         Kind::Number, 102,    9,     1,    1,   0},
    {Holidays,        Attribute,    Kind::Number,  39,    9,     1,    1,   1},
    {Holidays,        Font,         Kind::Number, 111,    9,     1,    1,   1},
    {Holidays,        Attribute,    Kind::Number,  48,    9,     1,    1,   2},
    {Holidays,        Font,         Kind::Number, 120,    9,     1,    1,   2},
    {Holidays,        Attribute,    Kind::Number,  57,    9,     1,    1,   3},
    {Holidays,        Font,         Kind::Number, 129,    9,     1,    1,   3},
    {Holidays,        PhraseKind,   Kind::Number, 174,    9,     1},
    {Holidays,        PhraseNumber, Kind::Number, 183,    9,     1},
    {Header,          Logo,         Kind::Number, 196,    1,     7},
    {Header,          Attribute,    Kind::Number, 216,    1,     7},
    {Header,          Font,         Kind::Number, 236,    1,     7},
    {Header,          Alignment,    Kind::Number, 256,    1,     7},
    {Courtesy,        MessageType,  Kind::Number, 357,    1,     1},
    {Courtesy,        Logo,         Kind::Number, 276,    1,     6},
    {Courtesy,        Attribute,    Kind::Number, 296,    1,     6},
    {Courtesy,        Font,         Kind::Number, 316,    1,     6},
    {Courtesy,        Alignment,    Kind::Number, 336,    1,     6},
    {Lottery,         Description,  Kind::Text,   123,    3,     5,    5},
    {Lottery,         Logo,         Kind::Number, 375,    3,     5,   20},
    {Lottery,         Alignment,    Kind::Number, 380,    3,     5,   20},
    {Lottery,         Attribute,    Kind::Number, 385,    3,     5,   20},
    {Lottery,         Font,         Kind::Number, 390,    3,     5,   20},
    {Lottery,         Activation,   Kind::Number, 370,    3,     1},
};
// clang-format on

Value& valueIn(PrintedLine& line, Role role) {
  switch (role) {
    case Logo:
      return line.logo;
    case Alignment:
      return line.alignment;
    case Attribute:
      return line.attribute;
    case Font:
      return line.font;
    default:
      return line.description;
  }
}

Value& valueIn(Phrase& phrase, Role role, int line) {
  switch (role) {
    case Activation:
      return phrase.activation;
    case Icon:
      return phrase.icon;
    case PhraseKind:
      return phrase.kind;
    case PhraseNumber:
      return phrase.number;
    default:
      return valueIn(phrase.lines.at(line), role);
  }
}

Value& valueIn(HolidayPhrase& holiday, Role role, int line) {
  if (role == FirstDay || role == LastDay)
    return role == FirstDay ? holiday.firstDay : holiday.lastDay;
  return valueIn(static_cast<Phrase&>(holiday), role, line);
}

Value& valueIn(LotteryMessage& message, Role role, int line) {
  return role == Activation ? message.activation : valueIn(message.lines.at(line), role);
}

Value& valueIn(Layout& layout, Area area, Role role, int message, int line) {
  switch (area) {
    case Header:
      return valueIn(layout.headerLines.at(line), role);
    case Courtesy:
      return role == MessageType ? layout.courtesyLines.front().messageType
                                 : valueIn(layout.courtesyLines.at(line), role);
    case Promotion:
      return valueIn(layout.promotion, role, line);
    case Holidays:
      return valueIn(layout.holidays.at(message), role, line);
    case Lottery:
      return valueIn(layout.lotteryMessages.at(message), role, line);
    case Recycling:
      return layout.recyclingLines.at(line);
    case AdditionalLines:
      return valueIn(layout.additionalLines.at(line), role);
    default:
      return valueIn(layout.preBillLines.at(line), role);
  }
}

// Returns how many lines of the range have its property, such as a font. The last line of a short header is the tax
// number. This line has only a text, so it does not count for any other property.
int lineCountIn(const ItemRange& range, const Layout& layout) {
  return range.area == Header && range.role != Description && !layout.hasLongHeader() ? Layout::taxNumberLineIndex
                                                                                      : range.lineCount;
}

bool isInTaxNumberLine(const Layout& layout, const Item& item) {
  return layout.hasShortHeader()
             ? item.area == Header && item.lineIndex == Layout::taxNumberLineIndex
             : item.area == AdditionalLines && item.lineIndex + 1 == std::ssize(layout.additionalLines);
}

std::vector<Item> headerAreaItems(Layout& layout, ParameterKind kind) {
  std::vector<Item> items;
  for (const Item& item : itemsOf(layout))
    if (item.kind == kind && (item.area == Header || item.area == AdditionalLines))
      items.push_back(item);
  return items;
}

}  // namespace

std::vector<Item> itemsOf(Layout& layout) {
  std::vector<Item> items;
  for (const ItemRange& range : itemRanges) {
    const int firstId = layout.hasShortHeader() ? range.firstId : range.firstIdInLongHeader;
    for (int messageIndex = 0; messageIndex < range.messageCount; ++messageIndex) {
      for (int offset = 0; offset < lineCountIn(range, layout); ++offset) {
        const int lineIndex = range.firstLine + offset;
        items.push_back({range.area, range.role, messageIndex, lineIndex, range.kind,
                         firstId + messageIndex * range.messageStride + offset,
                         valueIn(layout, range.area, range.role, messageIndex, lineIndex)});
      }
    }
  }
  return items;
}

SourceParameterIds headerSourceIds(ParameterKind kind, const QString& configurationLineCount,
                                   const QString& registerLineCount) {
  Layout configurationLayout, registerLayout;
  configurationLayout.receiptHeaderLineCount = configurationLineCount;
  registerLayout.receiptHeaderLineCount = registerLineCount;
  SourceParameterIds sourceIds;
  if (configurationLayout.hasShortHeader() == registerLayout.hasShortHeader())
    return sourceIds;
  const std::vector<Item> configurationItems = headerAreaItems(configurationLayout, kind);
  for (const Item& item : configurationItems)
    sourceIds[item.id] = notSent;
  for (const Item& registerItem : headerAreaItems(registerLayout, kind)) {
    const bool isTaxNumber = isInTaxNumberLine(registerLayout, registerItem);
    const auto sourceItem = std::ranges::find_if(configurationItems, [&](const Item& item) {
      const bool isSameLine =
          isTaxNumber || (item.area == registerItem.area && item.lineIndex == registerItem.lineIndex);
      return item.role == registerItem.role && isInTaxNumberLine(configurationLayout, item) == isTaxNumber &&
             isSameLine;
    });
    if (sourceItem != configurationItems.end())
      sourceIds[registerItem.id] = sourceItem->id;
    else
      sourceIds[registerItem.id] = isTaxNumber ? notSent : clearedValue;
  }
  return sourceIds;
}

std::vector<int> headerIdsWithoutTaxNumber(ParameterKind kind, const QString& receiptHeaderLineCount) {
  Layout layout;
  layout.receiptHeaderLineCount = receiptHeaderLineCount;
  std::vector<int> ids;
  for (const Item& item : headerAreaItems(layout, kind))
    if (!isInTaxNumberLine(layout, item))
      ids.push_back(item.id);
  return ids;
}

bool hasHeaderBesidesTaxNumber(ParameterStore& store, const QString& receiptHeaderLineCount) {
  Layout layout;
  layout.receiptHeaderLineCount = receiptHeaderLineCount;
  for (const Kind kind : {Kind::Text, Kind::Number})
    for (const Item& item : headerAreaItems(layout, kind))
      if ((item.isText() || item.role == Logo) && !isInTaxNumberLine(layout, item) &&
          !platform::trimBlanks(store.read(kind, item.id).value).remove(u'0').isEmpty())
        return true;
  return false;
}

bool hasChanges(Layout& layout) {
  return std::ranges::any_of(itemsOf(layout), [](const Item& item) { return item.value.isChanged(); });
}

}  // namespace configurator::receipt
