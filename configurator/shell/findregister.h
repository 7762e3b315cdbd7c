#pragma once

#include "configurator/core/link.h"
#include "configurator/core/resultcode.h"
#include "platform/boxes.h"

namespace configurator {

// Whether the linked register is there and still the same; otherwise the user knows why not. While that is found out,
// a Waiting shows in the window that it takes its time.
template <typename Waiting, typename Window>
bool findRegister(Session& session, Window& window) {
  constexpr auto errorIs = Text{529};
  int code = 0;
  {
    const Waiting waiting(window);
    code = session.link().checkRegister();
  }
  if (code != 0)
    platform::boxes::critical(codeText(session, errorIs, code));
  return code == 0;
}

}  // namespace configurator
