#pragma once

#include <QLabel>

#include "configurator/core/session.h"

namespace configurator {

// Tells that a window works on the register, and whether the link still stands.
class LinkMark : public QWidget {
 public:
  explicit LinkMark(Session& session);

  QString text() const { return word_->text(); }

 private:
  void showState(Session& session);

  QLabel* const word_ = new QLabel;
};

}  // namespace configurator
