#pragma once

#include <QGroupBox>
#include <QPushButton>

#include "configurator/keyboard/touch/keygrid.h"

namespace configurator::touch {

// Lets the user pick a new position on the same page for a key.
class MovePanel : public QGroupBox {
  Q_OBJECT

 public:
  MovePanel(const Texts& texts, int positionCount);

  void showTargets(const Key& key, const Positions& takenPositions);
  bool isTargetChosen() const { return targetGrid->marker().has_value(); }

  KeyGrid* targetGrid;
  ColourButton* movingKey;  // has the shape and the colour of the key
  QPushButton* confirmButton;
  QPushButton* cancelButton;

 Q_SIGNALS:
  void confirmed(int position);
  void cancelled();

 private:
  void chooseTarget(int position);

  KeySize keySize_ = KeySize::Standard;
  Positions takenPositions_;
};

}  // namespace configurator::touch
