#pragma once

#include <QStringList>

#include "configurator/core/session.h"
#include "configurator/receipt/items.h"

// The words that explain a frame's boxes: tool tips, and the lists beside them.
namespace configurator::receipt {

// Empty when the limit is not known.
QString rangeHint(const Session& session, int lowest, const Value& limit);
QString phraseLineHint(const Session& session, const Layout& layout);

QStringList SostituisciP1(const Texts& texts, bool threeFonts);  // for a header line
QStringList SostituisciP2(const Texts& texts, bool threeFonts);  // for a courtesy line
QStringList SostituisciP3(const Texts& texts, bool threeFonts);  // for a variable message

QStringList phraseHelp(const Session& session, const Layout& layout);
int phraseHelpRow(Role role);  // where it speaks of that box

}  // namespace configurator::receipt
