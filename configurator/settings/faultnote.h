#pragma once

#include <QLabel>
#include <QLineEdit>

#include "configurator/settings/limitwords.h"

namespace configurator {

struct BoxColours {
  QColor fill, ink;  // an invalid one is the suite's own
};

// Marks a box whose value is refused, and says why; without a fault the box gets its usual colours.
void showFault(QLineEdit& box, const Fault& fault, const BoxColours& usual = {});

int reasonHeight();  // of the place that a reason takes below its box

// The reason stands below its box while the user is there or points at it. A click into the box takes the mark away,
// but the reason is still needed then: it goes with the next change.
class FaultNote : public QLabel {
  Q_OBJECT

 public:
  FaultNote(QLineEdit& box, const QString& fault, const BoxColours& usual);

  const QLineEdit& box() const { return box_; }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void follow();
  void showHint(QPoint pointer);

  QLineEdit& box_;
  BoxColours usual_;
};

}  // namespace configurator
