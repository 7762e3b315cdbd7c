#pragma once

#include <QLabel>

namespace companion {

// A line of text that never widens its window. If the text is too long, its middle is left out, and the tool tip shows
// all of it.
class ElidedLabel : public QLabel {
 public:
  explicit ElidedLabel(QWidget* parent = nullptr);
  QSize minimumSizeHint() const override;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  QRect textArea() const;
  QString elidedText() const;
};

}  // namespace companion
