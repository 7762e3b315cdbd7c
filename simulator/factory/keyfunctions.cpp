#include "simulator/factory/keyfunctions.h"

#include <algorithm>
#include <deque>

namespace simulator {
namespace {

struct KeyFunction {
  int code = 0;
  int parameter = 0;

  QString hexCode() const {
    return QStringLiteral("%1%2").arg(parameter, 2, 16, QChar(u'0')).arg(code, 2, 16, QChar(u'0')).toUpper();
  }
};

// How the keys of a group are arranged. Rows and columns are counted from 0, beginning at the top left corner.
struct KeyArrangement {
  int keyCount;
  int columnCount = 1;
  bool isNumberedFromRight = false;
  int padRow = -1, padColumn = 0;  // the place of the 7; row -1: there is no number pad
};
constexpr KeyArrangement keyArrangements[] = {
    {96, 16, true, 1, 10}, {48, 8, true, 1}, {42, 6, true, 1}, {24, 4, false, 1}};

constexpr int doubleZero = 28;
constexpr int padRowCount = 4, padColumnCount = 3;
constexpr int numberPad[padRowCount][padColumnCount] = {
    {'7', '8', '9'}, {'4', '5', '6'}, {'1', '2', '3'}, {'0', doubleZero, ','}};

// clang-format off
constexpr KeyFunction mainKeys[] = {
    {27}, {25}, {96},                                // clear, void, correction
    {149}, {84, 1}, {82, 1}, {86, 1}, {90, 1}, {80, 1},  // subtotal, credit, cheque, card, ticket, cash
};
constexpr KeyFunction shiftKeys[] = {
    {122}, {123}, {124}, {125}, {145},               // discounts, mark-ups, returned goods
    {97}, {105}, {99}, {100}, {102},                 // cancelled receipt, drawer, paid in, taken out, copy
    {154}, {155}, {94, 1}, {115, 1}, {115, 2}, {115, 3},  // receipt, invoice, currency, PLUs
};
// clang-format on

KeyArrangement keyArrangementOf(const KeyGroup& group) {
  const auto* const it = std::ranges::find(keyArrangements, group.count, &KeyArrangement::keyCount);
  return it == std::end(keyArrangements) ? KeyArrangement{group.count} : *it;
}

int numberPadFunction(const KeyArrangement& arrangement, int row, int column) {
  const int rowInPad = row - arrangement.padRow, columnInPad = column - arrangement.padColumn;
  const bool isInPad = arrangement.padRow >= 0 && rowInPad >= 0 && rowInPad < padRowCount && columnInPad >= 0 &&
                       columnInPad < padColumnCount;
  return isInPad ? numberPad[rowInPad][columnInPad] : 0;
}

QString takeNextHexCode(std::deque<KeyFunction>& functions) {
  if (functions.empty())
    return KeyFunction().hexCode();
  const KeyFunction next = functions.front();
  functions.pop_front();
  return next.hexCode();
}

}  // namespace

std::map<int, FactoryKey> factoryKeys(const std::vector<KeyGroup>& groups, int departmentCount) {
  std::deque<KeyFunction> mainFunctions(std::begin(mainKeys), std::end(mainKeys));
  std::deque<KeyFunction> shiftFunctions(std::begin(shiftKeys), std::end(shiftKeys));
  constexpr int departmentFunction = 113;
  for (int number = 1; number <= departmentCount; ++number)
    mainFunctions.push_back({departmentFunction, number});

  std::map<int, FactoryKey> keys;
  for (const KeyGroup& group : groups) {
    const KeyArrangement arrangement = keyArrangementOf(group);
    for (int index = 0; index < group.count; ++index) {
      const int row = index / arrangement.columnCount, column = index % arrangement.columnCount;
      const int keyNumber = group.first + row * arrangement.columnCount +
                            (arrangement.isNumberedFromRight ? arrangement.columnCount - 1 - column : column);
      if (std::ranges::count(group.missingKeys, keyNumber) != 0)
        continue;
      if (const KeyFunction padFunction{numberPadFunction(arrangement, row, column)}; padFunction.code != 0)
        keys[keyNumber] = {{padFunction.hexCode(), padFunction.hexCode()},
                           padFunction.code >= '0' && padFunction.code <= '9'};
      else
        keys[keyNumber] = {{takeNextHexCode(mainFunctions), takeNextHexCode(shiftFunctions)}};
    }
  }
  return keys;
}

}  // namespace simulator
