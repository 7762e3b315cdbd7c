#pragma once

#include <vector>

#include "configurator/databases/editor/input.h"

namespace configurator {

// Follows the list that the user types from record to record, and tells in which input the next record opens. So he can
// go on without a look at the screen.
class ListTracker {
 public:
  void noteTyping(Input* input);
  void noteClick(Input* input);
  void noteStep(Input* input);  // the Tab key has led there
  // The Enter key has skipped a field. With fillsWholeRecords, his list goes on where this record has opened, wherever
  // he types first.
  void noteSkip(Input* firstInput, bool fillsWholeRecords);
  void finishEntry();  // the texts that he has typed are about to be removed from the inputs
  void leaveRecord();  // he has chosen another record, or the same one again

  bool hasBegun() const;  // whether he has typed anything in the shown record, or moved the focus there
  // Where a record opens behind an arrow key: in the input into which he typed first in the last record, like the next
  // cell of a column. Null: he has no list yet.
  Input* startBehindArrow() const { return start_ != nullptr ? start_ : lastStart_; }
  // Where a record opens behind its number: in the input on which he last clicked to begin. If the Tab or the Enter key
  // led him to his input, he will press it again. Null: he has never clicked, or he fills in whole records and clicks
  // on a further input of each.
  Input* startBehindNumber() const { return start_ != nullptr ? start_ : clickedStart_; }
  // The inputs into which he has typed since the record was shown or sent. He may have erased the text again.
  const std::vector<Input*>& typedInputs() const { return typedInputs_; }

 private:
  bool holdsText() const;

  std::vector<Input*> typedInputs_;
  // Where he has begun with the shown record: the input into which he typed first or, until he types, the one to which
  // he moved the focus. Null: he has not begun yet.
  Input* start_ = nullptr;
  Input* lastStart_ = nullptr;         // start_ of the last record in which he had begun
  Input* clickedStart_ = nullptr;      // the last start_ that he clicked; stays null with clicksThroughRecords_
  bool clicksThroughRecords_ = false;  // he begins a record without a click, and clicks on its further inputs
  // He may begin anew in a record that he has sent. This says what still changes start_. Move: typing, clicks and keys
  // that move the focus. Click: typing and clicks. None: nothing.
  enum class StartChange { Move, Click, None } startChange_ = StartChange::Move;
};

}  // namespace configurator
