#pragma once

#include <vector>

#include "keyboard_setup/line/moduleline.h"
#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/model/devicetable.h"

// The block of eight bytes in each module's EEPROM that tells the POS unit what the module is.
namespace keyboard_setup {

inline constexpr int identityRows = 6;  // the addresses of the longest chain

struct Identity {
  bool answered = false;           // without an error, if only with nothing
  QByteArray block;                // empty when none came
  const Device* device = nullptr;  // null: unknown
};

std::vector<const Device*> writableAt(int address);
QByteArray identityBlock(const Device& device);  // the main keyboard, its display and its key lock share one

// Each operation keeps the program busy while it runs. A port that fails is a RunTimeError.
class Eeprom {
 public:
  using Reporter = std::function<void(LineError error)>;

  Eeprom(ModuleLine& line, Progress& progress, Reporter tell);

  // Tries the speeds and stays at the one that is answered. The number of addresses up to the highest that answered;
  // Failure when the user aborts. Errors are expected here and not reported.
  int findModules();
  // False when a module could not be asked. OutOfRange for more addresses than a chain has.
  bool read(int addresses, std::vector<Identity>& identities);
  bool write(std::span<const Device* const> byAddress);  // null: no change

 private:
  struct Exchange {
    LineError sending = LineError::None;
    ModuleLine::Reply reply = {};
  };
  Exchange ask(const QByteArray& message, int length, int longest);
  int searchAtOneSpeed(int& step);
  bool succeeded(LineError error) const;

  ModuleLine& line_;
  Progress& progress_;
  Reporter tell_;
};

}  // namespace keyboard_setup
