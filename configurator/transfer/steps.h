#pragma once

#include <set>
#include <span>
#include <vector>

#include "configurator/core/datafiles.h"
#include "configurator/core/mover.h"
#include "configurator/databases/engine/database.h"

namespace configurator {

// The data that the user chooses together, in the order of their boxes.
enum class Group { Databases, BarCodePlu, Settings, Keyboard, Operators, Accounts };
using Groups = std::set<Group>;
Groups allGroups();

// The transfer window's counters, in the order of their numbers.
// clang-format off
enum class Counter {
  Departments, InternalPlu, BarCodePlu, Payments, HourBands, MerchandiseGroups, VatRates, Discounts, Flags, Descriptors, Dates,
  Numbers, Totalizers, Keyboard, Accounts, Promotions, Operators, Tickets, IndirectAccess, Variants, Tables, Levels,
  None,
};
// clang-format on

// A data file on its way between a configuration and a register.
struct Step {
  // How the window, the log and the history speak of the step.
  struct Words {
    enum class Form {
      Database,  // "    DB name"; the history also tells the direction
      Short,     // "    name"; a failure is explained, either way
      Quiet,     // the tail of an upload, of which nothing is said unless it breaks off
    };
    enum class Failure {  // of a download; that of an upload is plain
      Plain,              // "    KO."
      SpacedCode,         // "    KO. (5)"
      TightCode,          // "    KO.(5)"
      CodeBelowReason,    // the same below the reason
    };
    Text caption{};  // of its counter
    Failure failure = Failure::Plain;
    Form form = Form::Database;
    Text name{};                         // none: the file's
    Text uploadName{};                   // none: as in a download
    Text uploadTitle{};                  // the whole line; none: made of the name
    Text notTaken{};                     // said of a register that refuses the upload; none: nothing is
    const char* shortCaption = nullptr;  // in place of the caption, which is its tool tip then
  };

  const DataFile& file;
  Group group;
  Counter counter;
  int uploadTurn;       // a download takes the steps as they stand
  quint32 onlyFor = 0;  // models of this trait; 0: all
  quint32 notFor = 0;
  bool (*refuses)(const Session& session, TransferMode mode) = nullptr;  // what some of them do not tell or take
  Words words{};
  // What is compared with the register before that is cleared, and the result of the load when it does not fit.
  const Database* database = nullptr;
  int misfitCode = 0;
  const Mover* mover = nullptr;  // routines of its own that move the file; null: the engine of all databases
  // A new configuration fails to get a file that the default one lacks, unless it is made or may be missing.
  void (*create)(Session& session) = nullptr;
  bool (*defaultMayLack)(const Session& session) = nullptr;  // such a file is looked for on every model

  bool isQuiet() const { return words.form == Words::Form::Quiet; }
  bool isKnownTo(const Session& session) const {
    return session.isAmong(onlyFor) && (notFor == 0 || !session.isAmong(notFor));
  }
  bool isRefusedBy(const Session& session, TransferMode mode) const {
    return refuses != nullptr && refuses(session, mode);
  }

  // As a Mover has them, whoever moves the file.
  Outcome download(Session& session, Progress& progress) const;
  Outcome upload(Session& session, Progress& progress) const;
  bool isWhole(Session& session) const;
  bool isOnRegister(Session& session) const;
};
using Steps = std::vector<const Step*>;

std::span<const Step> transferSteps();
const Step* findStep(const Steps& steps, const DataFile& file);  // null when none moves it

// The group whose box decides on the step: databases that can only be formatted together travel together.
Group decidingGroup(const Session& session, const Step& step);

// What a transfer of these groups has to do, in its order.
Steps chosenSteps(const Session& session, TransferMode mode, const Groups& groups, std::span<const Step> steps);

}  // namespace configurator
