#pragma once

#include <QTimer>
#include <QWidget>
#include <functional>

namespace configurator {

// While it lives, a window is painted no more often than the eye can follow: on a fast line, to paint every record and
// every line of the log would take longer than to move them. What changes meanwhile is painted a moment later.
class PaintingPace : public QObject {
 public:
  static constexpr int interval = 100;

  // `prepare` brings the controls up to date, before each painting and at the end.
  PaintingPace(QWidget& window, std::function<void()> prepare);
  ~PaintingPace() override;

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void catchUp();

  QWidget& window_;
  const std::function<void()> prepare_;
  QTimer rest_;
  bool behind_ = false;
};

}  // namespace configurator
