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
  void setGradient(const QColor& topColour, const QColor& bottomColour);

  QColor topColour_ = defaultColour;
  QColor bottomColour_ = defaultColour;
};

class PaletteFrame : public QGroupBox {
  Q_OBJECT

 public:
  explicit PaletteFrame(const Texts& texts);
  void setColours(const std::vector<Choices::Colours>& colours);

  std::array<ColourButton*, Choices::PaletteSize> samples{};

 Q_SIGNALS:
  void coloursChosen(const QColor& background, const QColor& textColour);
};

// Lets the user choose any colour in the colour dialog. The first six background colours that he chooses there are then
// offered for the other keys, too.
class CustomColoursFrame : public QGroupBox {
  Q_OBJECT

 public:
  CustomColoursFrame(const Session& session, const Choices::Colours& currentColours);

  QPushButton* chooseBackgroundButton;
  QPushButton* chooseTextColourButton;
  std::array<ColourButton*, 6> backgroundSamples{};
  ColourButton* whiteTextButton;
  ColourButton* blackTextButton;

 Q_SIGNALS:
  void backgroundChosen(const QColor& colour);
  void textColourChosen(const QColor& colour);

 private:
  void pickBackground();
  void pickTextColour();

  const Choices::Colours& currentColours_;
  std::size_t nextSample_ = 0;
};

}  // namespace configurator::touch
