#include "configurator/keyboard/classic/drawings.h"
#include "configurator/core/datawords.h"

#include <QPainter>
#include <algorithm>

namespace configurator::classic {
namespace {

struct KeyCap {
  const char* name;
  double column, row;  // in widths and heights of a normal key
  double width = 1, height = 1;
};

// clang-format off
constexpr KeyCap pcKeys[] = {
    {"Esc", 0, 0}, {"F1", 2, 0}, {"F2", 3, 0}, {"F3", 4, 0}, {"F4", 5, 0}, {"F5", 6.5, 0}, {"F6", 7.5, 0},
    {"F7", 8.5, 0}, {"F8", 9.5, 0}, {"F9", 11, 0}, {"F10", 12, 0}, {"F11", 13, 0}, {"F12", 14, 0}, {"Prt", 15.25, 0},
    {"Scr", 16.25, 0}, {"Brk", 17.25, 0},
    {"\\", 0, 1}, {"1", 1, 1}, {"2", 2, 1}, {"3", 3, 1}, {"4", 4, 1}, {"5", 5, 1}, {"6", 6, 1}, {"7", 7, 1},
    {"8", 8, 1}, {"9", 9, 1}, {"0", 10, 1}, {"'", 11, 1}, {"ì", 12, 1}, {"ù", 12.75, 3}, {"←", 13, 1, 2},
    {"Ins", 15.25, 1}, {"Hom", 16.25, 1}, {"PgU", 17.25, 1}, {"Num", 18.5, 1}, {"/", 19.5, 1}, {"*", 20.5, 1},
    {"-", 21.5, 1},
    {"Tab", 0, 2, 1.5}, {"Q", 1.5, 2}, {"W", 2.5, 2}, {"E", 3.5, 2}, {"R", 4.5, 2}, {"T", 5.5, 2}, {"Y", 6.5, 2},
    {"U", 7.5, 2}, {"I", 8.5, 2}, {"O", 9.5, 2}, {"P", 10.5, 2}, {"è", 11.5, 2}, {"+", 12.5, 2}, {"Del", 15.25, 2},
    {"End", 16.25, 2}, {"PgD", 17.25, 2}, {"7", 18.5, 2}, {"8", 19.5, 2}, {"9", 20.5, 2},
    {"Caps", 0, 3, 1.75}, {"A", 1.75, 3}, {"S", 2.75, 3}, {"D", 3.75, 3}, {"F", 4.75, 3}, {"G", 5.75, 3},
    {"H", 6.75, 3}, {"J", 7.75, 3}, {"K", 8.75, 3}, {"L", 9.75, 3}, {"ò", 10.75, 3}, {"à", 11.75, 3},
    {"Enter", 13.75, 2, 1.25, 2}, {"4", 18.5, 3}, {"5", 19.5, 3}, {"6", 20.5, 3}, {"+", 21.5, 2, 1, 2},
    {"Shift", 0, 4, 1.25}, {"<", 1.25, 4}, {"Z", 2.25, 4}, {"X", 3.25, 4}, {"C", 4.25, 4}, {"V", 5.25, 4},
    {"B", 6.25, 4}, {"N", 7.25, 4}, {"M", 8.25, 4}, {",", 9.25, 4}, {".", 10.25, 4}, {"-", 11.25, 4},
    {"Shift", 12.25, 4, 2.75}, {"↑", 16.25, 4}, {"1", 18.5, 4}, {"2", 19.5, 4}, {"3", 20.5, 4},
    {"Ctrl", 0, 5, 1.25}, {"Sys", 1.25, 5, 1.25}, {"Alt", 2.5, 5, 1.25}, {"", 3.75, 5, 6.25}, {"AltGr", 10, 5, 1.25},
    {"Sys", 11.25, 5, 1.25}, {"Menu", 12.5, 5, 1.25}, {"Ctrl", 13.75, 5, 1.25}, {"←", 15.25, 5}, {"↓", 16.25, 5},
    {"→", 17.25, 5}, {"0", 18.5, 5, 2}, {".", 20.5, 5}, {"Ent", 21.5, 4, 1, 2},
};
// clang-format on
constexpr QSizeF pcGridSize(22.5, 6);
constexpr double functionRowGap = 0.25;
constexpr double margin = 8;

// A key of a PC keyboard that is connected to a fiscal printer, and the function that the key has on the printer.
struct PcFunction {
  int key;
  Text name;
  const char* fixedName = nullptr;
  bool isOnExtraKey = false;  // not on the first printers
};
constexpr int firstDepartmentKey = 1, departmentKeyCount = 5;
constexpr int firstPriceKey = 9, priceKeyCount = 2, maxPriceKeyCount = 4;
// The keys that have a function. The keys for departments and prices are missing, because the constants above describe
// them. LegendPicture draws a vertical line from each key to the name of its function: upwards from the upper half of
// the keyboard, downwards from the lower half. So no two of these keys in the same half may lie exactly one above the
// other: their lines would coincide.
constexpr PcFunction pcFunctions[] = {
    {13, Text{360}},                 // PLU
    {14, {}, "EAN"},                 // bar codes
    {15, {}, "C39"},                 //
    {35, Text{345}},                 // subtotal
    {36, Text{347}},                 // mark-up
    {37, Text{346}},                 // discount
    {58, Text{353}},                 // cancelled receipt
    {76, Text{354}},                 // returned goods
    {77, Text{357}},                 // drawer
    {78, Text{356}},                 // paid in
    {79, Text{355}},                 // paid out
    {80, Text{352}},                 // void
    {65, Text{220}, nullptr, true},  // operator
    {83, Text{364}, nullptr, true},  // chip card
    {66, Text{365}, nullptr, true},  // currency
    {84, Text{358}},                 // invoice
    {67, Text{359}},                 // bill
    {85, Text{363}},                 // customer
    {99, Text{362}},                 // uncollected amounts
    {100, Text{351}},                // cards
    {101, Text{132}},                // tickets
    {102, Text{361}},                // credit
    {103, Text{350}},                // cheques
    {104, Text{349}},                // cash
};

// The keys of the VELMORA 120, row by row from the top left. Only the last three keys can be programmed.
constexpr int velmora120ColumnCount = 6;
constexpr const char* velmora120Keys[] = {
    "Carta", "ApCas",  "Vers.", "Prel.", "Reso",  "Storno",  //
    "Shift", "Plu",    "X",     "R1",    "R5",    "Corr.",   //
    "7",     "8",      "9",     "R2",    "R6",    "%",       //
    "4",     "5",      "6",     "R3",    "R7",    "Cred",    //
    "1",     "2",      "3",     "R4",    "R8",    "Ass.",    //
    "0",     "00",     ",",     "CL",    "SUBT.", "Cont",    //
    "Rep",   "Ticket", "C.C.",  "F1",    "F2",    "F3",
};
constexpr int velmora120RowCount = std::size(velmora120Keys) / velmora120ColumnCount;
constexpr QSizeF velmora120KeySize(70, 60);

void drawHousing(QPainter& painter, QSize size) {
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QColor(0xbc, 0xc4, 0xcf));
  painter.setBrush(QColor(0xe4, 0xe8, 0xee));
  painter.drawRoundedRect(QRectF(QPointF(), size).adjusted(0.5, 0.5, -0.5, -0.5), 8, 8);
}

void drawKeyCap(QPainter& painter, const QRectF& rect, const char* name, bool isMarked, int alignment) {
  const QRectF cap = QRectF(rect.toRect()).adjusted(1.5, 1.5, -1.5, -1.5);
  painter.setPen(isMarked ? QColor(0x25, 0x63, 0xc9) : QColor(0xa9, 0xb2, 0xc0));
  painter.setBrush(isMarked ? QColor(0xd6, 0xe4, 0xfa) : QColor(Qt::white));
  painter.drawRoundedRect(cap, 4, 4);
  painter.setPen(QColor(0x3c, 0x46, 0x55));
  painter.drawText(cap.adjusted(0, 2, 0, -2), alignment, QString::fromUtf8(name));
}

void useFont(QPainter& painter, int pixelSize) {
  QFont font;
  font.setFamilies({"Arial", "Liberation Sans"});
  font.setPixelSize(pixelSize);
  font.setStyleStrategy(QFont::NoSubpixelAntialias);
  painter.setFont(font);
}

QSize withMargin(QSizeF size) {
  return (size + QSizeF(2 * margin, 2 * margin)).toSize();
}

QImage blankPicture(QSize size) {
  QImage image(size, QImage::Format_RGB32);
  image.fill(Qt::white);
  return image;
}

QImage drawVelmora120Keyboard(int programmableKeyCount) {
  QImage image = blankPicture(
      withMargin({velmora120ColumnCount * velmora120KeySize.width(), velmora120RowCount * velmora120KeySize.height()}));
  QPainter painter(&image);
  useFont(painter, 15);
  drawHousing(painter, image.size());
  constexpr int count = std::size(velmora120Keys);
  for (int index = 0; index < count; ++index) {
    const QPointF corner(margin + index % velmora120ColumnCount * velmora120KeySize.width(),
                         margin + index / velmora120ColumnCount * velmora120KeySize.height());
    drawKeyCap(painter, {corner, velmora120KeySize}, velmora120Keys[index], index >= count - programmableKeyCount,
               Qt::AlignCenter);
  }
  return image;
}

}  // namespace

