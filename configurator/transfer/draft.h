#pragma once

#include <QTemporaryDir>
#include <memory>

#include "configurator/core/datafiles.h"
#include "platform/disk.h"

namespace configurator {

// A temporary folder, to which a transfer writes instead of the session's configuration. If the transfer is aborted,
// the configuration stays as it was.
class Draft {
 public:
  explicit Draft(Session& session);
  ~Draft();
  Draft(const Draft&) = delete;
  Draft& operator=(const Draft&) = delete;

  // Replaces `files` in the configuration by those in the temporary folder and deletes `obsoleteFiles` from the
  // configuration, all in one step. Also marks the configuration as made for the session's model. Afterwards, the
  // session works on the configuration instead of the temporary folder.
  void moveIntoConfiguration(const std::vector<const DataFile*>& files,
                             const std::vector<const DataFile*>& obsoleteFiles = {});

 private:
  Session& session_;
  const QString configurationFolder_;
  // If a lost link ends the program, this folder is not deleted. Usually a later transfer deletes it.
  const std::unique_ptr<QTemporaryDir> draftFolder_;
  const platform::ScratchFolder scratchFolder_{draftFolder_->path()};
};

}  // namespace configurator
