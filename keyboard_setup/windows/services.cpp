#include "keyboard_setup/windows/services.h"

namespace keyboard_setup {
namespace {

constexpr auto communicationsTitle = Message{104};
constexpr auto wizardHasLine = Message{118};
constexpr auto noUsableLine = Message{119};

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
  const bool isUsable = comNumber != wizardLine && isSelectable(comNumber);
  if (!isUsable)
    showLineUnavailable(comNumber);
  return isUsable;
}

void Services::showLineUnavailable(int comNumber) const {
  const bool isWizardLine = comNumber > 0 && comNumber == wizardLine;
  messages.show(communicationsTitle, isWizardLine ? wizardHasLine : noUsableLine, Messages::Icon::Warning);
}

}  // namespace keyboard_setup
