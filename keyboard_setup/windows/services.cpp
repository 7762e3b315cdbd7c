#include "keyboard_setup/windows/services.h"

namespace keyboard_setup {
namespace {

constexpr auto communicationsTitle = Message{104};
constexpr auto wizardHasLine = Message{118};
constexpr auto noLine = Message{119};

}  // namespace

int Services::selectableLine(int preferred) {
  if (isSelectable(preferred))
    return preferred;
  for (int comNumber = 1; comNumber <= lineCount; ++comNumber) {
    if (isSelectable(comNumber))
      return comNumber;
  }
  return 0;
}

bool Services::checkLine(int comNumber) {
  const bool usable = comNumber != wizardLine && isSelectable(comNumber);
  if (!usable)
    showLineUnavailable(comNumber);
  return usable;
}

void Services::showLineUnavailable(int comNumber) const {
  const bool isTaken = comNumber > 0 && comNumber == wizardLine;
  messages.show(communicationsTitle, isTaken ? wizardHasLine : noLine, Messages::Icon::Exclamation);
}

}  // namespace keyboard_setup
