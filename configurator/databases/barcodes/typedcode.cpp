#include "configurator/databases/barcodes/typedcode.h"

#include <QKeyEvent>
#include <QLineEdit>

#include "platform/textboxes.h"

namespace configurator {

void TypedCode::add(const QKeyEvent& key, const QLineEdit& box) {
  if (text_.isEmpty()) {
    textPosition_ = box.cursorPosition();
  } else {
    ++pauseCount_;
    longPauseCount_ += hasPauseBefore(key) ? 1 : 0;
  }
  lastKeyTime_ = static_cast<qint64>(key.timestamp());
  if (platform::typesCharacter(key))
    text_ += key.text().left(1);  // a text that was pasted is no scanned code, so only its beginning is noted
}

bool TypedCode::hasPauseBefore(const QKeyEvent& key) const {
  constexpr int maxScannerPause = 50;  // milliseconds
  return static_cast<qint64>(key.timestamp()) - lastKeyTime_ > maxScannerPause;
}

// A scanner may hesitate within a code, and the user may press two or three keys nearly at once. So fewer than a third
// of the pauses may be long: of up to three pauses, none.
bool TypedCode::isScannedInto(const QLineEdit& box) const {
  const bool isQuick = pauseCount_ > 1 && 3 * longPauseCount_ < pauseCount_;
  return isQuick && (box.text() == text_ || box.text() == QString(formerText_).insert(textPosition_, text_));
}

}  // namespace configurator
