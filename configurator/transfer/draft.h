#pragma once

#include <QTemporaryDir>
#include <memory>

#include "configurator/core/datafiles.h"
#include "platform/disk.h"

namespace configurator {

// Stands in for the session's configuration while a transfer writes its files, so that one that breaks off leaves the
// configuration as it was.
class Draft {
 public:
  explicit Draft(Session& session);
  ~Draft();
  Draft(const Draft&) = delete;
  Draft& operator=(const Draft&) = delete;

  // The session works on its configuration again, which gets these files in place of older ones, all at once, and is
  // the session's model's from then on. The obsolete ones go with the older ones.
  void moveIn(const std::vector<const DataFile*>& files, const std::vector<const DataFile*>& obsolete = {});

 private:
  Session& session_;
  const QString configuration_;
  const std::unique_ptr<QTemporaryDir> folder_;  // one that outlives a lost link can be imported
  const platform::ScratchFolder scratch_{folder_->path()};
};

}  // namespace configurator
