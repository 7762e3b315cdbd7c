#pragma once

#include <QString>

class QKeyEvent;
class QLineEdit;

namespace configurator {

// What is being typed into a text box, up to the Enter or Tab behind it: perhaps a bar code. The pauses between the
// keys tell whether a scanner has typed it, or the user.
class TypedCode {
 public:
  explicit TypedCode(const QString& formerText = {}) : formerText_(formerText) {}  // of the box

  const QString& text() const { return text_; }
  const QString& formerText() const { return formerText_; }
  void add(const QKeyEvent& key, const QLineEdit& box);  // before the box gets the key
  bool hasPauseBefore(const QKeyEvent& key) const;       // longer than a scanner's
  // Whether a scanner has typed the text, and the box holds it: alone, or within the former text.
  bool isScannedInto(const QLineEdit& box) const;

 private:
  QString formerText_;
  QString text_;
  int textPosition_ = 0;  // within the former text
  int pauseCount_ = 0;
  int longPauseCount_ = 0;
  qint64 lastKeyTime_ = 0;
};

}  // namespace configurator
