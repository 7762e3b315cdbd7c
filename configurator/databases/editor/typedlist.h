#pragma once

#include <vector>

#include "configurator/databases/editor/input.h"

namespace configurator {

// The list of values that the user types from record to record. It tells in which input the next record opens, so that
// he can go on without a look at the screen.
class TypedList {
 public:
  void noteTyping(Input* input);
  void noteClick(Input* input);
  void noteStep(Input* input);  // the Tab or the Enter key has led there
  void finishEntry();           // the texts that he has typed are about to be removed from the inputs
  void finishRecord();          // he has chosen a record, maybe the same one again; calls finishEntry()

  bool hasBegun() const;  // whether he has typed anything in the shown record, or moved the focus there
  // Where a record opens behind an arrow key: in the input into which he has typed first, like the next cell of a
  // column. Until he types, it is the input to which he has moved the focus. Null: he has no list yet.
  Input* inputBehindArrow() const { return start_ != nullptr ? start_ : lastStart_; }
  // Where a record opens behind its number: in the input that he has last clicked to begin there. If the Tab or the
  // Enter key has led him to another one, he will press it again. Null: he has never clicked.
  Input* inputBehindNumber() const { return start_ != nullptr ? start_ : clickedStart_; }
  // The inputs into which he has typed since the record was shown or sent. He may have erased the text again.
  const std::vector<Input*>& typedInputs() const { return typedInputs_; }

 private:
  bool holdsText() const;

  std::vector<Input*> typedInputs_;
  Input* start_ = nullptr;         // where he has begun with the shown record; null: he has not begun yet
  Input* lastStart_ = nullptr;     // where he has begun with an earlier record
  Input* clickedStart_ = nullptr;  // where he has begun with a click
  // He may begin anew in a record that he has sent. This says what still changes start_. Move: typing, clicks and keys
  // that move the focus. Click: typing and clicks. None: nothing.
  enum class StartChange { Move, Click, None } startChange_ = StartChange::Move;
};

}  // namespace configurator
