#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// What a frame's entries must be before they are applied. Each check marks every value that is wrong and is true when
// there is one. A blank number becomes "0"; once all is well, every number is in its plain form.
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
