#include "configurator/receipt/entryform.h"

#include <QVBoxLayout>
#include <algorithm>

#include "configurator/receipt/names.h"
#include "configurator/settings/faultnote.h"

namespace configurator::receipt {
namespace {

constexpr auto attributes = Text{292};

}  // namespace

void EntryForm::showFaults() {
  showBoxesRelatedToFaults();
  ValueBox* first = nullptr;
  for (ValueBox* box : findChildren<ValueBox*>()) {
    box->showValue();
    if (!box->isWrong())
      continue;
    box->setShownWithCaption(true);
    for (QWidget* holder = box->parentWidget(); holder != this; holder = holder->parentWidget())
      holder->show();
    first = first != nullptr ? first : box;
  }
  if (first != nullptr) {
    first->setFocus();
    first->deselect();  // a selection would hide the colour of the fault
  }
}

void EntryForm::focusFirstBox() {
  QList<ValueBox*> boxes = findChildren<ValueBox*>();
  boxes.removeIf([this](const ValueBox* box) { return !box->isEnabled() || !box->isVisibleTo(this); });
  if (boxes.isEmpty())
    return;
  const auto text = std::ranges::find(boxes, Role::Description, &ValueBox::role);
  ValueBox* const first = text != boxes.end() ? *text : boxes.first();
  first->setFocus();
  first->selectAll();
}

QString EntryForm::caption(Role role) const {
  return session_.texts.trimmed(role == Role::Attribute && !isEditable() ? attributes : captionOf(role));
}

void EntryForm::stackVertically(const QWidgetList& parts) {
  auto* column = new QVBoxLayout(this);
  column->setContentsMargins({});
  column->setSpacing(isEditable() ? faultNoteHeight() : 12);
  for (QWidget* part : parts)
    column->addWidget(part);
}

QGridLayout& EntryForm::addGridTo(QWidget& owner) {
  auto* grid = new QGridLayout(&owner);
  grid->setVerticalSpacing(3);
  grid->setHorizontalSpacing(12);
  if (qobject_cast<QGroupBox*>(&owner) == nullptr)
    grid->setContentsMargins({});
  return *grid;
}

}  // namespace configurator::receipt
