#pragma once

#include <QString>

namespace keyboard_setup {

// Where a long operation on a line shows itself, and learns that the user wants it to end.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void setOperation(const QString& operation) = 0;  // empty: it is over
  virtual void startProgress(int maximum) = 0;
  virtual void setProgress(int step) = 0;
  virtual void endProgress() = 0;
  virtual bool isAborted() const = 0;
};

// The program is busy as long as this lives, however the operation ends.
class Operation {
 public:
  Operation(Progress& progress, const QString& name, int steps = 0) : progress_(progress) {
    progress.setOperation(name);
    if (steps > 0)
      progress.startProgress(steps);
  }
  ~Operation() {
    progress_.endProgress();
    progress_.setOperation({});
  }
  Operation(const Operation&) = delete;
  Operation& operator=(const Operation&) = delete;

 private:
  Progress& progress_;
};

}  // namespace keyboard_setup
