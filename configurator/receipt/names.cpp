#include "configurator/receipt/names.h"

#include <algorithm>

#include "configurator/core/datawords.h"
#include "platform/numbers.h"

namespace configurator::receipt {
namespace {

using enum Area;

constexpr auto promotionalMessage = Text{314};
constexpr auto recyclingValue = Text{295};
constexpr auto recyclingGeneral = Text{294};
constexpr auto additionalLines = Text{272};
constexpr auto preBillHeader = Text{274};
constexpr auto lineWord = Text{291};
constexpr std::array holidayNames{Text{1096}, Text{1097}, Text{1098}, Text{1099}, Text{1100},
                                  Text{1101}, Text{1102}, Text{1103}, Text{1104}};
constexpr std::array lotteryNames{Text{280}, Text{281}, Text{282}};

constexpr std::pair<Role, Text> captions[] = {
    {Role::Description, Text{149}},  {Role::Logo, Text{285}},     {Role::Alignment, Text{286}},
    {Role::Attribute, Text{284}},    {Role::Font, Text{287}},     {Role::MessageType, Text{306}},
    {Role::Activation, Text{290}},   {Role::Icon, Text{309}},     {Role::PhraseKind, Text{302}},
    {Role::PhraseNumber, Text{308}}, {Role::FirstDay, Text{299}}, {Role::LastDay, Text{300}},
};
static_assert(std::size(captions) == static_cast<std::size_t>(Role::Count), "each role has a caption");

QString lineOrMessageName(const Texts& texts, const Item& item) {
  if (item.area == Header || item.area == Courtesy)
    return nameOf(texts, item.area, item.lineIndex);
  if (item.area == Recycling)
    return nameOf(texts, Recycling, item.lineIndex / Layout::recyclingGroupSize) + ", " +
           lineName(texts, item.lineIndex % Layout::recyclingGroupSize);
  const QString messageName = nameOf(texts, item.area, item.messageIndex);
  return item.belongsToLine() ? messageName + ", " + lineName(texts, item.lineIndex) : messageName;
}

}  // namespace

Text captionOf(Role role) {
  return std::ranges::find(captions, role, &std::pair<Role, Text>::first)->second;
}

QString nameOf(const Texts& texts, Area area, int entryIndex) {
  switch (area) {
    case Header:
      return texts[words::headerLine] + platform::withLeadingBlank(entryIndex + 1);
    case Courtesy:
      return texts[words::courtesyLine] + platform::withLeadingBlank(entryIndex + 1);
    case Promotion:
      return texts[promotionalMessage];
    case Holidays:
      return texts.trimmed(holidayNames.at(entryIndex));
    case Lottery:
      return texts.trimmed(lotteryNames.at(entryIndex));
    case Recycling:
      return texts[entryIndex == 0 ? recyclingValue : recyclingGeneral];
    case AdditionalLines:
      return texts[additionalLines];
    default:
      return texts[preBillHeader];
  }
}

QString lineName(const Texts& texts, int lineIndex) {
  return texts[lineWord] + QString::number(lineIndex + 1);
}

QString nameOf(const Texts& texts, const Item& item) {
  return lineOrMessageName(texts, item) + texts[colon] + texts.trimmed(captionOf(item.role));
}

}  // namespace configurator::receipt
