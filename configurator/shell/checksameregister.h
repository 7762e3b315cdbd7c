#pragma once

#include "configurator/core/link.h"
#include "configurator/core/resultcode.h"
#include "platform/boxes.h"

namespace configurator {

// Returns whether the linked register is still connected and answers. If not, tells the user why. During the check, an
// object of the class `Waiting`, such as WaitScope, shows the user that he must wait.
template <typename Waiting, typename Window>
bool checkSameRegister(Session& session, Window& window) {
  constexpr auto errorPrefix = Text{529};
  int code = 0;
  {
    const Waiting waiting(window);
    code = session.link().checkSameRegister();
  }
  if (code != 0)
    platform::boxes::critical(resultText(session, errorPrefix, code));
  return code == 0;
}

}  // namespace configurator
