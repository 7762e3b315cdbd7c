#pragma once

#include <QComboBox>

#include "configurator/keyboard/touch/colourframes.h"
#include "configurator/keyboard/touch/functionframe.h"
#include "configurator/keyboard/touch/keygrid.h"

namespace configurator::touch {

// One key's function, text, size, colours and font. It works on a copy, which the editor takes or drops.
class EditPanel : public QWidget {
  Q_OBJECT

 public:
  explicit EditPanel(Session& session);

  void setChoices(const Choices& choices, const Keyboard& keyboard);
  void edit(const DatiTasto& key, const PageLayout& page, int position);
  bool isChanged() const { return edited() != untouched_; }

  FunctionFrame* Frame5;
  KeyGrid* Command17;     // the page, with the other keys in black
  QPushButton* Command8;  // standard size
  QPushButton* Command6;  // double width
  QPushButton* Command7;  // double height
  QPushButton* Command5;  // both
  QGroupBox* Frame13;     // font
  QComboBox* Combo1;
  KeyPreview* Picture1;
  PaletteFrame* Frame3;
  OwnColoursFrame* Frame8;
  QPushButton* Command15;  // apply
  QPushButton* Command16;  // cancel

 Q_SIGNALS:
  void applied(const configurator::touch::DatiTasto& key);
  void cancelled();

 private:
  std::array<QPushButton*, 4> sizeCommands() const { return {Command8, Command6, Command7, Command5}; }
  QWidget* buildPage();
  QWidget* buildSizes();
  QWidget* buildFont();
  QWidget* buildPreview();
  void arrange();

  void chooseSize(KeySize size);
  void setBackground(const QColor& colour);
  void setTextColour(const QColor& colour);
  void showPage();
  DatiTasto edited() const;
  void Command15_Click();
  QString textFault(const DatiTasto& key) const;

  Session& session_;
  DatiTasto key_;
  DatiTasto untouched_;  // as the panel began with it
  Choices::Colours colours_;
  KeySize DimensioneScelta = KeySize::Standard;
  PageLayout page_;
  int position_ = 0;
};

}  // namespace configurator::touch
