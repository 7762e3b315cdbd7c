#include "configurator/receipt/valuebox.h"

#include <QFocusEvent>

#include "configurator/settings/faultnote.h"
#include "platform/controls.h"
#include "platform/textboxes.h"

namespace configurator::receipt {
namespace {

constexpr int numberWidth = 56;
constexpr int minTextWidth = 170;

}  // namespace

ValueBox::ValueBox(Role boxRole, Mode mode) : role(boxRole) {
  if (mode == Mode::Preview) {
    setReadOnly(true);
    setFocusPolicy(Qt::NoFocus);
  }
  if (role == Role::Description) {
    setMinimumWidth(minTextWidth);
  } else {
    setFixedWidth(numberWidth);
    setAlignment(Qt::AlignCenter);
    platform::selectOnClick(*this);
  }
  connect(this, &QLineEdit::textEdited, this, &ValueBox::storeTypedText);
}

void ValueBox::placeBelowCaption(QGridLayout& grid, int rowPair, int column, const QString& caption, int columnSpan) {
  captionLabel_ = new QLabel(caption);
  captionLabel_->setBuddy(this);
  const int topMargin = isReadOnly() ? 6 : faultNoteHeight();  // a box in the row above shows its fault here
  captionLabel_->setContentsMargins(0, rowPair > 0 ? topMargin : 0, 0, 0);
  grid.addWidget(captionLabel_, 2 * rowPair, column, 1, columnSpan);
  grid.addWidget(this, 2 * rowPair + 1, column, 1, columnSpan,
                 role == Role::Description ? Qt::Alignment() : Qt::AlignLeft);
}

void ValueBox::bind(Value& value, bool hasBlueText) {
  value_ = &value;
  hasBlueText_ = hasBlueText;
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

void ValueBox::setVisibleWithCaption(bool visible) {
  setVisible(visible);
  if (captionLabel_ != nullptr)
    captionLabel_->setVisible(visible);
}

void ValueBox::markAsChoice() {
  isChoice_ = true;
}

void ValueBox::storeTypedText(const QString& newText) {
  value_->text = newText;
  value_->fault.reset();
  if (isChoice_ && newText.size() == 1)
    selectAll();  // the next digit replaces this one
  updateColours();
  Q_EMIT edited();
}

void ValueBox::updateColours() {
  BoxColours colours;
  if (isReadOnly())
    colours.background = platform::colours::lightGrey;
  else if (hasBlueText_)
    colours.text = Qt::blue;
  showFault(*this, value_->fault, colours);
}

void ValueBox::mousePressEvent(QMouseEvent* event) {
  QLineEdit::mousePressEvent(event);
  if (!isReadOnly())
    Q_EMIT focusedByUser();
}

void ValueBox::focusInEvent(QFocusEvent* event) {
  QLineEdit::focusInEvent(event);
  if (event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason)
    Q_EMIT focusedByUser();
}

LineBoxes::LineBoxes(Mode mode)
    : logo(new ValueBox(Role::Logo, mode)),
      alignment(new ValueBox(Role::Alignment, mode)),
      description(new ValueBox(Role::Description, mode)),
      attribute(new ValueBox(Role::Attribute, mode)),
      font(new ValueBox(Role::Font, mode)) {}

void LineBoxes::bind(PrintedLine& line, bool hasBlueText) const {
  logo->bind(line.logo);
  alignment->bind(line.alignment);
  description->bind(line.description, hasBlueText);
  attribute->bind(line.attribute);
  font->bind(line.font);
}

void LineBoxes::setTextBoxesVisible(bool visible) const {
  for (ValueBox* box : {description, attribute, font})
    box->setVisibleWithCaption(visible);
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
