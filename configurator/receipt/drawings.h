#pragma once

#include <QImage>
#include <utility>
#include <vector>

// Draws the pictures of the receipt window. Some of them are drawn during the build and shipped as files. These
// pictures have hardly any words, because each file serves several languages.
namespace configurator::receipt {

inline constexpr const char* receiptPictureFile = "Scontrino.bmp";

// The size of the receipt's picture, and where its parts lie.
namespace slip {
inline constexpr QSize size(236, 500);
QRect headerLineRect(int lineIndex);
QRect saleRect();
QRect promotionRect();
QRect courtesyLineRect(int lineIndex);
}  // namespace slip

QImage receiptPicture(bool withItalianNames);
QImage twoFontHelpPicture(bool withMessageType);

std::vector<std::pair<QString, QImage>> drawShippedPictures();  // with the names of their files

}  // namespace configurator::receipt
