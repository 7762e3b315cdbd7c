#pragma once

#include <QKeyEvent>

namespace configurator {

// The characters that were typed one after the other. Tells whether a scanner has typed them, or the user.
class TypedCode {
 public:
  static constexpr int MinLength = 4;  // the user may press fewer keys nearly at once

  void clear() { text_.clear(); }
  void add(const QKeyEvent& key);
  const QString& text() const { return text_; }
  bool isScanned() const;

 private:
  QString text_;
  qint64 duration_ = 0;  // from the first to the last character, in milliseconds
  qint64 longestPause_ = 0;
  qint64 lastKeyTime_ = 0;
};

}  // namespace configurator
