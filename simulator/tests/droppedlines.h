#pragma once

#include <gtest/gtest.h>

#include <QTimer>

#include "simulator/register.h"

namespace simulator {

// Does a work as often as it has questions, each time with a line that drops at another one: before the register hears
// it, or with the answer on its way. What the first press cannot complete, a second one has to. Both tell whether they
// did.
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
