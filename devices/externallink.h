#pragma once

#include "devices/channel.h"

namespace devices {

// The state in which some registers let a program work on them, and which whoever switched it on has to end. It
// outlasts the line, so this remembers it until the register has heard that it ends.
class ExternalLink {
 public:
  static constexpr int Forbidden = 5;  // by the register's state

  int switchOn(Channel& channel);   // the register's code
  int switchOff(Channel& channel);  // the same; 0 when it is not this program's to end
  bool isOurs() const { return ours_; }

 private:
  bool ours_ = false;
};

}  // namespace devices
