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

// Connects the programs of a suite to a simulated device by settings in the suite's files, as long as this object
// exists. Afterwards, a second process restores the user's own settings, even if the device was killed. If that process
// was killed, too, the next device restores them.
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

// To be called first in main(). True: the program was started only to restore the settings, and must end now.
bool runAsSettingsRestorer(const QStringList& arguments);

}  // namespace simulator
