#pragma once

#include <QStringList>

#include "configurator/core/session.h"
#include "configurator/receipt/items.h"

// The words that explain an editor's boxes: tool tips, and the lists beside them.
namespace configurator::receipt {

// Both return an empty text if the limit is not known.
QString rangeHint(const Session& session, int lowest, const Value& limit);
QString phraseLineHint(const Session& session, const Layout& layout);

QStringList headerHelp(const Texts& texts, bool threeFonts);
QStringList courtesyHelp(const Texts& texts, bool threeFonts);
QStringList lotteryHelp(const Texts& texts, bool threeFonts);

QStringList phraseHelp(const Session& session, const Layout& layout);
int phraseHelpRow(Role role);  // the row of phraseHelp() that explains this box; -1: none

}  // namespace configurator::receipt
