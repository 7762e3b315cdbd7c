#include "keyboard_setup/windows/services.h"

namespace keyboard_setup {
namespace {

constexpr auto communicationsTitle = Message{104};
constexpr auto wizardHasLine = Message{118};
constexpr auto noLine = Message{119};

}  // namespace

int Services::usableLine(int preferred) {
  if (isUsable(preferred))
    return preferred;
  for (int number = 1; number <= lineCount; ++number) {
    if (isUsable(number))
      return number;
  }
  return 0;
}

bool Services::requireLine(int number) {
  const bool usable = number != wizardLine && isUsable(number);
  if (!usable)
    sayNoLine(number);
  return usable;
}

void Services::sayNoLine(int number) const {
  const bool isTaken = number > 0 && number == wizardLine;
  messages.show(communicationsTitle, isTaken ? wizardHasLine : noLine, Messages::Icon::Exclamation);
}

}  // namespace keyboard_setup
