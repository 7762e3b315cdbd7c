#pragma once

#include <QGridLayout>
#include <QPushButton>

#include "configurator/keyboard/classic/keytables.h"

namespace configurator::classic {

// A key in the editor. The checked key is the one that is being edited. A long caption is wrapped.
class KeyButton : public QPushButton {
 public:
  explicit KeyButton(Layer layer);

  void setState(KeyState state);
  bool showsWholeCaption() const;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QRect captionRect() const;

  Layer layer_;
};

QString layerName(const Texts& texts, Layer layer);
QColor layerColour(Layer layer);  // dark enough for text

// Puts the button of the key with this index into the layout. The keys fill the layout row by row, from the left or, if
// grid.isRightToLeft, from the right. The place of a hidden button stays empty.
void placeKey(QGridLayout& layout, const KeyGroup::Grid& grid, int index, QWidget& button);

}  // namespace configurator::classic
