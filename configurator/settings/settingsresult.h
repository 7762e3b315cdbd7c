#pragma once

#include <QStringList>
#include <functional>

#include "configurator/core/session.h"
#include "platform/errors.h"

namespace configurator {

using ShareDone = std::function<void(int done, int all)>;

// What came of an editor's reading or writing of its parameters.
struct SettingsResult {
  bool complete = true;
  QString reason{};       // why it is not, for the user
  int silence = 0;        // the code of a register that nobody heard
  bool hasLeft = false;   // something was sent before that, and the register may have taken it
  QStringList refused{};  // the changed settings that the register did not take

  static SettingsResult brokenOff(const Session& session, const platform::RunTimeError& error);
  // Also to the main window's list. Gives what the box of the value says.
  [[nodiscard]] QString addRefusal(Session& session, const QString& name, int code, int id);

  bool succeeded() const { return complete && refused.isEmpty(); }
  QString explanation(const Texts& texts, Text headline) const;  // of a failure
};

}  // namespace configurator
