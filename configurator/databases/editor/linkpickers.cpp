#include "configurator/databases/editor/linkpickers.h"

#include "configurator/core/session.h"
#include "configurator/databases/editor/input.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::ChoiceBox;

constexpr auto percentage = Text{837};
constexpr auto amountOff = Text{838};
constexpr auto amountAdded = Text{839};

const QString beforeName = QStringLiteral(" - ");

bool removesLink(const QString& text) {
  return text == u" " || text == u"0";
}

class Picker : public Input {
 public:
  explicit Picker(ChoiceBox* list = new ChoiceBox) : Input(list, list->lineEdit()), choices(*list) {
    connect(list, &ChoiceBox::picked, this, &Input::edited);
  }

  ChoiceBox& choices;

  QString text() const override { return choices.text().section(beforeName, 0, 0); }
  void setText(const QString& text) override { choices.setText(text); }
  qint64 number() const { return platform::leadingInteger(text()); }
  void clearFor(const QString& valueRead) override {
    read_ = valueRead;
    choices.setText({});
  }
};

class FormPicker : public Picker {
 public:
  explicit FormPicker(LinkForms forms) : forms_(std::move(forms)) {
    for (const LinkForm& form : forms_)
      choices.addItem(listEntryOf(form));
  }

  void clearFor(const QString& valueRead) override {
    Picker::clearFor(valueRead);
    listKinds();
  }

  // If forms_ is empty, for example because the configuration has no discounts, neither picker has choices to list. The
  // user then types both numbers of the link.
  void pairWith(Input& partner) override {
    if (forms_.empty())
      return;
    kind_ = &dynamic_cast<Picker&>(partner);
    connect(this, &Input::edited, this, &FormPicker::adaptKindToForm);
    connect(kind_, &Input::edited, this, &FormPicker::adaptFormToKind);
  }

 private:
  static QString listEntryOf(const LinkForm& form) {
    return QString::number(form.number) + (form.name.isEmpty() ? QString() : beforeName + form.name);
  }

  const LinkForm* findForm(qint64 wanted) const {
    const auto found = std::ranges::find(forms_, wanted, &LinkForm::number);
    return found == forms_.end() ? nullptr : &*found;
  }

  const LinkForm& recordFormOrFirst() const {
    const LinkForm* const own = findForm(platform::leadingInteger(read_));
    return own == nullptr ? forms_.front() : *own;
  }

  void listKinds() {
    if (kind_ == nullptr)
      return;
    const LinkForm* const form = text().isEmpty() || removesLink(text()) ? &recordFormOrFirst() : findForm(number());
    listNumbersUpTo(kind_->choices, form == nullptr ? 0 : form->listedKinds);
  }

  void adaptKindToForm() {
    const bool links = !text().isEmpty() && !removesLink(text());
    listKinds();
    if (kind_->control->isEnabled())
      kind_->choices.setText(links ? QStringLiteral("1") : text());
  }

  void adaptFormToKind() {
    if (kind_->text().isEmpty() || !control->isEnabled())
      return;
    if (removesLink(kind_->text()))
      choices.setText(kind_->text());
    else if (text().isEmpty() || removesLink(text()))  // a kind without a form is no link
      choices.setText(listEntryOf(recordFormOrFirst()));
  }

  const LinkForms forms_;
  Picker* kind_ = nullptr;
};

LinkForms adjustmentForms(const Session& session, std::initializer_list<std::pair<int, Text>> named) {
  LinkForms forms;
  for (const auto& [number, name] : named)
    if (const int kinds = session.limits.discountCounts.at(static_cast<std::size_t>(number)); kinds > 0)
      forms.push_back({number, session.texts.trimmed(name), kinds, kinds});
  return forms;
}

}  // namespace

LinkForms promotionForms(const Session& session) {
  const Limits::PromotionLimits& limits = session.limits.promotions;
  LinkForms forms;
  for (int number = 1; number <= limits.forms && number < std::ssize(limits.entries); ++number) {
    const int kinds = limits.entries[static_cast<std::size_t>(number)];
    forms.push_back({number, {}, kinds - 1, kinds});  // the last promotion belongs to the register
  }
  return forms;
}

LinkForms discountForms(const Session& session) {
  return adjustmentForms(session, {{1, percentage}, {3, amountOff}});
}

LinkForms markUpForms(const Session& session) {
  return adjustmentForms(session, {{2, percentage}, {4, amountAdded}});
}

Input* makeLinkTypePicker(LinkForms discountOrPromotionForms) {
  return new FormPicker(std::move(discountOrPromotionForms));
}

Input* makeLinkNumberPicker(const RecordView&) {
  return new Picker;
}

void listNumbersUpTo(ChoiceBox& box, int last) {
  const QString text = box.text();
  QStringList numbers;
  for (int number = 1; number <= last; ++number)
    numbers += QString::number(number);
  box.clear();
  box.addItems(numbers);
  box.setText(text);
}

}  // namespace configurator
