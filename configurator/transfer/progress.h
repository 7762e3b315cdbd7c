#pragma once

#include "configurator/databases/engine/database.h"

namespace configurator {

struct Step;

// How a data file fares in a transfer.
enum class Fate { Waiting, Running, Done, PassedOver, Failed };

// What the transfer of a whole configuration tells of itself while it runs: to its window, or to nobody.
class TransferProgress : public Progress {
 public:
  virtual void mark(const Step& step, Fate fate) = 0;
  virtual void overall(int done, int steps) = 0;
  virtual void sendsFormat(const QByteArray& command) = 0;  // for those who look over the register's shoulder
};

}  // namespace configurator
