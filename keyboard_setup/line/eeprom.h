#pragma once

#include <vector>

#include "keyboard_setup/line/moduleline.h"
#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/model/devicetable.h"

// The block of eight bytes in each module's EEPROM that tells the POS unit what the module is.
namespace keyboard_setup {

inline constexpr int maxAddressCount = 6;  // the number of addresses in the longest possible chain

struct Identity {
  bool hasAnswered = false;        // also true if the module sent no block
  QByteArray block;                // empty if the module sent none
  const Device* device = nullptr;  // null: unknown
};

std::vector<const Device*> devicesAllowedAt(int moduleAddress);
QByteArray identityBlock(const Device& device);  // the main keyboard, its display and its key lock share one block

// Finds the modules on a line, and reads and writes their identity blocks. Meanwhile the program shows that it is busy,
// and most of its commands are disabled.
class Eeprom {
 public:
  using Reporter = std::function<void(LineError error)>;

  Eeprom(ModuleLine& line, Progress& progress, Reporter report);

  // Finds the speed at which the modules answer, and keeps it. Returns the highest address that answered plus 1, or 0
  // if none did. Throws a Failure if the user aborts, and a RunTimeError if the port refuses a speed. Missing
  // answers are normal during this search, so they are not reported.
  int findModules();
  // Reads the identity blocks at the first `addressCount` addresses. Returns false as soon as a command cannot be sent
  // to a module. Throws OutOfRange for more than maxAddressCount addresses.
  bool read(int addressCount, std::vector<Identity>& identities);
  // Writes the identity block of a new device to each module. `devices` has an element for each address; null: the
  // module there stays as it is. Returns false as soon as a command cannot be sent to a module.
  bool write(std::span<const Device* const> devices);

 private:
  struct Exchange {
    LineError sendError = LineError::None;
    ModuleLine::Reply reply = {};
  };
  Exchange askWithRetry(const QByteArray& message, int replyLength, int maxReplyLength);
  // Counts the addresses up to the last module that answers.
  int probeAddresses(int& progressStep);
  // Returns true if there was no error. Otherwise passes the error to report_(), and returns false.
  bool check(LineError error) const;

  ModuleLine& line_;
  Progress& progress_;
  Reporter report_;
};

}  // namespace keyboard_setup
