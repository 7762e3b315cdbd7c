#pragma once

#include <QStringList>

#include "configurator/core/session.h"
#include "configurator/receipt/items.h"

// The texts that explain the boxes of the receipt editors: tool tips, and the lines of the help list that an editor
// shows next to its boxes.
namespace configurator::receipt {

// rangeHint() tells which numbers are allowed, phraseLengthHint() how long a line of a message may be. Either returns
// an empty text if this limit is not known.
QString rangeHint(const Session& session, int min, const Value& value);
QString phraseLengthHint(const Session& session, const Layout& layout);

QStringList headerHelp(const Texts& texts, bool hasThreeFonts);
QStringList courtesyHelp(const Texts& texts, bool hasThreeFonts);
QStringList lotteryHelp(const Texts& texts, bool hasThreeFonts);

QStringList phraseHelp(const Session& session, const Layout& layout);
int phraseHelpRow(Role boxRole);  // the row of phraseHelp() that explains this box; -1: none does

}  // namespace configurator::receipt
