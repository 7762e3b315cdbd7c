#include "platform/testing/testing.h"

// The paths of the checkout are compiled into this file, not into each test. So a compiler cache can reuse the tests in
// another checkout.
namespace platform::testing {

QString inSource(const QString& path) {
  return SOURCE_FOLDER "/" + path;
}

QString inBuild(const QString& path) {
  return BUILD_FOLDER "/" + path;
}

}  // namespace platform::testing
