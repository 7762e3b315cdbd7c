#include "configurator/databases/editor/listtracker.h"

#include <algorithm>
#include <utility>

namespace configurator {
namespace {

bool isEmpty(const Input* input) {
  return input->text().isEmpty();
}

}  // namespace

bool ListTracker::holdsText() const {
  return !std::ranges::all_of(typedInputs_, isEmpty);
}

bool ListTracker::hasBegun() const {
  return start_ != nullptr || holdsText();
}

void ListTracker::noteTyping(Input* input) {
  if (std::ranges::find(typedInputs_, input) == typedInputs_.end())
    typedInputs_.push_back(input);
}

void ListTracker::noteClick(Input* input) {
  if (holdsText()) {
    const Input* const firstInput = typedInputs_.front();
    if (firstInput != input && firstInput != clickedStart_) {
      clicksThroughRecords_ = true;
      clickedStart_ = nullptr;
    }
  } else if (startChange_ != StartChange::None) {
    start_ = input;
    if (!clicksThroughRecords_)
      clickedStart_ = input;
  }
}

// Behind a record that was sent, a key does not count: it may lead to the next button, and Qt itself moves the focus in
// the same way if an input is disabled.
void ListTracker::noteStep(Input* input) {
  if (startChange_ == StartChange::Move && !holdsText())
    start_ = input;
}

// Who skips a field and types nothing has only had a look. Behind a record that was sent, he adds what he has
// forgotten. In both cases his list stays where it is.
void ListTracker::noteSkip(Input* firstInput, bool fillsWholeRecords) {
  if (holdsText())
    return;
  if (start_ == nullptr)
    start_ = lastStart_ != nullptr ? lastStart_ : firstInput;
  if (fillsWholeRecords || startChange_ == StartChange::Click)
    startChange_ = StartChange::None;
}

// If he types again after he has sent the record, that counts instead, as he may go on with another list. But after he
// has begun in the same input as with the last record, or has filled several inputs at once, he only corrects
// something.
void ListTracker::finishEntry() {
  std::erase_if(typedInputs_, isEmpty);
  if (!typedInputs_.empty() && startChange_ != StartChange::None) {
    start_ = typedInputs_.front();
    const bool isFinal = start_ == lastStart_ || typedInputs_.size() > 1;
    startChange_ = isFinal ? StartChange::None : StartChange::Click;
  }
  typedInputs_.clear();
}

void ListTracker::leaveRecord() {
  finishEntry();
  if (start_ != nullptr)
    lastStart_ = std::exchange(start_, nullptr);
  startChange_ = StartChange::Move;
}

}  // namespace configurator
