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
  for (int number = 1; number <= lineCount; ++number) {
    if (isSelectable(number))
      return number;
  }
  return 0;
}

bool Services::checkLineOrWarn(int number) {
  const bool usable = number != wizardLine && isSelectable(number);
  if (!usable)
    showLineUnavailable(number);
  return usable;
}

void Services::showLineUnavailable(int number) const {
  const bool isTaken = number > 0 && number == wizardLine;
  messages.show(communicationsTitle, isTaken ? wizardHasLine : noLine, Messages::Icon::Exclamation);
}

}  // namespace keyboard_setup
