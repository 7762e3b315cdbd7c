#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <array>

#include "configurator/keyboard/touch/choices.h"
#include "configurator/keyboard/touch/colourbutton.h"

// The colours of the key in the edit panel.
namespace configurator::touch {

// The key as the register shades it.
class KeyPreview : public QWidget {
 public:
  KeyPreview();

  void showOnSmallScreen(const QColor& colour);
  void showOnLargeScreen(const QColor& colour);
  void clear();

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void shade(const QColor& head, const QColor& foot);

  QColor head_ = plainKey;
  QColor foot_ = plainKey;
};

class PaletteFrame : public QGroupBox {
  Q_OBJECT

 public:
  explicit PaletteFrame(const Texts& texts);
  void setColours(const std::vector<Choices::Colours>& colours);

  std::array<ColourButton*, Choices::PaletteSize> samples{};

 Q_SIGNALS:
  void chosen(const QColor& background, const QColor& text);
};

// Any colour, by the colour box. The first backgrounds that come from there are kept for other keys.
class OwnColoursFrame : public QGroupBox {
  Q_OBJECT

 public:
  OwnColoursFrame(const Session& session, const Choices::Colours& current);

  QPushButton* chooseBackground;
  QPushButton* chooseTextColour;
  std::array<ColourButton*, 6> keptBackgrounds{};
  ColourButton* whiteText;
  ColourButton* blackText;

 Q_SIGNALS:
  void backgroundChosen(const QColor& colour);
  void textColourChosen(const QColor& colour);

 private:
  void pickBackground();
  void pickTextColour();

  const Choices::Colours& current_;
  std::size_t kept_ = 0;
};

}  // namespace configurator::touch
