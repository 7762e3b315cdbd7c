#pragma once

#include <QComboBox>

#include "configurator/keyboard/touch/colourframes.h"
#include "configurator/keyboard/touch/functionframe.h"
#include "configurator/keyboard/touch/keygrid.h"

namespace configurator::touch {

// Edits the function, text, size, colours and font of one key. The panel changes only a copy of the key. When the user
// confirms the changes, the signal applied() passes this copy on.
class EditPanel : public QWidget {
  Q_OBJECT

 public:
  explicit EditPanel(Session& session);

  void addChoices(const Choices& choices, const Keyboard& keyboard);
  void edit(const Key& key, const PageLayout& pageLayout, int position);
  bool isChanged() const { return editedKey() != originalKey_; }

  FunctionFrame* functionFrame;
  KeyGrid* keyGrid;  // the page of the key, with all other keys in black
  QPushButton* standardButton;
  QPushButton* wideButton;
  QPushButton* tallButton;
  QPushButton* largeButton;
  QGroupBox* fontGroup;
  QComboBox* fontBox;
  KeyPreview* preview;
  PaletteFrame* paletteFrame;
  CustomColoursFrame* customColoursFrame;
  QPushButton* applyButton;
  QPushButton* cancelButton;

 Q_SIGNALS:
  void applied(const configurator::touch::Key& key);
  void cancelled();

 private:
  std::array<QPushButton*, 4> sizeButtons() const { return {standardButton, wideButton, tallButton, largeButton}; }
  QWidget* buildKeyGrid();
  QWidget* buildSizes();
  QWidget* buildFont();
  QWidget* buildPreview();
  void arrangeControls();

  void chooseSize(KeySize size);
  void setKeyBackground(const QColor& colour);
  void setTextColour(const QColor& colour);
  void drawPage();
  Key editedKey() const;
  void applyKey();
  QString textFault(const Key& key) const;

  Session& session_;
  Key key_;
  Key originalKey_;  // the key as it was when the panel opened
  Choices::Colours colours_;
  KeySize keySize_ = KeySize::Standard;
  PageLayout pageLayout_;
  int position_ = 0;
};

}  // namespace configurator::touch
