#include "configurator/receipt/entryform.h"

#include <QVBoxLayout>
#include <algorithm>

#include "configurator/receipt/names.h"
#include "configurator/settings/faultnote.h"
#include "platform/textboxes.h"

namespace configurator::receipt {
namespace {

constexpr auto attributes = Text{292};

}  // namespace

void EntryForm::showFaults() {
  showRelatedBoxes();
  ValueBox* firstBox = nullptr;
  for (ValueBox* box : findChildren<ValueBox*>()) {
    box->showValue();
    if (!box->hasFault())
      continue;
    box->setVisibleWithCaption(true);
    for (QWidget* parent = box->parentWidget(); parent != this; parent = parent->parentWidget())
      parent->show();
    firstBox = firstBox != nullptr ? firstBox : box;
  }
  if (firstBox != nullptr)
    platform::focusAndSelect(*firstBox);
}

QList<ValueBox*> EntryForm::boxesToFill() const {
  QList<ValueBox*> boxes = findChildren<ValueBox*>();
  boxes.removeIf([this](const ValueBox* box) { return !box->isEnabled() || !box->isVisibleTo(this); });
  return boxes;
}

// The text of a line comes first, then its logo, then the values that several lines share, such as the type of message.
void EntryForm::focusFirstBox() {
  if (const QList<ValueBox*> boxes = boxesToFill(); !boxes.isEmpty())
    platform::focusAndSelect(*std::ranges::min(boxes, {}, &ValueBox::role));
}

bool EntryForm::focusNextBox() {
  const QList<ValueBox*> boxes = boxesToFill();
  const auto box = std::ranges::find(boxes, window()->focusWidget());
  const auto next =
      box == boxes.end() ? box : std::ranges::find(box + 1, boxes.end(), nextRole(**box), &ValueBox::role);
  if (next == boxes.end())
    return false;
  platform::focusAndSelect(**next);
  return true;
}

QString EntryForm::caption(Role role) const {
  return session_.texts.trimmed(role == Role::Attribute && !isEditable() ? attributes : captionOf(role));
}

void EntryForm::stackVertically(const QWidgetList& parts) {
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins({});
  layout->setSpacing(isEditable() ? faultNoteHeight() : 12);
  for (QWidget* part : parts)
    layout->addWidget(part);
}

QGridLayout& EntryForm::addGridTo(QWidget& parent) {
  auto* grid = new QGridLayout(&parent);
  grid->setVerticalSpacing(3);
  grid->setHorizontalSpacing(12);
  if (qobject_cast<QGroupBox*>(&parent) == nullptr)
    grid->setContentsMargins({});
  return *grid;
}

}  // namespace configurator::receipt
