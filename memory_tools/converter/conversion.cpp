#include "memory_tools/converter/conversion.h"

#include <QStringList>
#include <algorithm>

#include "memory_tools/converter/addeditems.h"

namespace memory_tools {
namespace {

struct Context {
  const RegisterMemory& memory;
  const RegisterMemory& target;
  const TopUp& topUp;
  int convertedDepartmentCount = 0;  // how many have been converted so far
};

using Value = std::optional<QString>;

Value unchanged(const QString& value, Context&) {
  return value;
}

Value convertKeysToFirmware131Or101(const QString& value, Context& context) {
  return keyCodesForFirmware131Or101(value, context.memory.family);
}

Value convertKeysFromFirmware131To140(const QString& value, Context&) {
  return keyCodesForFirmware140(value);
}

Value convertKeysToFirmware140(const QString& value, Context& context) {
  const Value intermediateCodes = convertKeysToFirmware131Or101(value, context);
  return intermediateCodes ? convertKeysFromFirmware131To140(*intermediateCodes, context) : Value();
}

Value replaceZeroSlipLines(const QString& value, Context&) {
  return value == u"0000" ? QStringLiteral("0014") : value;
}

Value convertDepartment(const QString& value, Context& context) {
  const int number = ++context.convertedDepartmentCount;
  return context.topUp.enabled && number >= TopUp::firstReservedDepartment ? defaultTopUpDepartmentInHex(number)
                                                                           : value;
}

Value convertDepartmentOfPlu(const QString& value, Context& context) {
  return withSubstituteDepartment(value, context.topUp);
}

enum class Areas { First, All };

// How an item of a memory image is converted to another firmware release. The first rule that fits the item is used. An
// empty list fits every release, and an empty item name fits every item.
struct Rule {
  QString family;
  QStringList targetReleases;
  QStringList sourceReleases;
  QString itemName;
  Areas areas;
  Value (*convert)(const QString& value, Context& context);

  bool appliesTo(const QString& imageFamily, const QString& targetRelease) const {
    return family == imageFamily && (targetReleases.isEmpty() || targetReleases.contains(targetRelease));
  }
};

const QStringList any;
const QStringList beforeTopUp{"1.10I", "1.20I"};
const QStringList firstTopUp{"1.31I", "1.32I"};
const QStringList laterTopUp{"1.40I_03"};
const QStringList withTopUp = firstTopUp + laterTopUp;

// clang-format off
const Rule rules[] = {
    {arvo,   {"1.01I_01"}, {"1.00I"},  "Tastiera",           Areas::First, convertKeysToFirmware131Or101},
    {arvo,   {"1.01I_01"}, any,        "Tastiera",           Areas::First, unchanged},
    {arvo,   {"1.01I_01"}, any,        {},                   Areas::All,   unchanged},
    {brevix, laterTopUp,   firstTopUp, "Tastiera",           Areas::First, convertKeysFromFirmware131To140},
    {brevix, laterTopUp,   firstTopUp, {},                   Areas::All,   unchanged},
    {brevix, laterTopUp,   any,        "Tastiera",           Areas::First, convertKeysToFirmware140},
    {brevix, firstTopUp,   firstTopUp, "Tastiera",           Areas::First, unchanged},
    {brevix, firstTopUp,   any,        "Tastiera",           Areas::First, convertKeysToFirmware131Or101},
    {brevix, withTopUp,    any,        "RighePerPaginaSlip", Areas::First, replaceZeroSlipLines},
    {brevix, withTopUp,    any,        "Reparti",            Areas::All,   convertDepartment},
    {brevix, withTopUp,    any,        "PLU",                Areas::All,   convertDepartmentOfPlu},
    {brevix, any,          any,        {},                   Areas::All,   unchanged},
};
// clang-format on

const Rule* ruleFor(const Context& context, const QString& itemName) {
  const Rule* const match = std::ranges::find_if(rules, [&](const Rule& rule) {
    return rule.appliesTo(context.memory.family, context.target.release) &&
           (rule.itemName.isEmpty() || rule.itemName == itemName) &&
           (rule.sourceReleases.isEmpty() || rule.sourceReleases.contains(context.memory.release));
  });
  return match == std::end(rules) ? nullptr : match;
}

QString newerItemName(const QString& family, const QString& oldName) {
  return family == brevix && oldName == u"LunghezzaGiornaleSlip" ? QStringLiteral("NoStampaGiornale") : oldName;
}

std::optional<Item> convertItem(const Item& sourceItem, const Item& targetItem, Context& context) {
  const Rule* const rule = ruleFor(context, targetItem.name);
  if (rule == nullptr || sourceItem.areas.size() < targetItem.areas.size())
    return {};
  Item item{targetItem.name};
  for (std::size_t index = 0; index < targetItem.areas.size(); ++index) {
    const Value& oldValue = sourceItem.areas[index].value;
    const Value newValue = oldValue ? rule->convert(*oldValue, context) : Value();
    if (!newValue)
      return {};
    item.areas.push_back({targetItem.areas[index].address, targetItem.areas[index].length, newValue});
    if (rule->areas == Areas::First)
      break;
  }
  return item;
}

}  // namespace

bool hasConversionRules(const QString& family, const QString& targetRelease) {
  return std::ranges::any_of(rules, [&](const Rule& rule) { return rule.appliesTo(family, targetRelease); });
}

bool addsTopUpService(const RegisterMemory& memory, const QString& targetRelease) {
  return memory.family == brevix && beforeTopUp.contains(memory.release) && withTopUp.contains(targetRelease);
}

std::variant<RegisterMemory, InvalidItem> convertImageToRelease(const RegisterMemory& memory,
                                                                const RegisterMemory& target, const TopUp& topUp) {
  Context context{memory, target, topUp};
  RegisterMemory result{memory.family, target.release};
  for (const Item& sourceItem : memory.items) {
    const auto targetItem = std::ranges::find(target.items, newerItemName(memory.family, sourceItem.name), &Item::name);
    if (sourceItem.name.isEmpty() || targetItem == target.items.end())
      continue;
    const std::optional<Item> item = convertItem(sourceItem, *targetItem, context);
    if (!item)
      return InvalidItem{sourceItem.name};
    result.items.push_back(*item);
  }
  std::ranges::copy(addedItems(memory, target.release), std::back_inserter(result.items));
  return result;
}

}  // namespace memory_tools
