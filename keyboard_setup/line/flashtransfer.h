#pragma once

#include <optional>

#include "keyboard_setup/line/posline.h"
#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/model/flashimage.h"

// Transfers the flash image to and from the keyboard, 32 bytes at a time. After each transfer, even a failed one, the
// program tells the keyboard to leave its programming mode, and leaves the port open or closed as it was before.
namespace keyboard_setup {

struct TransferError {
  Message reason;
  std::optional<int> address = {};  // the address of the block at which writing stopped, if any
};

// Decides whether the configuration may be written to a keyboard with these attached devices.
using ConfirmDevices = std::function<bool(const QByteArray& deviceCodes)>;
// Writes the configuration to the keyboard, and reads every block back to check it. Bytes of the keyboard's flash
// memory that do not belong to the configuration stay as they are. If confirmDevices() returns false, nothing is
// written, and this does not count as an error.
std::optional<TransferError> writeConfiguration(PosLine& line, const FlashImage& image, Progress& progress,
                                                const QString& operationName,
                                                const ConfirmDevices& confirmDevices = {});

std::optional<TransferError> readFlash(PosLine& line, Readout& readout, Progress& progress,
                                       const QString& operationName);

}  // namespace keyboard_setup
