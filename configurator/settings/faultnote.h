#pragma once

#include <QLabel>
#include <QLineEdit>

#include "configurator/settings/limitwords.h"

namespace configurator {

struct BoxColours {
  QColor fill, ink;  // QColor(): the suite's usual colour
};

// Colours a box whose value is refused, and shows the reason at the box. If `fault` is nullopt, the box gets its usual
// colours, and the reason disappears.
void showFault(QLineEdit& box, const Fault& fault, const BoxColours& usualColours = {});

int faultNoteHeight();  // the space that a reason needs below its box

// The reason why a value is refused. It is shown at the value's box while the box has the focus or the mouse is over
// it. A click into the box removes the red colour, but the reason stays until the user changes the value.
class FaultNote : public QLabel {
  Q_OBJECT

 public:
  FaultNote(QLineEdit& box, const QString& fault, const BoxColours& usualColours);

  const QLineEdit& box() const { return box_; }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void showOrHideAtBox();
  void showBoxToolTip(QPoint pointer);

  QLineEdit& box_;
  BoxColours usual_;
};

}  // namespace configurator
