#pragma once

#include <gtest/gtest.h>

#include "simulator/register.h"

namespace simulator {

// Runs a session once for each command that it sends to the register. Each time, the answer to this command is garbled,
// late or missing.
template <typename Session>
void forEachLostAnswer(Register& machine, const Session& session) {
  using Kind = Register::Fault::Kind;
  for (const auto& [kind, name] :
       {std::pair{Kind::Garble, "garbled"}, {Kind::LateAnswer, "late"}, {Kind::Silence, "missing"}}) {
    int question = 0;
    do {
      SCOPED_TRACE(testing::Message() << name << ": answer " << question);
      machine.clearFaults();
      machine.forgetCommands();
      machine.inject({.kind = kind, .command = {}, .skipCount = question});
      session(kind != Kind::Silence);  // whether every command was carried out
    } while (std::cmp_greater(machine.commands().size(), ++question));
  }
  machine.clearFaults();
}

}  // namespace simulator
