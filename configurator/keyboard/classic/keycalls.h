#pragma once

#include <functional>

#include "configurator/keyboard/classic/keytables.h"

namespace configurator::classic {

struct CallFailed {
  int code;
};

// Reads and sends the keys and levels of the linked register. If the register refuses a command, readStates() and
// readFunctions() throw CallFailed; most other functions return its code or an empty result. If the register does not
// answer, the editor gets CallFailed from every function, and a transfer breaks off.
class KeyCalls {
 public:
  enum class For { Editor, Transfer };
  KeyCalls(Session& session, For purpose) : session_(session), purpose_(purpose) {}

  int probeKeyGroup(const KeyGroup& group) const;  // 0: the register has these keys, or need not be asked

  QString readStates(const KeyGroup& group, Layer layer) const;
  Keys readFunctions(const KeyGroup& group, Layer layer, int keysPerCall) const;
  std::optional<QString> readPermissionLevels(const KeyGroup& group, Layer layer) const;

  int sendKeys(const KeyTable& table, Layer layer, int firstIndex, int count) const;
  // If the command fails, Trace.txt gets a line that names `routine`.
  int sendPermissionLevels(const KeyGroup& group, Layer layer, const QString& levels, const char* routine) const;

  QString readLayoutCode() const;
  int sendLayoutCode(qint64 layout) const;

 private:
  int runOrThrowIfSilent(const std::function<int()>& call) const;
  devices::ParameterControl& parameters() const;

  Session& session_;
  For purpose_;
};

}  // namespace configurator::classic
