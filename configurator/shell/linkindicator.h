#pragma once

#include <QLabel>

#include "configurator/core/session.h"

namespace configurator {

inline constexpr QColor linkUpColour(0x1b, 0x87, 0x3f);  // the lamp's green is too light for text

// Shows that a window works on the register, and whether the line to it is open.
class LinkIndicator : public QWidget {
 public:
  explicit LinkIndicator(Session& session);

  QString text() const { return stateLabel_->text(); }

 private:
  void showState(Session& session);

  QLabel* const stateLabel_ = new QLabel;
};

}  // namespace configurator
