#pragma once

#include "configurator/configurations/datafiles.h"

namespace configurator {

// Stands in for the session's configuration while a download writes its files, so that one that breaks off leaves the
// configuration as it was.
class Draft {
 public:
  explicit Draft(Session& session);
  ~Draft();
  Draft(const Draft&) = delete;
  Draft& operator=(const Draft&) = delete;

  // The session works on its configuration again, into which these files come in place of older ones.
  void moveIn(const std::vector<const DataFile*>& files);

 private:
  void remove();
  void move(const QString& name);
  void moveOrDelete(const QString& name);

  Session& session_;
  const QString configuration_;
  const QString folder_;
};

}  // namespace configurator
