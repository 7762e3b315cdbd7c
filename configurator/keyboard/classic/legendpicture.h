#pragma once

#include <QLabel>
#include <QLine>
#include <QPixmap>

#include "configurator/keyboard/classic/drawings.h"

namespace configurator::classic {

// A printer's PC keyboard. A line leads from each key that has a function to the legend that names the function.
class LegendPicture : public QWidget {
 public:
  explicit LegendPicture(std::vector<Legend> legends);

  void setPicture(const QPixmap& picture);

  std::vector<QLabel*> words;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QPixmap picture_;
  QRect keyboard_;
  std::vector<QLine> lines_;  // from the key to the legend
};

}  // namespace configurator::classic
