#include "platform/testing/testing.h"

// The only file that knows where the tree lies, so that a compiler cache serves all others in every checkout.
namespace platform::testing {

QString inSource(const QString& path) {
  return SOURCE_FOLDER "/" + path;
}

QString inBuild(const QString& path) {
  return BUILD_FOLDER "/" + path;
}

}  // namespace platform::testing
