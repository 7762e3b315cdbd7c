#pragma once

#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <array>

#include "configurator/core/texts.h"
#include "configurator/keyboard/touch/colourbutton.h"
#include "configurator/keyboard/touch/key.h"

namespace configurator::touch {

// Shows the fields of the selected key.
class DetailFrame : public QGroupBox {
 public:
  enum Box { Code, Description, ShortCode, Department, Group, GroupDescription, Size, Position, Font, BoxCount };

  explicit DetailFrame(const Texts& texts);

  void showKey(const Key& key, int positionIndex, const QColor& background);
  void addTextLimitToCaption(int length);
  void toggleSizeVisibility();  // the size is hidden at first

  std::array<QLabel*, BoxCount> captionLabels{};
  std::array<QLineEdit*, BoxCount> valueBoxes{};
  ColourButton* colourSample;
};

}  // namespace configurator::touch
