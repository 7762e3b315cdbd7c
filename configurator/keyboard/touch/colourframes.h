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

  void Applica80(const QColor& colour);  // on the small screen
  void Applica20(const QColor& colour);  // on the large one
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

  std::array<ColourButton*, Choices::PaletteSize> Text4{};

 Q_SIGNALS:
  void chosen(const QColor& background, const QColor& text);
};

// Any colour, by the colour box. The first backgrounds that come from there are kept for other keys.
class OwnColoursFrame : public QGroupBox {
  Q_OBJECT

 public:
  OwnColoursFrame(const Session& session, const Choices::Colours& current);

  QPushButton* Command18;  // background
  QPushButton* Command19;  // text
  std::array<ColourButton*, 6> Text9{};
  ColourButton* Text10;  // white text
  ColourButton* Text11;  // black text

 Q_SIGNALS:
  void backgroundChosen(const QColor& colour);
  void textColourChosen(const QColor& colour);

 private:
  void Command18_Click();
  void Command19_Click();

  const Choices::Colours& current_;
  std::size_t ColoriPersonalizzatiUsati = 0;
};

}  // namespace configurator::touch
