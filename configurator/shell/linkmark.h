#pragma once

#include <QLabel>

#include "configurator/core/session.h"

namespace configurator {

// Tells that a window works on the register, for as long as the link stands.
class LinkMark : public QWidget {
 public:
  explicit LinkMark(Session& session);
};

}  // namespace configurator
