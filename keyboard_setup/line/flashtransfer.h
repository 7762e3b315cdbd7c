#pragma once

#include <optional>

#include "keyboard_setup/line/posline.h"
#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/model/flashimage.h"

// Transfers the flash image to and from the keyboard, 32 bytes at a time. However a transfer ends, the program then
// tells the keyboard to leave its programming mode, is no longer busy, and leaves the line on or off as it was before.
namespace keyboard_setup {

struct TransferError {
  Message reason;
  std::optional<int> block = {};  // the address of the block at which writing stopped, if any
};

// Reads every block back to check it. The bytes that do not belong to the configuration stay as they are. If
// confirmDevices() refuses the attached devices, nothing is written, which is no error.
using ConfirmDevices = std::function<bool(const QByteArray& deviceCodes)>;
std::optional<TransferError> writeFlashConfiguration(PosLine& line, const FlashImage& image, Progress& progress,
                                                     const QString& operationName,
                                                     const ConfirmDevices& confirmDevices = {});

std::optional<TransferError> readFlash(PosLine& line, Readout& readout, Progress& progress,
                                       const QString& operationName);

}  // namespace keyboard_setup
