#pragma once

#include <QString>

namespace keyboard_setup {

// Shows the user how far a long operation with the keyboard has got, and tells the operation whether the user wants to
// abort it.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void setRunningOperation(const QString& name) = 0;  // empty: the operation is over
  virtual void startProgress(int maximum) = 0;
  virtual void setProgress(int step) = 0;
  virtual void endProgress() = 0;
  virtual bool isAborted() const = 0;
};

// Marks the program as busy while this object exists, so that the program is free again even if the operation throws.
class Operation {
 public:
  Operation(Progress& progress, const QString& name, int stepCount = 0) : progress_(progress) {
    progress.setRunningOperation(name);
    if (stepCount > 0)
      progress.startProgress(stepCount);
  }
  ~Operation() {
    progress_.endProgress();
    progress_.setRunningOperation({});
  }
  Operation(const Operation&) = delete;
  Operation& operator=(const Operation&) = delete;

 private:
  Progress& progress_;
};

}  // namespace keyboard_setup
