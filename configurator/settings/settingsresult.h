#pragma once

#include <QStringList>
#include <functional>

#include "configurator/core/session.h"
#include "platform/errors.h"

namespace configurator {

using ShowProgress = std::function<void(int done, int total)>;

struct SettingsResult {
  bool complete = true;
  QString reason{};                // tells the user why `complete` is false
  int noAnswerCode = 0;            // the result code if the register did not answer, otherwise 0
  bool hasStartedSending = false;  // values were being sent, so the register may have accepted some of them
  QStringList refusedNames{};      // names of the settings that the register refused

  static SettingsResult aborted(const Session& session, const platform::RunTimeError& error);
  // Adds a setting to `refusedNames` and to the main window's list. Returns the reason as a text, which the caller can
  // show next to the box in which the user typed the value.
  [[nodiscard]] QString addRefusal(Session& session, const QString& name, ResultCode code, int id);

  bool succeeded() const { return complete && refusedNames.isEmpty(); }
  // Returns the text of the error box. The headline is used only if `complete` is false.
  QString failureMessage(const Texts& texts, Text headline) const;
};

}  // namespace configurator
