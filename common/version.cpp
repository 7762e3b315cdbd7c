#include "common/version.h"

namespace common {

QString suiteVersion() {
  return QStringLiteral(SUITE_VERSION);
}

QString companyName() {
  return QStringLiteral("Corvanta");
}

}  // namespace common
