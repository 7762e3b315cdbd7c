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

  virtual void refresh() = 0;                     // call it when the archive may have changed
  virtual bool isEmpty() const = 0;               // no configuration is for this model
  virtual void choose(ArchiveAction action) = 0;  // lists the configurations; the action runs on the one that is picked
  virtual void addConfiguration() = 0;            // a copy of the default configuration
  virtual void downloadNewConfiguration() = 0;
};

}  // namespace configurator
