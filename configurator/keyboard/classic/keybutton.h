#pragma once

#include <QGridLayout>
#include <QPushButton>

#include "configurator/keyboard/classic/keytables.h"

namespace configurator::classic {

// A key in the editor. The one that is checked is being edited; its caption may take two lines.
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
QColor layerColour(Layer layer);  // dark enough for words

// Row by row, from the side at which the keyboard begins. A hidden key leaves its place empty.
void placeKey(QGridLayout& layout, const KeyGroup::Grid& grid, int index, QWidget& button);

}  // namespace configurator::classic
