#pragma once

#include <QProcess>
#include <vector>

namespace simulator {

struct SuiteSetting {
  const char* file;  // of the suite
  const char* section;
  const char* key;
  QString value;
};

// Changes settings in the suite's files so that its programs connect to a simulated device. When this object is
// destroyed or the simulator is killed, a second process restores the user's settings. If the second process is killed,
// too, the next apply() restores them.
class TemporarySettings {
 public:
  explicit TemporarySettings(const QString& suiteFolder);
  TemporarySettings(const TemporarySettings&) = delete;
  TemporarySettings& operator=(const TemporarySettings&) = delete;
  ~TemporarySettings();

  bool apply(const std::vector<SuiteSetting>& settings);

 private:
  const QString suiteFolder_, backupPath_;
  QProcess restoreProcess_;
};

// main() must call this function first. TemporarySettings::apply() starts the simulator's program a second time, as a
// process that only restores the user's settings. In that process, this function waits until the simulator ends,
// restores the settings and returns true; main() must then return. In the simulator itself, this function returns false
// at once.
bool handleRestoreOption(const QStringList& arguments);

}  // namespace simulator
