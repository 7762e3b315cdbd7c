#include "configurator/databases/editor/typedlist.h"

#include <algorithm>
#include <utility>

namespace configurator {
namespace {

bool isEmpty(const Input* input) {
  return input->text().isEmpty();
}

}  // namespace

bool TypedList::holdsText() const {
  return !std::ranges::all_of(typedInputs_, isEmpty);
}

bool TypedList::hasBegun() const {
  return start_ != nullptr || holdsText();
}

void TypedList::noteTyping(Input* input) {
  if (std::ranges::find(typedInputs_, input) == typedInputs_.end())
    typedInputs_.push_back(input);
}

void TypedList::noteClick(Input* input) {
  if (startChange_ != StartChange::None && !holdsText())
    start_ = clickedStart_ = input;
}

// Behind a record that was sent, a key does not count: it may lead to the next button, and Qt itself moves the focus in
// the same way if an input is disabled.
void TypedList::noteStep(Input* input) {
  if (startChange_ == StartChange::Move && !holdsText())
    start_ = input;
}

// If he types again after he has sent the record, that counts instead, as he may go on with another list. But after he
// has begun in the same input as with the last record, or has filled several inputs at once, he only corrects
// something.
void TypedList::finishEntry() {
  std::erase_if(typedInputs_, isEmpty);
  if (!typedInputs_.empty() && startChange_ != StartChange::None) {
    start_ = typedInputs_.front();
    const bool isFinal = start_ == lastStart_ || typedInputs_.size() > 1;
    startChange_ = isFinal ? StartChange::None : StartChange::Click;
  }
  typedInputs_.clear();
}

void TypedList::finishRecord() {
  finishEntry();
  if (start_ != nullptr)
    lastStart_ = std::exchange(start_, nullptr);
  startChange_ = StartChange::Move;
}

}  // namespace configurator
