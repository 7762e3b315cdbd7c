#pragma once

#include <QImage>
#include <utility>
#include <vector>

// The pictures of the receipt window. Those that are shipped as files serve several languages, so they have hardly any
// words.
namespace configurator::receipt {

inline constexpr const char* receiptPictureFile = "Scontrino.bmp";

// Where things lie on the picture of the receipt.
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
