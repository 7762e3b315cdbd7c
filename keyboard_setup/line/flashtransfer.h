#pragma once

#include <optional>

#include "keyboard_setup/line/posline.h"
#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/model/flashimage.h"

// Transfers the flash image to and from the keyboard, 32 bytes at a time. However a transfer ends, the keyboard has
// been told to leave its programming mode, the program is no longer busy, and the line is on or off as it was before.
namespace keyboard_setup {

struct TransferError {
  Message reason;
  std::optional<int> block = {};  // the address of the block at which writing stopped, if any
};

// Writes the configuration in the image to the keyboard, and reads every block back to check it. The other bytes of the
// flash stay as they are. confirmDevices() can refuse the attached devices: nothing is written then, and no error is
// returned.
using ConfirmDevices = std::function<bool(const QByteArray& deviceCodes)>;
std::optional<TransferError> writeFlashConfiguration(PosLine& line, const FlashImage& image, Progress& progress,
                                                     const QString& operationName,
                                                     const ConfirmDevices& confirmDevices = {});

std::optional<TransferError> readFlash(PosLine& line, Readout& readout, Progress& progress,
                                       const QString& operationName);

}  // namespace keyboard_setup
