#pragma once

#include <QGroupBox>
#include <QPushButton>

#include "configurator/keyboard/touch/keygrid.h"

namespace configurator::touch {

// Lets the user pick another position of the page that has room for a key.
class MovePanel : public QGroupBox {
  Q_OBJECT

 public:
  MovePanel(const Texts& texts, int positions);

  void offer(const DatiTasto& key, const Positions& taken);
  bool isChanged() const { return Command24->marker().has_value(); }

  KeyGrid* Command24;       // the targets
  ColourButton* Command27;  // the key that moves, in its shape
  QPushButton* Command26;   // confirm
  QPushButton* Command25;   // cancel

 Q_SIGNALS:
  void confirmed(int PosizioneDestinazione);
  void cancelled();

 private:
  void Command24_Click(int position);

  KeySize size_ = KeySize::Standard;
  Positions taken_;
};

}  // namespace configurator::touch
