#pragma once

#include <QLabel>

namespace companion {

// One line that never widens its window: a long path loses its middle, and the tool tip shows the whole path.
class ElidedLabel : public QLabel {
 public:
  explicit ElidedLabel(QWidget* parent = nullptr);
  QSize minimumSizeHint() const override;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  QRect textArea() const;
  QString shownText() const;
};

}  // namespace companion
