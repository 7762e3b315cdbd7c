#pragma once

#include "devices/channel.h"

namespace devices {

// Some registers let a program work on them only while their external link is switched on. The program that has
// switched the link on must switch it off, even after the line dropped. So isSwitchedOnByUs() stays true until the
// register has answered the command that switches the link off.
class ExternalLink {
 public:
  static constexpr int Forbidden = 5;  // the register's state does not allow the link

  ResultCode switchOn(Channel& channel, Retry retry = Retry::OnlyIfBusy);
  ResultCode switchOff(Channel& channel);  // the register's code; 0 if there is nothing to switch off
  bool isSwitchedOnByUs() const { return isSwitchedOnByUs_; }

 private:
  bool isSwitchedOnByUs_ = false;
};

}  // namespace devices
