#pragma once

#include <QString>

namespace simulator {

// A line of the suite's TolvIta.ini that names a simulated device for as long as this object lives.
class SuiteEntry {
 public:
  SuiteEntry(const QString& suite, const QString& section, const QString& key);
  SuiteEntry(const SuiteEntry&) = delete;
  SuiteEntry& operator=(const SuiteEntry&) = delete;
  ~SuiteEntry();

  bool enter(const QString& value);

 private:
  bool write(const QString& value) const;  // an empty one takes the line out

  const QString file_, section_, key_;
  QString former_;
  bool entered_ = false;
};

}  // namespace simulator
