#pragma once

#include <QImage>
#include <QRectF>
#include <vector>

#include "configurator/keyboard/classic/keyboards.h"

// The pictures of the keyboards, and where their keys lie, for the legends and buttons that point at them.
namespace configurator::classic {

// A key of the PC keyboard, by the register's order of them, on a drawing whose plain keys have the given size.
QRectF pcKeyRect(int index, QSizeF plainKey);
QSize pcKeyboardSize(QSizeF plainKey);
void drawPcKeyboard(QPainter& painter, QSizeF plainKey, const std::vector<int>& marked = {});

// What a key of a printer's PC keyboard does.
struct Legend {
  int key;
  QString caption;
};
std::vector<Legend> pcLegends(const Texts& texts, const Keyboard& keyboard);
inline constexpr QSizeF picturedKey(40, 38);

QImage pictureOf(const Keyboard& keyboard);  // as it is shipped

}  // namespace configurator::classic
