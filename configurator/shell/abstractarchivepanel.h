#pragma once

#include <QFrame>

#include "configurator/core/session.h"

namespace configurator {

// The panel in which the user picks a customer's configuration, for example to open or to delete it. While he chooses,
// the main window shows this panel in place of its command buttons.
class AbstractArchivePanel : public QFrame {
  Q_OBJECT

 public:
  using QFrame::QFrame;

  virtual void refresh() = 0;  // call it when the archive may have changed
  // Whether there is no configuration for the program's model and language.
  virtual bool isEmpty() const = 0;
  // Lists the configurations. The action then runs on the configuration that the user picks.
  virtual void offerConfigurationsFor(ArchiveAction action) = 0;
  // Both functions ask for a name and then open the transfer window, which fills the new configuration: the first with
  // the data of the default configuration, the second with those of the register.
  virtual void createConfiguration() = 0;
  virtual void downloadConfiguration() = 0;
};

}  // namespace configurator
