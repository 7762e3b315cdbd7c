#include "configurator/databases/editor/promotionpickers.h"

#include <algorithm>

#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ChoiceBox;

const QString first = QStringLiteral("1");

qint64 numberIn(const ChoiceBox& box) {
  return platform::leadingInteger(box.text());
}

}  // namespace

PromotionPickers::PromotionPickers(const Limits::LimitiPromozioni& limits, const QLineEdit& ownForm, ChoiceBox& form,
                                   ChoiceBox& kind)
    : QObject(&form), limits_(limits), ownForm_(ownForm), form_(form), kind_(kind) {
  offerNumbers(form, limits.forms);
  offerKinds();
  connect(&form, &ChoiceBox::picked, this, &PromotionPickers::formChanged);
  connect(form.lineEdit(), &QLineEdit::textEdited, this, &PromotionPickers::formChanged);
  connect(&kind, &ChoiceBox::picked, this, &PromotionPickers::kindChanged);
  connect(kind.lineEdit(), &QLineEdit::textEdited, this, &PromotionPickers::kindChanged);
  for (const QLineEdit* box : {&ownForm, static_cast<const QLineEdit*>(form.lineEdit())})
    connect(box, &QLineEdit::textChanged, this, &PromotionPickers::offerKinds);
}

void PromotionPickers::formChanged() {
  if (form_.text().isEmpty())
    return;
  if (numberIn(form_) > limits_.forms)
    form_.setText(first);
  kind_.setText(first);
}

void PromotionPickers::kindChanged() {
  if (numberIn(kind_) > kinds())
    kind_.setText(first);
  if (numberIn(kind_) > 0 && form_.text().isEmpty())  // half a link would be none
    form_.setText(QString::number(chosenForm()));
}

void PromotionPickers::offerKinds() {
  offerNumbers(kind_, kinds() - 1);
}

qint64 PromotionPickers::chosenForm() const {
  return form_.text().isEmpty() ? std::max(qint64{1}, platform::leadingInteger(ownForm_.text())) : numberIn(form_);
}

int PromotionPickers::kinds() const {
  const qint64 form = chosenForm();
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
