#pragma once

#include <QGroupBox>
#include <QPushButton>
#include <array>

#include "configurator/keyboard/touch/choices.h"
#include "configurator/keyboard/touch/colourbutton.h"

// The parts of the edit panel in which the user chooses a key's colours.
namespace configurator::touch {

// Shows the background of the key that is being edited, with the shading that it will have on the register's screen.
class KeyPreview : public QWidget {
 public:
  KeyPreview();

  void showAsOnSmallScreen(const QColor& colour);
  void showAsOnLargeScreen(const QColor& colour);
  void clear();

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  void setGradient(const QColor& head, const QColor& foot);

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

// Lets the user choose any colour in the colour dialog. The first six background colours that he chooses there are then
// offered for the other keys, too.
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
