#include "configurator/databases/barcodes/typedcode.h"

#include <algorithm>

namespace configurator {

void TypedCode::add(const QKeyEvent& key) {
  const auto time = static_cast<qint64>(key.timestamp());
  const qint64 pause = text_.isEmpty() ? 0 : time - lastKeyTime_;
  duration_ = text_.isEmpty() ? 0 : duration_ + pause;
  longestPause_ = text_.isEmpty() ? 0 : std::max(longestPause_, pause);
  lastKeyTime_ = time;
  text_ += key.text().left(1);  // a key that pastes may have the whole text, which is no scanned code
}

bool TypedCode::isScanned() const {
  constexpr int maxScannerPause = 30;  // average milliseconds between two characters; no user types that fast
  // The longest pause does not count, because a scanner may hesitate. But the other pauses of a very short code are too
  // few to tell the scanner from the user.
  const int ignoredPauses = text_.size() > MinLength ? 1 : 0;
  return duration_ - ignoredPauses * longestPause_ < maxScannerPause * (text_.size() - 1 - ignoredPauses);
}

}  // namespace configurator
