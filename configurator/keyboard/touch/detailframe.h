#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <array>

#include "configurator/core/texts.h"
#include "configurator/keyboard/touch/colourbutton.h"
#include "configurator/keyboard/touch/key.h"

namespace configurator::touch {

// All that the table holds of the selected key.
class DetailFrame : public QGroupBox {
 public:
  enum Box { Code, Description, ShortCode, Department, Group, GroupDescription, Size, Position, Font, Boxes };

  explicit DetailFrame(const Texts& texts);

  void showKey(const DatiTasto& key, int position, const QColor& colour);
  void setTextLength(int length);
  void toggleSize();  // which is hidden at first

  std::array<QLabel*, Boxes> Label5{};
  std::array<QLineEdit*, Boxes> Text6{};
  ColourButton* Command30;  // the key's colour
};

}  // namespace configurator::touch
