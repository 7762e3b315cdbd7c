#pragma once

#include <functional>

#include "configurator/core/report.h"

// How one data file is moved between the session's configuration and the register, as one step of a transfer.
namespace configurator {

struct Outcome {
  enum class Kind {
    Done,
    Partial,  // done except for some records, which the log names
    Absent,   // nothing was written, usually because the register lacks this kind of data
    Failed,   // this step has failed, but the transfer goes on with the others
    Aborted,  // the register fell silent, or the disk failed
  };
  static constexpr int NoUsableData = -1;  // the data are missing, or their format cannot be read
  static constexpr int LocalError = -2;    // for errors without a code of the register

  Kind kind = Kind::Done;
  int code = 0;               // 0, or the last error: a result code of the register, NoUsableData or LocalError
  int refusedCount = 0;       // number of refused records
  bool isIncomplete = false;  // something was not sent, or was lost on the register; the log names it

  static constexpr Outcome done() { return {}; }
  static constexpr Outcome absent() { return {Kind::Absent, NoUsableData}; }
  static constexpr Outcome failed(ResultCode code = LocalError) { return {Kind::Failed, code}; }
  static constexpr Outcome aborted(ResultCode code = LocalError) { return {Kind::Aborted, code}; }

  bool hasTransferredData() const { return kind == Kind::Done || kind == Kind::Partial; }
  bool isDoneOrAbsent() const { return kind == Kind::Done || kind == Kind::Absent; }
  bool operator==(const Outcome&) const = default;
};

// Counts what the register accepts and refuses in a step. add() gets the register's result code: 0, or an error code.
// Whoever passes an error code must also write a line about it to the log.
class Tally {
 public:
  void add(ResultCode code);
  void noteDataNotSent() { isIncomplete_ = true; }  // the caller writes a line about it to the log
  Outcome outcome() const;                          // Failed if all records were refused

 private:
  int acceptedCount_ = 0;
  int refusedCount_ = 0;
  int lastError_ = 0;
  bool isIncomplete_ = false;
};

// Shows how far a step of a transfer has got. The transfer window implements it, and so do tests.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void showRecordsDone(int count) = 0;    // on the step's own counter
  virtual void addLine(const QString& text) = 0;  // a new line of the log

  // Whether the log of the running upload already says that the register has refused the keyboard's layout code. An
  // upload may send this code twice, with the settings and with the keyboard, but the log names the refusal only once.
  bool hasLoggedLayoutRefusal = false;
  // Whether the register belonged to another shop than the configuration when the running upload began. Later the shops
  // cannot be compared, because the upload gives the register the configuration's shop name.
  bool isOtherShopsRegister = false;
};

constexpr int NotChecked = -1;  // result of a check that could not be done or finished; it counts as not passed

// The functions that transfer one data file, if the routines that all databases share cannot do it. Only
// isFileComplete() and isOnRegister() may throw RunTimeError.
struct Mover {
  // Writes the data file, and its record in ConfInfo.DAT if it has one, into a temporary folder. The configuration
  // gets the new file only if the outcome hasTransferredData().
  Outcome (*download)(Session& session, Progress& progress) = nullptr;
  Outcome (*upload)(Session& session, Progress& progress) = nullptr;
  // Whether the data file is complete. If it has been cut off, the upload ends before the register is cleared.
  bool (*isFileComplete)(Session& session) = nullptr;
  bool (*isOnRegister)(Session& session) = nullptr;  // null: every register of the step's models has the data
};

// Runs `body`, which transfers a data file. An error is written to the log and to the trace file, and decides the
// outcome. `headline` replaces the default headline in the log; "%1" in it stands for the error's number and "%2" for
// its description.
Outcome attemptTransfer(Session& session, Progress& progress, const ErrorContext& routine, const char* abbreviation,
                        const std::function<Outcome()>& body, const QString& headline = {});

}  // namespace configurator
