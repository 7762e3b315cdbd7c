#include "simulator/suiteentry.h"

#include <QLockFile>

#include "platform/inifile.h"
#include "simulator/console.h"

namespace simulator {

SuiteEntry::SuiteEntry(const QString& suite, const QString& section, const QString& key)
    : file_(suite + "/TolvIta.ini"), section_(section), key_(key) {}

SuiteEntry::~SuiteEntry() {
  if (entered_ && !write(former_))
    fail(QStringLiteral("Cannot put %1 back in %2").arg(key_, file_));
}

bool SuiteEntry::enter(const QString& value) {
  constexpr int longestValue = 4096;
  former_ = platform::readProfile(file_, section_, key_, longestValue);
  entered_ = write(value);
  return entered_;
}

bool SuiteEntry::write(const QString& value) const {
  QLockFile others(file_ + ".lock");  // Ctrl+C ends all simulated devices at the same moment
  if (!others.lock())
    return false;
  // The port program wants its section to be the last.
  return value.isEmpty() ? platform::removeProfile(file_, section_, key_)
                         : platform::writeProfileBefore(file_, section_, key_, value, "PORT SETTING");
}

}  // namespace simulator
