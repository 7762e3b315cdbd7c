#pragma once

#include <optional>

#include "keyboard_setup/line/posline.h"
#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/model/flashimage.h"

// The flash image on its way to the keyboard and back, 32 bytes at a time. However a transfer ends, the keyboard has
// been told to leave its programming mode, the program is no longer busy and the line is as it was found.
namespace keyboard_setup {

struct TransferError {
  Message reason;
  std::optional<int> block = {};  // the address of the one that was being written
};

// Writes the configuration and reads every block back; the keyboard's own bytes stay. Nothing is written, and that is
// no error, when the devices that are attached are not the right ones.
using RightDevices = std::function<bool(const QByteArray& deviceCodes)>;
std::optional<TransferError> writeFlash(PosLine& line, const Image& image, Progress& progress, const QString& name,
                                        const RightDevices& areRight = {});

std::optional<TransferError> readFlash(PosLine& line, Readout& readout, Progress& progress, const QString& name);

}  // namespace keyboard_setup
