#pragma once

#include <QImage>
#include <QRectF>
#include <vector>

#include "configurator/keyboard/classic/keyboards.h"

// Draws keyboards, and tells where the keys of a PC keyboard lie, so that legends and buttons can be placed beside or
// on the keys.
namespace configurator::classic {

// Where a key of the PC keyboard lies in the drawing. Keys are counted from 0 in the register's order.
QRectF pcKeyRect(int index, QSizeF normalKeySize);
QSize pcKeyboardSize(QSizeF normalKeySize);
void drawPcKeyboard(QPainter& painter, QSizeF normalKeySize, const std::vector<int>& markedKeys = {});

// An entry in the legend for a PC keyboard that is connected to a fiscal printer: a key and the name of its function.
struct Legend {
  int key;
  QString caption;
};
std::vector<Legend> pcLegends(const Texts& texts, const Keyboard& keyboard);
inline constexpr QSizeF pictureKeySize(40, 38);

QImage drawKeyboardPicture(const Keyboard& keyboard);  // for the picture file that is shipped with the program

}  // namespace configurator::classic
