#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/items.h"

// A layout is stored on a register, in a configuration's files or on a pen drive. This place and the model decide which
// items of the layout are read and written, and which text, such as "LINEA 1", is stored instead of an empty line.
namespace configurator::receipt {

bool canReadItem(const Session& session, const Layout& layout, const Item& item);
bool hasWritableChange(const Session& session, const Layout& layout, const Item& item);

struct EmptyLineText {
  QString text{};              // empty: the line is written as it is
  bool shouldBeShown = false;  // the layout gets this text, too, so the user sees it
};
// If the item's text is empty, returns the text that is stored in its place, such as "LINEA 1".
EmptyLineText emptyLineTextFor(const Session& session, const Layout& layout, const Item& item);
bool standsForEmptyLine(const Session& session, const Layout& layout, const Item& item, const QString& text);

}  // namespace configurator::receipt
