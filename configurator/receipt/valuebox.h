#pragma once

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>

#include "configurator/receipt/items.h"

namespace configurator::receipt {

enum class Mode { Editing, Preview };

// Shows one value of a layout and stores in it what the user types.
class ValueBox : public QLineEdit {
  Q_OBJECT

 public:
  ValueBox(Role boxRole, Mode mode);

  void placeBelowCaption(QGridLayout& grid, int rowPair, int column, const QString& caption, int columnSpan = 1);
  void bind(Value& value, bool hasBlueText = false);
  void showValue();
  void setVisibleWithCaption(bool visible);
  void markAsChoice();  // bind() replaces any value other than 0, 1 and 2 by "1"

  bool hasFault() const { return value_ != nullptr && value_->hasFault(); }
  int toNumber() const { return value_->toNumber(); }

  const Role role;

 Q_SIGNALS:
  void edited();         // by the user
  void focusedByUser();  // by a click or the tab key

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;

 private:
  void storeTypedText(const QString& newText);
  void updateColours();

  Value* value_ = nullptr;
  QLabel* captionLabel_ = nullptr;
  bool hasBlueText_ = false;
  bool isChoice_ = false;
};

// The input boxes for the five values of a printed line. The boxes belong to the widget in whose layout they are
// placed.
struct LineBoxes {
  explicit LineBoxes(Mode mode);

  void bind(PrintedLine& line, bool hasBlueText = false) const;
  std::array<ValueBox*, 5> allBoxes() const { return {logo, alignment, description, attribute, font}; }

  void setTextBoxesVisible(bool visible) const;  // description, attribute and font
  void showLogoOrTextBoxes() const;              // shows either the alignment of a logo or the three boxes of a text
  void connectLogoBox() const;
  bool hasTextFault() const;

  ValueBox* logo;
  ValueBox* alignment;
  ValueBox* description;
  ValueBox* attribute;
  ValueBox* font;
};

}  // namespace configurator::receipt
