#pragma once

#include <functional>

#include "configurator/keyboard/classic/keytables.h"

namespace configurator::classic {

struct CallFailed {
  int code;
};

// The register's calls for keys and levels. A refusal comes back as its code or as an empty result, but keys that could
// not be read are thrown as CallFailed. Nobody goes on without an answer either: the editor gets CallFailed at once, a
// transfer insists and then ends as all transfers do.
class KeyCalls {
 public:
  enum class For { Editor, Transfer };
  KeyCalls(Session& session, For purpose) : session_(session), purpose_(purpose) {}

  int selectTable(const KeyGroup& group) const;  // 0 also where there is nothing to select

  QString readStates(const KeyGroup& group, Layer layer) const;
  Keys readFunctions(const KeyGroup& group, Layer layer, int block) const;  // so many keys to a call
  std::optional<QString> readLevels(const KeyGroup& group, Layer layer) const;

  int writeKeys(const KeyTable& table, Layer layer, int firstIndex, int count) const;
  // A command that fails leaves a line in the trace, with the name of the routine.
  int writeLevels(const KeyGroup& group, Layer layer, const QString& levels, const char* routine) const;

  QString readLayoutCode() const;
  void writeLayoutCode(qint64 layout) const;

 private:
  int answered(const std::function<int()>& call) const;
  devices::ParameterControl& parameters() const;

  Session& session_;
  For purpose_;
};

}  // namespace configurator::classic
