#pragma once

#include <QObject>

#include "configurator/core/session.h"

namespace configurator {

// The time from the clearing of a register until it has its data again. When an upload ends within it, in whatever
// way, the configuration's history says so: whoever opens the shop must know that the register is half empty.
class Clearance : private QObject {
 public:
  explicit Clearance(Session& session);
  ~Clearance() override;

  void begin() { open_ = true; }
  void end() { open_ = false; }

 private:
  void tell();

  Session& session_;
  bool open_ = false;
};

}  // namespace configurator
