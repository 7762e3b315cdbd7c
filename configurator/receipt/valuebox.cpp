#include "configurator/receipt/valuebox.h"

#include <QFocusEvent>

#include "configurator/settings/faultnote.h"
#include "platform/controls.h"

namespace configurator::receipt {
namespace {

constexpr int numberWidth = 56;
constexpr int minTextWidth = 170;

}  // namespace

ValueBox::ValueBox(Role what, Mode use) : role(what) {
  if (use == Mode::Preview) {
    setReadOnly(true);
    setFocusPolicy(Qt::NoFocus);
  }
  if (role == Role::Description) {
    setMinimumWidth(minTextWidth);
  } else {
    setFixedWidth(numberWidth);
    setAlignment(Qt::AlignCenter);
  }
  connect(this, &QLineEdit::textEdited, this, &ValueBox::storeTypedText);
}

void ValueBox::placeBelowCaption(QGridLayout& grid, int rowPair, int column, const QString& caption, int columnCount) {
  caption_ = new QLabel(caption);
  caption_->setBuddy(this);
  const int topMargin = isReadOnly() ? 6 : faultNoteHeight();  // a box in the row above shows its fault here
  caption_->setContentsMargins(0, rowPair > 0 ? topMargin : 0, 0, 0);
  grid.addWidget(caption_, 2 * rowPair, column, 1, columnCount);
  grid.addWidget(this, 2 * rowPair + 1, column, 1, columnCount,
                 role == Role::Description ? Qt::Alignment() : Qt::AlignLeft);
}

void ValueBox::bind(Value& value, bool blue) {
  value_ = &value;
  blue_ = blue;
  setEnabled(value.isAvailable);
  if (isChoice_ && !QStringList{"0", "1", "2"}.contains(value.text))
    value.text = "1";
  showValue();
}

void ValueBox::showValue() {
  if (value_ == nullptr)
    return;
  setText(value_->isAvailable ? value_->text : QString());
  setCursorPosition(0);
  updateColours();
}

void ValueBox::setVisibleWithCaption(bool shown) {
  setVisible(shown);
  if (caption_ != nullptr)
    caption_->setVisible(shown);
}

void ValueBox::markAsChoice() {
  isChoice_ = true;
}

void ValueBox::storeTypedText(const QString& typed) {
  value_->text = typed;
  value_->fault.reset();
  if (isChoice_ && typed.size() == 1)
    selectAll();  // the next digit replaces this one
  updateColours();
  Q_EMIT edited();
}

void ValueBox::updateColours() {
  BoxColours colours;
  if (isReadOnly())
    colours.background = platform::colours::lightGrey;
  else if (blue_)
    colours.text = Qt::blue;
  showFault(*this, value_->fault, colours);
}

void ValueBox::mousePressEvent(QMouseEvent* event) {
  QLineEdit::mousePressEvent(event);
  if (isReadOnly())
    return;
  if (isChoice_)
    selectAll();
  Q_EMIT focusedByUser();
}

void ValueBox::focusInEvent(QFocusEvent* event) {
  QLineEdit::focusInEvent(event);
  if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
    Q_EMIT focusedByUser();
}

LineBoxes::LineBoxes(Mode use)
    : logo(new ValueBox(Role::Logo, use)),
      alignment(new ValueBox(Role::Alignment, use)),
      description(new ValueBox(Role::Description, use)),
      attribute(new ValueBox(Role::Attribute, use)),
      font(new ValueBox(Role::Font, use)) {}

void LineBoxes::bind(PrintedLine& line, bool blue) const {
  logo->bind(line.logo);
  alignment->bind(line.alignment);
  description->bind(line.description, blue);
  attribute->bind(line.attribute);
  font->bind(line.font);
}

void LineBoxes::setTextBoxesVisible(bool shown) const {
  for (ValueBox* box : {description, attribute, font})
    box->setVisibleWithCaption(shown);
}

void LineBoxes::showLogoOrTextBoxes() const {
  const bool isLogo = logo->toNumber() > 0;
  alignment->setVisibleWithCaption(isLogo);
  setTextBoxesVisible(!isLogo);
}

void LineBoxes::connectLogoBox() const {
  QObject::connect(logo, &ValueBox::edited, logo, [boxes = *this] { boxes.showLogoOrTextBoxes(); });
}

bool LineBoxes::hasTextFault() const {
  return description->hasFault() || attribute->hasFault() || font->hasFault();
}

}  // namespace configurator::receipt
