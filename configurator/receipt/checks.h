#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// What a frame's entries must be before they are applied. Each check tells the fault of every value that is wrong and
// is true when there is one. Until all is well they stay as they were typed; then every number gets its plain form, and
// a blank one what it counts as.
namespace configurator::receipt {

using Check = bool (*)(const Session& session, Layout& layout, int entry);

bool VERIFICADATILINEEINTESTAZIONE(const Session& session, Layout& layout, int entry);
bool VERIFICADATILINEECORTESIA(const Session& session, Layout& layout, int entry);
bool VERIFICADATILINEEINTESTAZIONEAGGIUNTIVE(const Session& session, Layout& layout, int);
bool VERIFICADATILINEEPRECONTO(const Session& session, Layout& layout, int);
bool VERIFICAMESSVARIABILI(const Session& session, Layout& layout, int entry);
bool VERIFICADATIFESTIVITA(const Session& session, Layout& layout, int entry);
bool checkRaee(const Session& session, Layout& layout, int);

inline constexpr int promotionEntry = -1;  // the promotional message, which shares frame and check with the holidays
FrasePromozionale& phraseOf(Layout& layout, int entry);

}  // namespace configurator::receipt
