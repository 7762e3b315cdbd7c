#pragma once

#include <QLabel>
#include <QLine>
#include <QPixmap>

#include "configurator/keyboard/classic/drawings.h"

namespace configurator::classic {

// Shows which keys of a PC keyboard have a function on a fiscal printer: a picture of the keyboard, with a line from
// each of these keys to the name of its function.
class LegendPicture : public QWidget {
 public:
  explicit LegendPicture(std::vector<Legend> legends);

  void setPicture(const QPixmap& picture);

  std::vector<QLabel*> labels;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QPixmap picture_;
  QRect keyboardRect_;
  std::vector<QLine> lines_;  // from the key to the legend
};

}  // namespace configurator::classic
