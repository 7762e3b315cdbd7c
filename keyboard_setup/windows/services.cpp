#include "keyboard_setup/windows/services.h"

namespace keyboard_setup {
namespace {

constexpr auto communicationsTitle = Message{104};
constexpr auto wizardHasLine = Message{118};
constexpr auto noUsableLine = Message{119};

}  // namespace

int Services::selectableLineNumber(int preferredNumber) {
  if (isSelectable(preferredNumber))
    return preferredNumber;
  for (int lineNumber = 1; lineNumber <= lineCount; ++lineNumber) {
    if (isSelectable(lineNumber))
      return lineNumber;
  }
  return 0;
}

bool Services::checkLine(int lineNumber) {
  const bool isUsable = lineNumber != wizardLineNumber && isSelectable(lineNumber);
  if (!isUsable)
    showLineUnavailable(lineNumber);
  return isUsable;
}

void Services::showLineUnavailable(int lineNumber) const {
  const bool isWizardLine = lineNumber > 0 && lineNumber == wizardLineNumber;
  messages.show(communicationsTitle, isWizardLine ? wizardHasLine : noUsableLine, Messages::Icon::Warning);
}

}  // namespace keyboard_setup
