#pragma once

#include <gtest/gtest.h>

#include <QTimer>

#include "simulator/register.h"

namespace simulator {

// Tests a piece of work that sends several commands to the register. Calls `press` once for each of these commands, and
// drops the line at this command: first before the register hears the command, later before it answers. `press` starts
// the work and returns whether the work succeeded. If it failed, the second attempt, without a fault, must succeed.
template <typename Prepare, typename Press>
void forEachDroppedLine(Register& machine, const char* work, const Prepare& prepare, const Press& press) {
  using Fault = Register::Fault;
  for (const bool carriedOut : {false, true}) {
    int question = 0;
    do {
      SCOPED_TRACE(testing::Message() << work << ", question " << question << (carriedOut ? ", heard" : ", unheard"));
      prepare();
      machine.forgetCommands();
      QTimer watch;
      if (carriedOut) {
        machine.inject({.kind = Fault::Kind::Delay, .command = {}, .value = 60000, .skipCount = question});
        watch.callOnTimeout([&] {
          if (std::cmp_less_equal(machine.commands().size(), question))
            return;
          watch.stop();
          machine.dropLines();
        });
        watch.start(1);
      } else {
        machine.inject({.kind = Fault::Kind::DropLine, .command = {}, .skipCount = question});
      }
      const bool done = press();
      watch.stop();
      machine.clearFaults();
      EXPECT_TRUE(done || press());
    } while (std::cmp_greater(machine.commands().size(), ++question));
  }
}

}  // namespace simulator
