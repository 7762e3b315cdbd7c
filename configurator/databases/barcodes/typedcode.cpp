#include "configurator/databases/barcodes/typedcode.h"

#include <algorithm>

#include "platform/textboxes.h"

namespace configurator {

void TypedCode::add(const QKeyEvent& key) {
  const auto time = static_cast<qint64>(key.timestamp());
  if (!text_.isEmpty()) {
    const qint64 pause = time - lastKeyTime_;
    ++pauseCount_;
    totalPause_ += pause;
    longestPause_ = std::max(longestPause_, pause);
  }
  lastKeyTime_ = time;
  if (platform::typesCharacter(key))
    text_ += key.text().left(1);  // a text that was pasted is no scanned code, so only its beginning is noted
}

bool TypedCode::isScanned() const {
  constexpr int maxScannerPause = 30;  // milliseconds on average; no user types that fast
  // A scanner may hesitate once, so the longest pause does not count. But the user may press two or three keys nearly
  // at once, so behind so few keys each pause counts.
  const int ignoredPauses = pauseCount_ > 3 ? 1 : 0;
  return pauseCount_ > 1 &&
         totalPause_ - ignoredPauses * longestPause_ < maxScannerPause * (pauseCount_ - ignoredPauses);
}

}  // namespace configurator