QRectF pcKeyRect(int index, QSizeF normalKeySize) {
  const KeyCap& key = pcKeys[index];
  const double row = key.row > 0 ? key.row + functionRowGap : 0;
  return {margin + key.column * normalKeySize.width(), margin + row * normalKeySize.height(),
          key.width * normalKeySize.width(), key.height * normalKeySize.height()};
}

QSize pcKeyboardSize(QSizeF normalKeySize) {
  return withMargin(
      {pcGridSize.width() * normalKeySize.width(), (pcGridSize.height() + functionRowGap) * normalKeySize.height()});
}

void drawPcKeyboard(QPainter& painter, QSizeF normalKeySize, const std::vector<int>& markedKeys) {
  useFont(painter, 11);
  drawHousing(painter, pcKeyboardSize(normalKeySize));
  // Without marked keys, the drawing is for the window for permission levels. That window puts a button on the lower
  // part of each key, so the key's name moves to the top.
  const int alignment = markedKeys.empty() ? Qt::AlignHCenter | Qt::AlignTop : Qt::AlignCenter;
  for (int index = 0; index < std::ssize(pcKeys); ++index)
    drawKeyCap(painter, pcKeyRect(index, normalKeySize), pcKeys[index].name, std::ranges::count(markedKeys, index) != 0,
               alignment);
}

