#pragma once

#include <functional>

#include "configurator/core/report.h"

// What moves one data file between the session's configuration and the register, as a step of a whole transfer.
namespace configurator {

// How a step ended.
struct Outcome {
  enum class Kind {
    Done,
    Refused,    // done but for some records, each of which has its line in the log
    Absent,     // the register has no such thing; nothing was written
    Failed,     // the other steps can do without this one
    BrokenOff,  // the register fell silent, or the disk failed
  };
  static constexpr int AbsentCode = -1;
  static constexpr int ErrorCode = -2;  // where the register gave none

  Kind kind = Kind::Done;
  int code = 0;             // the register's, of the last thing that went wrong
  int refused = 0;          // records
  bool hasLeftOut = false;  // what the model is not sent, named in the log

  static constexpr Outcome done() { return {}; }
  static constexpr Outcome absent() { return {Kind::Absent, AbsentCode}; }
  static constexpr Outcome failed(int code = ErrorCode) { return {Kind::Failed, code}; }
  static constexpr Outcome brokenOff(int code = ErrorCode) { return {Kind::BrokenOff, code}; }

  bool hasMoved() const { return kind == Kind::Done || kind == Kind::Refused; }
  bool isComplete() const { return kind == Kind::Done || kind == Kind::Absent; }
  bool operator==(const Outcome&) const = default;
};

// Counts the records of a step by the register's codes. A refusal that gets no line in the log is not added.
class Tally {
 public:
  void add(int code);
  void leaveOut() { hasLeftOut_ = true; }  // what the model is not sent; it gets a line in the log too
  Outcome outcome() const;                 // failed when all were refused

 private:
  int taken_ = 0;
  int refused_ = 0;
  int code_ = 0;
  bool hasLeftOut_ = false;
};

// Where a step shows how it gets on: the transfer window, or a test's list.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void count(int done) = 0;            // on the step's own counter
  virtual void line(const QString& text) = 0;  // a new line of the log
};

constexpr int NotChecked = -1;  // a check could not finish, which counts as not passed

// The routines of a step that is not one of the described databases. All but the first two may throw RunTimeError.
struct Mover {
  // Writes the file and its record of ConfInfo.DAT. The folder is a draft, which counts only when the step has moved.
  Outcome (*download)(Session& session, Progress& progress) = nullptr;
  Outcome (*upload)(Session& session, Progress& progress) = nullptr;
  // Whether the file, and its side file, is as long as its header says. Asked before the register is cleared.
  bool (*isWhole)(Session& session) = nullptr;
  bool (*isOnRegister)(Session& session) = nullptr;  // null: every register of the step's models has it
};

// Runs a mover's body. An error goes to the log and to the trace file and becomes the outcome. In a headline
// of the mover's own, "%1" is the error's number.
Outcome guarded(Session& session, Progress& progress, const Trap& routine, const char* abbreviation,
                const std::function<Outcome()>& body, const QString& headline = {});

}  // namespace configurator
