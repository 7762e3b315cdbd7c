#pragma once

#include <functional>

#include "configurator/keyboard/classic/keytables.h"

namespace configurator::classic {

struct CallFailed {
  int code;
};

// Reads and sends the keys and permission levels of the linked register. If the register does not answer, the
// functions throw CallFailed in the editor, and NoAnswerError during a transfer. If the link is lost during a transfer,
// the program ends.
class KeyCommands {
 public:
  enum class Purpose { Editor, Transfer };
  KeyCommands(Session& session, Purpose purpose) : session_(session), purpose_(purpose) {}

  ResultCode probeKeyGroup(const KeyGroup& group) const;  // 0: the register has these keys, or need not be asked

  // readKeyStates() and readFunctions() throw CallFailed if the register refuses the command. readFunctions() also
  // throws CallFailed if a key in the answer cannot be read. readKeyStates() returns an empty text if the keys of the
  // group cannot be disabled.
  QString readKeyStates(const KeyGroup& group, Layer layer) const;
  Keys readFunctions(const KeyGroup& group, Layer layer, int keysPerCall) const;
  // If the register refuses to report the levels, `levels` becomes empty.
  ResultCode readPermissionLevels(const KeyGroup& group, Layer layer, QString& levels) const;

  ResultCode sendKeys(const KeyTable& table, Layer layer, int firstIndex, int count) const;
  // If the permission levels cannot be sent, Trace.txt gets a line that names `routine`.
  ResultCode sendPermissionLevels(const KeyGroup& group, Layer layer, const QString& levels, const char* routine) const;

  QString readLayoutCode() const;  // empty: the register refuses to report the code
  ResultCode sendLayoutCode(qint64 layoutCode) const;

 private:
  ResultCode callRegister(const std::function<ResultCode()>& call) const;
  devices::ParameterControl& parameters() const;

  Session& session_;
  Purpose purpose_;
};

}  // namespace configurator::classic
