#pragma once

#include <QProcess>
#include <vector>

namespace simulator {

struct SuiteEntry {
  const char* file;  // of the suite
  const char* section;
  const char* key;
  QString value;
};

// Settings in the suite's files that lead its programs to a simulated device. When this object is destroyed or the
// simulator is killed, a second process restores the user's own settings. If the second process is killed, too, the
// next writeTemporarily() restores them.
class SuiteEntries {
 public:
  explicit SuiteEntries(const QString& suite);
  SuiteEntries(const SuiteEntries&) = delete;
  SuiteEntries& operator=(const SuiteEntries&) = delete;
  ~SuiteEntries();

  bool writeTemporarily(const std::vector<SuiteEntry>& entries);

 private:
  const QString suite_, listPath_;
  QProcess restorer_;
};

// To be called first in main(). SuiteEntries::writeTemporarily() starts this program a second time, as a process that
// only restores the user's settings. In that process, this function waits until the simulator ends, restores the
// settings and returns true; main() must then return.
bool handleRestoreOption(const QStringList& arguments);

}  // namespace simulator
