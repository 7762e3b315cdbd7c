#include "platform/testing/testing.h"

// Only this file is compiled with the paths of the checkout, so that a compiler cache can serve all others in every
// checkout.
namespace platform::testing {

QString inSource(const QString& path) {
  return SOURCE_FOLDER "/" + path;
}

QString inBuild(const QString& path) {
  return BUILD_FOLDER "/" + path;
}

}  // namespace platform::testing
