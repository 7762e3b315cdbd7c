#pragma once

#include <QKeyEvent>

namespace configurator {

// The keys that were pressed one after the other for a code: its characters, and Enter or Tab at its end. Tells whether
// a scanner has sent them, or the user.
class TypedCode {
 public:
  void clear() { *this = {}; }
  void add(const QKeyEvent& key);
  const QString& text() const { return text_; }
  bool isScanned() const;

 private:
  QString text_;
  int pauseCount_ = 0;     // between two keys
  qint64 totalPause_ = 0;  // milliseconds
  qint64 longestPause_ = 0;
  qint64 lastKeyTime_ = 0;
};

}  // namespace configurator
