#pragma once

#include "keyboard_setup/model/failure.h"

// The program's texts that tests wait for; others have their names in failure.h and posline.h.
namespace keyboard_setup {

inline constexpr auto wizardHasLine = Message{118};
inline constexpr auto noUsableLine = Message{119};

inline constexpr auto keepPartialSetup = Message{201};
inline constexpr auto saveChanges = Message{202};
inline constexpr auto loseChanges = Message{203};
inline constexpr auto deleteWholeChain = Message{204};
inline constexpr auto deleteChangedModule = Message{205};
inline constexpr auto restoreDefaultKeys = Message{250};

inline constexpr auto communicationError = Message{220};
inline constexpr auto keyboardNotReady = Message{221};
inline constexpr auto keyboardFaulty = Message{222};
inline constexpr auto linkLost = Message{226};
inline constexpr auto commandRejected = Message{227};
inline constexpr auto commandInvalid = Message{228};
inline constexpr auto commandOutOfSequence = Message{229};

inline constexpr auto flashNotRead = Message{231};
inline constexpr auto flashDiffers = Message{232};
inline constexpr auto nothingVerified = Message{233};
inline constexpr auto firstDifferenceAt = Message{234};
inline constexpr auto noDifference = Message{235};
inline constexpr auto modulesDiffer = Message{236};
inline constexpr auto flashWritten = Message{240};
inline constexpr auto flashNotWritten = Message{241};
inline constexpr auto writingStoppedAt = Message{242};
inline constexpr auto readBackDiffers = Message{243};
inline constexpr auto writeAnyway = Message{245};
inline constexpr auto nothingReadYet = Message{246};
inline constexpr auto fileImpliesKeyLock = Message{247};
inline constexpr auto fileImpliesSwitchOn = Message{248};
inline constexpr auto modulesLeftSetup = Message{249};

}  // namespace keyboard_setup
