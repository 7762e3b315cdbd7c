#include "simulator/factory/keyfunctions.h"

#include <algorithm>
#include <deque>

namespace simulator {
namespace {

struct KeyFunction {
  int function = 0;
  int parameter = 0;

  QString hexCode() const {
    return QStringLiteral("%1%2").arg(parameter, 2, 16, QChar(u'0')).arg(function, 2, 16, QChar(u'0')).toUpper();
  }
};

// How the keys of a group are arranged. Rows and columns are counted from 0, beginning at the top left corner.
struct Board {
  int keys;
  int columns = 1;
  bool numberedFromRight = false;
  int padRow = -1, padColumn = 0;  // the place of the 7; row -1: there is no number pad
};
constexpr Board boards[] = {{96, 16, true, 1, 10}, {48, 8, true, 1}, {42, 6, true, 1}, {24, 4, false, 1}};

constexpr int doubleZero = 28;
constexpr int padRows = 4, padColumns = 3;
constexpr int numberPad[padRows][padColumns] = {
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

Board keyArrangementOf(const KeyGroup& group) {
  const auto* const found = std::ranges::find(boards, group.count, &Board::keys);
  return found == std::end(boards) ? Board{group.count} : *found;
}

int numberPadFunction(const Board& board, int boardRow, int boardColumn) {
  const int down = boardRow - board.padRow, across = boardColumn - board.padColumn;
  const bool within = board.padRow >= 0 && down >= 0 && down < padRows && across >= 0 && across < padColumns;
  return within ? numberPad[down][across] : 0;
}

QString takeNextHexCode(std::deque<KeyFunction>& functions) {
  if (functions.empty())
    return KeyFunction().hexCode();
  const KeyFunction next = functions.front();
  functions.pop_front();
  return next.hexCode();
}

}  // namespace

std::map<int, FactoryKey> factoryKeys(const std::vector<KeyGroup>& groups, int departments) {
  std::deque<KeyFunction> normal(std::begin(mainKeys), std::end(mainKeys));
  std::deque<KeyFunction> shifted(std::begin(shiftKeys), std::end(shiftKeys));
  constexpr int department = 113;
  for (int number = 1; number <= departments; ++number)
    normal.push_back({department, number});

  std::map<int, FactoryKey> keys;
  for (const KeyGroup& group : groups) {
    const Board board = keyArrangementOf(group);
    for (int place = 0; place < group.count; ++place) {
      const int row = place / board.columns, column = place % board.columns;
      const int key =
          group.first + row * board.columns + (board.numberedFromRight ? board.columns - 1 - column : column);
      if (std::ranges::count(group.missing, key) != 0)
        continue;
      if (const KeyFunction onPad{numberPadFunction(board, row, column)}; onPad.function != 0)
        keys[key] = {{onPad.hexCode(), onPad.hexCode()}, onPad.function >= '0' && onPad.function <= '9'};
      else
        keys[key] = {{takeNextHexCode(normal), takeNextHexCode(shifted)}};
    }
  }
  return keys;
}

}  // namespace simulator
