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

// From apply() until this object is destroyed, settings in the suite's files lead its programs to a simulated device.
// Then a second process restores the user's own settings, even if the simulator was killed. If the second process was
// killed, too, the next start of the simulator restores them.
class SuiteEntries {
 public:
  explicit SuiteEntries(const QString& suite);
  SuiteEntries(const SuiteEntries&) = delete;
  SuiteEntries& operator=(const SuiteEntries&) = delete;
  ~SuiteEntries();

  bool apply(const std::vector<SuiteEntry>& entries);

 private:
  const QString suite_, listPath_;
  QProcess restorer_;
};

// To be called first in main(). apply() starts this program again as the second process that restores the user's
// settings. In that process, this function restores them and returns true, and main() must then return.
bool runAsSettingsRestorer(const QStringList& arguments);

}  // namespace simulator
