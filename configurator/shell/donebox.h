#pragma once

#include "configurator/core/session.h"
#include "platform/boxes.h"

namespace configurator {

// That data were saved or restored. For a pen drive it adds that this concerns the work folder, not yet the drive.
inline void tellDone(const Session& session, Text done, Text onPenDrive) {
  const TestiLingua& texts = session.texts;
  if (session.FlagPenDrive && !session.ModalitaSuEcr)
    platform::boxes::information(texts[done] + "----> " + texts[onPenDrive] + "    ", "  PenDrive USB");
  else
    platform::boxes::information(texts[done]);
}

}  // namespace configurator
