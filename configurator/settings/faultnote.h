#pragma once

#include <QLabel>
#include <QLineEdit>

#include "configurator/settings/faults.h"

namespace configurator {

struct BoxColours {
  QColor background, text;  // QColor(): the suite's default colour
};

// Marks a box whose value is refused: the box turns red, and a FaultNote gives the reason. If `fault` is nullopt, the
// box gets `defaultColours`, and its note disappears.
void showFault(QLineEdit& box, const Fault& fault, const BoxColours& defaultColours = {});

int faultNoteHeight();  // the space that a FaultNote needs below its box

// Says why the value in a text box is refused. The note is visible while the box has the focus or the mouse is over
// the box. A click into the box restores the box's default colours, but does not remove the note: showFault() does.
class FaultNote : public QLabel {
  Q_OBJECT

 public:
  FaultNote(QLineEdit& box, const QString& fault, const BoxColours& defaultColours);

  const QLineEdit& box() const { return box_; }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void updateVisibility();
  void showBoxToolTip(QPoint position);

  QLineEdit& box_;
  BoxColours defaultColours_;
};

}  // namespace configurator
