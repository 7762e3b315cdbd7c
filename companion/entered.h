#pragma once

#include "platform/boxes.h"
#include "platform/entries.h"

namespace companion {

// What the user has typed and chosen in a place since the program last filled it or made use of it.
class Entered {
 public:
  explicit Entered(const QWidget& place) : place_(place) {}

  void settle() { settled_ = platform::entriesOf(place_); }  // nobody would miss what stands there now

  bool isAny() const { return platform::entriesOf(place_) != settled_; }

  // Asks, if something would be lost.
  bool mayGo(const QString& question) const {
    return !isAny() || platform::boxes::confirms(question, platform::boxes::Icon::Question);
  }

 private:
  const QWidget& place_;
  QStringList settled_;
};

}  // namespace companion
