#include "simulator/factory/keyfunctions.h"

#include <vector>

namespace simulator {
namespace {

struct KeyFunction {
  int function;
  int parameter = 0;
};

// clang-format off
constexpr KeyFunction mainKeys[] = {
    {27}, {25}, {96},                                // clear, void, correction
    {55}, {56}, {57}, {52}, {53}, {54}, {49}, {50}, {51}, {48}, {28}, {44},  // 7 to 9, 4 to 6, 1 to 3, 0, 00, decimal sign
    {149}, {84, 1}, {82, 1}, {86, 1}, {90, 1}, {80, 1},  // subtotal, credit, cheque, card, ticket, cash
};
constexpr KeyFunction shiftKeys[] = {
    {122}, {123}, {124}, {125}, {145},               // discounts, mark-ups, returned goods
    {97}, {105}, {99}, {100}, {102},                 // cancelled receipt, drawer, paid in, taken out, copy
    {154}, {155}, {94, 1}, {115, 1}, {115, 2}, {115, 3},  // receipt, invoice, currency, PLUs
};
// clang-format on

}  // namespace

QString factoryKeys(int layer, int departments) {
  std::vector<KeyFunction> keys(layer == 1 ? std::begin(mainKeys) : std::begin(shiftKeys),
                                layer == 1 ? std::end(mainKeys) : std::end(shiftKeys));
  constexpr int department = 113;
  for (int number = 1; layer == 1 && number <= departments; ++number)
    keys.push_back({department, number});
  QString text;
  for (const KeyFunction& key : keys)
    text += QStringLiteral("%1%2").arg(key.parameter, 2, 16, QChar(u'0')).arg(key.function, 2, 16, QChar(u'0'));
  return text.toUpper();
}

}  // namespace simulator
