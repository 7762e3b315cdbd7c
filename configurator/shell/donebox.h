#pragma once

#include "configurator/core/session.h"
#include "platform/boxes.h"

namespace configurator {

// Tells the user that data were saved or changes were undone. For a pen drive the message adds that this concerns
// the work folder.
inline void showDone(const Session& session, Text message, Text penDriveHint) {
  const Texts& texts = session.texts;
  if (session.isOnPenDrive())
    platform::boxes::information(texts[message] + "----> " + texts[penDriveHint] + "    ", "  PenDrive USB");
  else
    platform::boxes::information(texts[message]);
}

inline void showSaved(const Session& session) {
  constexpr auto saved = Text{728};
  constexpr auto toWorkFolder = Text{1158};
  showDone(session, saved, toWorkFolder);
}

inline void showChangesUndone(const Session& session) {
  constexpr auto changesUndone = Text{739};
  constexpr auto fromWorkFolder = Text{1159};
  showDone(session, changesUndone, fromWorkFolder);
}

}  // namespace configurator
