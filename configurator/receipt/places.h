#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/items.h"

// In what the register, a configuration's files and a pen drive differ: which items they keep for a model, and what
// stands there for an empty line.
namespace configurator::receipt {

bool isRead(const Session& session, const Layout& layout, const Item& item);
bool isWritten(const Session& session, const Layout& layout, const Item& item);  // never what nobody has changed

struct Placeholder {
  QString text{};       // empty: the line is written as it is
  bool isKept = false;  // the layout has these words from then on
};
Placeholder placeholderFor(const Session& session, const Layout& layout, const Item& item);
bool isPlaceholder(const Session& session, const Layout& layout, const Item& item, const QString& text);

}  // namespace configurator::receipt
