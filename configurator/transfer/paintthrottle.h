#pragma once

#include <QTimer>
#include <QWidget>
#include <functional>

namespace configurator {

// As long as this object exists, the window is painted once in `interval` milliseconds at most. On a fast line,
// painting each record and each line of the log would take longer than the transfer itself.
class PaintThrottle : public QObject {
 public:
  static constexpr int interval = 100;

  // `updateControls` brings the controls up to date. It is called before each painting and, for the last changes, when
  // this object is destroyed.
  PaintThrottle(QWidget& window, std::function<void()> updateControls);
  ~PaintThrottle() override;

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void paintPending();

  QWidget& window_;
  const std::function<void()> updateControls_;
  QTimer timer_;
  bool isPaintPending_ = false;
};

}  // namespace configurator
