#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/items.h"

// Tells how a register, a configuration's files and a pen drive differ in storing a layout: which items of the layout
// they have for a model, and which text they store in place of an empty line.
namespace configurator::receipt {

bool shouldRead(const Session& session, const Layout& layout, const Item& item);
bool shouldWrite(const Session& session, const Layout& layout, const Item& item);  // false for an unchanged item

struct Placeholder {
  QString text{};        // empty: the line is written as it is
  bool isShown = false;  // the layout gets this text, too, so the user sees it
};
Placeholder placeholderFor(const Session& session, const Layout& layout, const Item& item);
bool isPlaceholder(const Session& session, const Layout& layout, const Item& item, const QString& text);

}  // namespace configurator::receipt
