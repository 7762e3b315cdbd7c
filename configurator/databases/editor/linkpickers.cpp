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

const QString nameSeparator = QStringLiteral(" - ");

bool removesLink(const QString& text) {
  return text == u" " || text == u"0";
}

class Picker : public Input {
 public:
  explicit Picker(ChoiceBox* widget = new ChoiceBox) : Input(widget, widget->lineEdit()), choiceBox(*widget) {
    connect(widget, &ChoiceBox::picked, this, &Input::edited);
  }

  ChoiceBox& choiceBox;

  QString text() const override { return choiceBox.text().section(nameSeparator, 0, 0); }
  void setText(const QString& text) override { choiceBox.setText(text); }
  qint64 numberInBox() const { return platform::leadingInteger(text()); }
  void resetFor(const QString& oldValue) override {
    oldValue_ = oldValue;
    choiceBox.setText({});
  }
};

class LinkTypePicker : public Picker {
 public:
  explicit LinkTypePicker(LinkTypes types) : types_(std::move(types)) {
    for (const LinkType& type : types_)
      choiceBox.addItem(listEntryOf(type));
  }

  void resetFor(const QString& oldValue) override {
    Picker::resetFor(oldValue);
    chosenNumber_.clear();
    chosenType_.clear();
    listNumbersOfType();
  }

  // Connects this picker with the one for the number (see LinkType), so that a choice in one also updates the other. If
  // there are no types, for example because the configuration has no discounts, there is nothing to choose from, and
  // the user types both the type and the number.
  void pairWith(Input& partner) override {
    if (types_.empty())
      return;
    numberPicker_ = &dynamic_cast<Picker&>(partner);
    connect(this, &Input::edited, this, &LinkTypePicker::updateNumberForType);
    connect(numberPicker_, &Input::edited, this, &LinkTypePicker::updateTypeForNumber);
  }

 private:
  static QString listEntryOf(const LinkType& type) {
    return QString::number(type.number) + (type.name.isEmpty() ? QString() : nameSeparator + type.name);
  }

  const LinkType* findType(qint64 number) const {
    const auto type = std::ranges::find(types_, number, &LinkType::number);
    return type == types_.end() ? nullptr : &*type;
  }

  // The type of the stored link or, if there is none, the first type.
  const LinkType& defaultType() const {
    const LinkType* const storedType = findType(platform::leadingInteger(oldValue_));
    return storedType == nullptr ? types_.front() : *storedType;
  }

  void listNumbersOfType() {
    if (numberPicker_ == nullptr)
      return;
    const LinkType* const type = text().isEmpty() || removesLink(text()) ? &defaultType() : findType(numberInBox());
    listNumbersUpTo(numberPicker_->choiceBox, type == nullptr ? 0 : type->listedCount);
  }

  // Called when the user has chosen the type of a link. The link gets the number that he has chosen, even if he chose
  // the number before the type. If he has chosen no number, or if the type does not have this number, the link gets the
  // number 1.
  void updateNumberForType() {
    chosenType_ = choiceBox.text();
    const bool isLink = !text().isEmpty() && !removesLink(text());
    const LinkType* const type = findType(numberInBox());
    const qint64 number = platform::leadingInteger(chosenNumber_);
    const bool hasNumber = type != nullptr && number >= 1 && number <= type->maxNumber;
    listNumbersOfType();
    if (numberPicker_->control->isEnabled())
      numberPicker_->choiceBox.setText(!isLink ? text() : hasNumber ? chosenNumber_ : QStringLiteral("1"));
  }

  // A number without a type is no link, so it gets one. If the user takes the number back, this type goes, too.
  void updateTypeForNumber() {
    chosenNumber_ = numberPicker_->text();
    if (!control->isEnabled())
      return;
    const bool lacksType = !chosenNumber_.isEmpty() && (chosenType_.isEmpty() || removesLink(chosenType_));
    choiceBox.setText(removesLink(chosenNumber_) ? chosenNumber_
                      : lacksType                ? listEntryOf(defaultType())
                                                 : chosenType_);
  }

  const LinkTypes types_;
  Picker* numberPicker_ = nullptr;
  QString chosenNumber_;  // empty: the user has chosen none
  QString chosenType_;    // likewise
};

LinkTypes typesInUse(const Session& session, std::initializer_list<std::pair<int, Text>> typeNames) {
  LinkTypes types;
  for (const auto& [number, name] : typeNames)
    if (const int count = session.limits.discountCounts.at(static_cast<std::size_t>(number)); count > 0)
      types.push_back({number, session.texts.trimmed(name), count, count});
  return types;
}

}  // namespace

LinkTypes linkablePromotionTypes(const Session& session) {
  const Limits::PromotionLimits& limits = session.limits.promotions;
  LinkTypes types;
  for (int number = 1; number <= limits.typeCount && number < std::ssize(limits.counts); ++number) {
    const int count = limits.counts[static_cast<std::size_t>(number)];
    types.push_back({number, {}, count - 1, count});  // the last promotion belongs to the register
  }
  return types;
}

LinkTypes linkableDiscountTypes(const Session& session) {
  return typesInUse(session, {{1, percentage}, {3, amountOff}});
}

LinkTypes linkableMarkUpTypes(const Session& session) {
  return typesInUse(session, {{2, percentage}, {4, amountAdded}});
}

Input* makeLinkTypePicker(LinkTypes types) {
  return new LinkTypePicker(std::move(types));
}

Input* makeLinkNumberPicker(const RecordContext&) {
  return new Picker;
}

void listNumbersUpTo(ChoiceBox& box, int max) {
  const QString text = box.text();
  QStringList numbers;
  for (int number = 1; number <= max; ++number)
    numbers += QString::number(number);
  box.clear();
  box.addItems(numbers);
  box.setText(text);
}

}  // namespace configurator
