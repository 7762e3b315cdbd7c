#include "simulator/memory/additionalplu.h"

#include <cmath>

#include "common/models.h"

namespace simulator {
namespace {

constexpr int readCommand = 1713;
constexpr int writeCommand = 1719;
constexpr int ean13 = 1;

// clang-format off
constexpr struct {
  const char* description;
  int price, department;
} articles[] = {
    {"ACQUA NAT. 1,5 L",   45,  2}, {"ARANCIATA 1,5 L", 135,  2}, {"BIRRA 66 CL",      129,  2}, {"VINO ROSSO 1 L",  349,  2},
    {"SPAGHETTI 500 G",   115,  1}, {"PENNE 500 G",     115,  1}, {"RISO 1 KG",        279,  1}, {"FARINA 00 1 KG",   89,  1},
    {"ZUCCHERO 1 KG",     139,  1}, {"SALE FINO 1 KG",   39,  1}, {"OLIO EXTRAV. 1 L", 899,  1}, {"PASSATA 700 G",   149,  1},
    {"TONNO 3 X 80 G",    399,  1}, {"CAFFE' 250 G",    425,  1}, {"BISCOTTI 350 G",   219,  3}, {"GRISSINI 125 G",   99,  3},
    {"LATTE INTERO 1 L",  159,  6}, {"BURRO 250 G",     289,  6}, {"MOZZARELLA",       109,  6}, {"YOGURT 2 X 125 G", 95,  6},
    {"PISELLI 450 G",     199,  7}, {"SAPONE LIQUIDO",  179,  9}, {"DENTIFRICIO",      229,  9}, {"DETERSIVO PIATTI", 165, 10},
    {"SACCHETTO",           5, 11}, {"PILE STILO X 4",  450, 24}, {"LAMPADINA LED",    590, 24}, {"ACCENDINO",       100, 25},
    {"QUADERNO A4",       180, 27}, {"PENNA A SFERA",    80, 27}, {"CARTOLINA",         60, 30}, {"OMBRELLO",       1250, 32},
};
// clang-format on

QString withCheckDigit(const QString& digits) {
  int sum = 0;
  for (qsizetype index = 0; index < digits.size(); ++index)
    sum += digits[index].digitValue() * (index % 2 == 0 ? 1 : 3);
  return digits + QString::number((10 - sum % 10) % 10);
}

}  // namespace

std::optional<AdditionalPlu> AdditionalPlu::withFactoryContent(const QString& model) {
  const bool hasFixedFormat = common::modelHas(model, common::FixedPluFormat);
  if (!common::modelHas(model, common::AdditionalPlu))
    return {};
  AdditionalPlu database;
  database.formatResultCode_ = hasFixedFormat ? 0 : 1;
  database.formatId = hasFixedFormat ? QString() : QStringLiteral("ALIMENTARI  v. 1.0");
  std::ranges::copy(std::array{2, 18, 1, 8, 32}, database.sizes.begin());
  for (const std::size_t index : {10, 32}) {  // the first counter of each period: digits of its value and its quantity
    database.sizes[index] = 10;
    database.sizes[index + 1] = 6;
  }
  qint64 number = 800'100'000'000;
  for (const auto& [description, price, department] : articles)
    database.pluList[{ean13, withCheckDigit(QString::number(++number))}] = {description, price, department};
  return database;
}

int AdditionalPlu::execute(const QStringList& call, QStringList& results) {
  if (call.first() == u"ReadInfo") {
    results += formatId;
    for (const int number : sizes)
      results += QString::number(number);
    return Done;
  }
  if (call.first() == u"Format")
    return format(call);
  if (call.first() != u"ExecuteCommand")
    return Missing;
  const Key key{call.value(2).toInt(), call.value(3)};
  switch (call.value(1).toInt()) {
    case readCommand:
      return read(call.value(7) == u"1" ? pluList.find(key) : pluList.upper_bound(lastKey_), results);
    case writeCommand:
      return write(key, call.value(4), call.value(5), call.value(6).toInt());
    default:
      return Missing;
  }
}

int AdditionalPlu::format(const QStringList& call) {
  std::vector<int> numbers;
  for (const QString& text : call.mid(2))
    numbers.push_back(text.toInt());
  const auto isInRange = [&](Number number, int min, int max) {
    return numbers[number] >= min && numbers[number] <= max;
  };
  if (numbers.size() != NumberCount || !isInRange(Decimals, 0, 2) || !isInRange(DescriptionLength, 1, 24) ||
      !isInRange(PriceLength, 1, 12))
    return Refused;
  formatId = call[1];
  sizes = std::move(numbers);
  pluList.clear();
  return formatResultCode_;
}

Result AdditionalPlu::read(std::map<Key, Plu>::const_iterator it, QStringList& results) {
  if (it == pluList.end()) {
    lastKey_ = {};
    return CodeMissing;
  }
  lastKey_ = it->first;
  const Plu& plu = it->second;
  const int decimals = sizes[Decimals];
  QString price = QString::number(plu.price).rightJustified(decimals + 1, u'0');
  if (decimals > 0)
    price.insert(price.size() - decimals, QChar(decimalSeparator));
  results = {QString::number(lastKey_.first) + u'-' + lastKey_.second, plu.description, price,
             QString::number(plu.department)};
  return Done;
}

Result AdditionalPlu::write(const Key& key, const QString& description, const QString& price, int department) {
  bool isNumber = false;
  const double units = std::round(price.toDouble(&isNumber) * std::pow(10, sizes[Decimals]));
  const bool isValid = isNumber && units >= 0 && units < std::pow(10, sizes[PriceLength]) && !key.second.isEmpty() &&
                       description.size() <= sizes[DescriptionLength] && department >= 0 &&
                       department <= sizes[DepartmentCount];
  if (!isValid || sizes[DescriptionLength] == 0)
    return Refused;
  pluList[key] = {description, static_cast<qint64>(units), department};
  return Done;
}

}  // namespace simulator
