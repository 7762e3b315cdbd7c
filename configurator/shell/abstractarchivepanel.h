#pragma once

#include <QFrame>

#include "configurator/core/session.h"

namespace configurator {

// The archive of the customers' configurations, as the main window shows and calls it. The panel takes the place of the
// commands while the session's ArchiveAction waits for the user to pick a configuration.
class AbstractArchivePanel : public QFrame {
  Q_OBJECT

 public:
  using QFrame::QFrame;

  virtual void refresh() = 0;                     // the archive may have changed
  virtual bool isEmpty() const = 0;               // holds nothing for this model
  virtual void choose(ArchiveAction action) = 0;  // lists what the action can be done with
  virtual void addConfiguration() = 0;            // a new configuration
  virtual void downloadNewConfiguration() = 0;    // one read from the register
};

}  // namespace configurator
