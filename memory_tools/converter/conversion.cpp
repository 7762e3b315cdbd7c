#include "memory_tools/converter/conversion.h"

#include <QStringList>
#include <algorithm>

#include "memory_tools/converter/addeditems.h"

namespace memory_tools {
namespace {

struct Run {
  const Machine& image;
  const Machine& target;
  const TopUp& topUp;
  int departments = 0;  // how many have been converted so far
};

using Value = std::optional<QString>;

Value unchanged(const QString& value, Run&) {
  return value;
}

Value convertKeysToFirmware131Or101(const QString& value, Run& run) {
  return keyCodesForFirmware131Or101(value, run.image.family);
}

Value convertKeysFromFirmware131To140(const QString& value, Run&) {
  return keyCodesForFirmware140(value);
}

Value convertKeysToFirmware140(const QString& value, Run& run) {
  const Value between = convertKeysToFirmware131Or101(value, run);
  return between ? convertKeysFromFirmware131To140(*between, run) : Value();
}

Value replaceZeroSlipLines(const QString& value, Run&) {
  return value == u"0000" ? QStringLiteral("0014") : value;
}

Value convertDepartment(const QString& value, Run& run) {
  const int number = ++run.departments;
  return run.topUp.enabled && number >= TopUp::firstDepartment ? defaultTopUpDepartmentInHex(number) : value;
}

Value convertDepartmentOfPlu(const QString& value, Run& run) {
  return withSubstituteDepartment(value, run.topUp);
}

enum class Areas { First, All };

// How an item of a memory image is converted to another firmware release. The first rule that fits the item is used. An
// empty list fits every release, and an empty item name fits every item.
struct Rule {
  QString family;
  QStringList targets;
  QStringList sources;
  QString item;
  Areas areas;
  Value (*convert)(const QString& value, Run& run);

  bool appliesTo(const QString& ofFamily, const QString& targetRelease) const {
    return family == ofFamily && (targets.isEmpty() || targets.contains(targetRelease));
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

const Rule* ruleFor(const Run& run, const QString& item) {
  const Rule* const found = std::ranges::find_if(rules, [&](const Rule& rule) {
    return rule.appliesTo(run.image.family, run.target.release) && (rule.item.isEmpty() || rule.item == item) &&
           (rule.sources.isEmpty() || rule.sources.contains(run.image.release));
  });
  return found == std::end(rules) ? nullptr : found;
}

QString newerItemName(const QString& family, const QString& formerName) {
  return family == brevix && formerName == u"LunghezzaGiornaleSlip" ? QStringLiteral("NoStampaGiornale") : formerName;
}

std::optional<Item> convertItem(const Item& source, const Item& targetItem, Run& run) {
  const Rule* const rule = ruleFor(run, targetItem.name);
  if (rule == nullptr || source.areas.size() < targetItem.areas.size())
    return {};
  Item item{targetItem.name};
  for (std::size_t index = 0; index < targetItem.areas.size(); ++index) {
    const Value& former = source.areas[index].value;
    const Value value = former ? rule->convert(*former, run) : Value();
    if (!value)
      return {};
    item.areas.push_back({targetItem.areas[index].address, targetItem.areas[index].length, value});
    if (rule->areas == Areas::First)
      break;
  }
  return item;
}

}  // namespace

bool hasRules(const QString& family, const QString& targetRelease) {
  return std::ranges::any_of(rules, [&](const Rule& rule) { return rule.appliesTo(family, targetRelease); });
}

bool addsTopUpService(const Machine& image, const QString& targetRelease) {
  return image.family == brevix && beforeTopUp.contains(image.release) && withTopUp.contains(targetRelease);
}

std::variant<Machine, UnfitItem> convertImageToRelease(const Machine& image, const Machine& target,
                                                       const TopUp& topUp) {
  Run run{image, target, topUp};
  Machine result{image.family, target.release};
  for (const Item& source : image.items) {
    const auto targetItem = std::ranges::find(target.items, newerItemName(image.family, source.name), &Item::name);
    if (source.name.isEmpty() || targetItem == target.items.end())
      continue;
    const std::optional<Item> item = convertItem(source, *targetItem, run);
    if (!item)
      return UnfitItem{source.name};
    result.items.push_back(*item);
  }
  std::ranges::copy(addedItems(image, target.release), std::back_inserter(result.items));
  return result;
}

}  // namespace memory_tools
