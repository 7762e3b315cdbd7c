#pragma once

#include "configurator/core/texts.h"
#include "configurator/receipt/items.h"

// The names under which the user knows the parts of a layout.
namespace configurator::receipt {

Text captionOf(Role role);
QString nameOf(const Texts& texts, Area area, int entryIndex = 0);  // "Linea Intestazione 3", "S. Natale"
QString lineName(const Texts& texts, int lineIndex);                // "Linea 1" for 0
QString nameOf(const Texts& texts, const Item& item);               // "S. Natale, Linea 2: Attributo"

}  // namespace configurator::receipt
