#include "keyboard_setup/windows/desk.h"

namespace keyboard_setup {
namespace {

constexpr auto communicationsTitle = Message{104};
constexpr auto noLine = Message{119};

}  // namespace

int Desk::usableLine(int preferred) {
  if (isUsable(preferred))
    return preferred;
  for (int number = 1; number <= lineCount; ++number) {
    if (isUsable(number))
      return number;
  }
  return 0;
}

bool Desk::requireLine(int number) {
  const bool usable = isUsable(number);
  if (!usable)
    sayNoLine();
  return usable;
}

void Desk::sayNoLine() const {
  messages.ShowMessage(communicationsTitle, noLine, Messages::Icon::Exclamation);
}

}  // namespace keyboard_setup