std::vector<Legend> pcLegends(const Texts& texts, const Keyboard& keyboard) {
  const bool hasExtraPcKeys = keyboard.has(Keyboard::ExtraPcKeys);
  const auto withNumber = [&texts](Text name, int number) { return texts[name] + QString::number(number); };
  std::vector<Legend> legends;
  for (int index = 0; index < departmentKeyCount; ++index)
    legends.push_back({firstDepartmentKey + index, withNumber(words::department, index + 1) + " / " +
                                                       withNumber(words::department, index + 1 + departmentKeyCount)});
  for (int index = 0; index < (hasExtraPcKeys ? maxPriceKeyCount : priceKeyCount); ++index)
    legends.push_back({firstPriceKey + index,
                       withNumber(words::price, index + 1) + " / " + withNumber(words::priceLevel, index + 1)});
  for (const PcFunction& function : pcFunctions)
    if (hasExtraPcKeys || !function.isOnExtraKey)
      legends.push_back(
          {function.key, function.fixedName != nullptr ? QString(function.fixedName) : texts.trimmed(function.name)});
  return legends;
}

QImage drawKeyboardPicture(const Keyboard& keyboard) {
  if (!keyboard.has(Keyboard::Printer))
    return drawVelmora120Keyboard(keyboard.groups.front()->keyCount);
  std::vector<int> markedKeys;
  for (const Legend& legend : pcLegends(Texts(), keyboard))
    markedKeys.push_back(legend.key);
  QImage image = blankPicture(pcKeyboardSize(pictureKeySize));
  QPainter painter(&image);
  drawPcKeyboard(painter, pictureKeySize, markedKeys);
  return image;
}

}  // namespace configurator::classic
