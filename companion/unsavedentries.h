#pragma once

#include "platform/boxes.h"
#include "platform/enteredvalues.h"

namespace companion {

// Tells whether the user has changed the entries in a widget since the program last filled it or used them.
class UnsavedEntries {
 public:
  explicit UnsavedEntries(const QWidget& place) : place_(place) {}

  void markSaved() {
    saved_ = platform::enteredValues(place_);
  }  // the present entries can now be dropped without asking

  bool hasChanges() const { return platform::enteredValues(place_) != saved_; }

  // Whether the entries may be dropped. The user is asked only if he has changed them.
  bool confirmDropping(const QString& question) const {
    return !hasChanges() || platform::boxes::askToConfirm(question, platform::boxes::Icon::Question);
  }

 private:
  const QWidget& place_;
  QStringList saved_;
};

}  // namespace companion
