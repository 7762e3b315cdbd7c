#include "configurator/databases/promotionpickers.h"

#include <QLineEdit>

#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ChoiceBox;

const QString first = QStringLiteral("1");

qint64 numberIn(const ChoiceBox& box) {
  return platform::leadingInteger(box.text());
}

}  // namespace

PromotionPickers::PromotionPickers(const Limits::LimitiPromozioni& limits, ChoiceBox& form, ChoiceBox& kind)
    : QObject(&form), limits_(limits), form_(form), kind_(kind) {
  offerNumbers(form, limits.forms);
  offerNumbers(kind, limits.entries[1] - 1);
  connect(&form, &ChoiceBox::picked, this, &PromotionPickers::formChanged);
  connect(form.lineEdit(), &QLineEdit::textEdited, this, &PromotionPickers::formChanged);
  connect(&kind, &ChoiceBox::picked, this, &PromotionPickers::kindChanged);
  connect(kind.lineEdit(), &QLineEdit::textEdited, this, &PromotionPickers::kindChanged);
}

void PromotionPickers::formChanged() {
  if (form_.text().isEmpty())
    return;
  if (numberIn(form_) > limits_.forms)
    form_.setText(first);
  offerNumbers(kind_, kinds() - 1);
  kind_.setText(first);
}

void PromotionPickers::kindChanged() {
  if (numberIn(kind_) > kinds())
    kind_.setText(first);
}

int PromotionPickers::kinds() const {
  const qint64 form = numberIn(form_);
  return form >= 0 && form < qint64(limits_.entries.size()) ? limits_.entries[static_cast<std::size_t>(form)] : 0;
}

void offerNumbers(ChoiceBox& box, int last) {
  const QString text = box.text();
  box.clear();
  for (int number = 1; number <= last; ++number)
    box.addItem(QString::number(number));
  box.setText(text);
}

}  // namespace configurator
