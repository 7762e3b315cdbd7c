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

// What leads the programs of a suite to a simulated device, for as long as this object lives. The user's own settings
// come back however the device ends: another process waits for that. If that was ended too, the next device does it.
class SuiteEntries {
 public:
  explicit SuiteEntries(const QString& suite);
  SuiteEntries(const SuiteEntries&) = delete;
  SuiteEntries& operator=(const SuiteEntries&) = delete;
  ~SuiteEntries();

  bool enter(const std::vector<SuiteEntry>& entries);

 private:
  const QString suite_, listPath_;
  QProcess keeper_;
};

// For main() to begin with: whether the program was started as that process, whose work is then done.
bool hasKeptSettings(const QStringList& arguments);

}  // namespace simulator
