#pragma once

#include <QString>

namespace keyboard_setup {

// Where a long operation on a line shows itself, and learns that the user wants it to end.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void SetBusy(const QString& operation) = 0;  // empty: it is over
  virtual void StartProgress(int maximum) = 0;
  virtual void SetProgress(int step) = 0;
  virtual void EndProgress() = 0;
  virtual bool IsAborted() const = 0;
};

// The program is busy as long as this lives, however the operation ends.
class Operation {
 public:
  Operation(Progress& progress, const QString& name, int steps = 0) : progress_(progress) {
    progress.SetBusy(name);
    if (steps > 0)
      progress.StartProgress(steps);
  }
  ~Operation() {
    progress_.EndProgress();
    progress_.SetBusy({});
  }
  Operation(const Operation&) = delete;
  Operation& operator=(const Operation&) = delete;

 private:
  Progress& progress_;
};

}  // namespace keyboard_setup
