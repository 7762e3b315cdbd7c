#pragma once

#include "platform/boxes.h"
#include "platform/entries.h"

namespace companion {

// Tells whether the user has changed the entries in a widget since the program last filled it or used them.
class Entered {
 public:
  explicit Entered(const QWidget& place) : place_(place) {}

  void settle() { settled_ = platform::entriesOf(place_); }  // the present entries can now be dropped without asking

  bool isAny() const { return platform::entriesOf(place_) != settled_; }

  // Whether the entries may be dropped. The user is asked only if he has changed them.
  bool mayGo(const QString& question) const {
    return !isAny() || platform::boxes::confirms(question, platform::boxes::Icon::Question);
  }

 private:
  const QWidget& place_;
  QStringList settled_;
};

}  // namespace companion
