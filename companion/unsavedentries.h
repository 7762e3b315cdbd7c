#pragma once

#include "platform/boxes.h"
#include "platform/enteredvalues.h"

namespace companion {

// Tells whether the user has changed the entries in a widget since the last markSaved().
class UnsavedEntries {
 public:
  explicit UnsavedEntries(const QWidget& container) : container_(container) {}

  // To be called when the program has filled the widget, or has saved what the user entered. The present entries then
  // no longer count as changes.
  void markSaved() { savedValues_ = platform::enteredValues(container_); }

  bool hasChanges() const { return platform::enteredValues(container_) != savedValues_; }

  // Asks the user only if there are changes. Returns whether they may be dropped.
  bool confirmDiscarding(const QString& question) const {
    return !hasChanges() || platform::boxes::askToConfirm(question, platform::boxes::Icon::Question);
  }

 private:
  const QWidget& container_;
  QStringList savedValues_;
};

}  // namespace companion
