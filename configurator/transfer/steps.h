#pragma once

#include <set>
#include <span>
#include <vector>

#include "configurator/configurations/datafiles.h"
#include "configurator/databases/engine/database.h"

namespace configurator {

// The data that the user chooses together, in the order of their boxes.
enum class Group { Databases, BarCodePlu, Settings, Keyboard, Operators, Accounts };
using Groups = std::set<Group>;

// A data file on its way between a configuration and a register.
struct Step {
  // The database on the register.
  struct Place {
    int number = 0;          // opens its commands; 0: the file holds none of the register's databases
    const char* parts = "";  // in which it is cleared before an upload
    int mismatch = 0;        // what an upload ends with when the register has no room for the file
  };
  // Who moves the file: the engine of all databases, or routines of its own. While there is nobody yet, transfers pass
  // over the step without a word.
  struct Mover {
    using Routine = Outcome (*)(Session& session, Progress& progress);
    const Database* database = nullptr;
    Routine download = nullptr;
    Routine upload = nullptr;
  };

  const char* abbreviation;  // datafiles.h has what else there is to know of the file
  Group group;
  int counter;          // its place among the window's
  int turn;             // in an upload; a download takes the steps as they stand
  quint32 onlyFor = 0;  // models of this trait; 0: all
  bool (*refuses)(const Session& session, ModoTrasferimento mode) = nullptr;  // what some of them do not tell or take
  Place place{};
  Mover mover{};
  void (*create)(Session& session) = nullptr;  // for a new configuration, when the default one does not have the file

  const DataFile& file() const { return *findDataFile(QString(abbreviation)); }
  bool isBuilt() const { return mover.database != nullptr || mover.download != nullptr; }
  bool isKnownTo(const Session& session) const { return session.isAmong(onlyFor); }
  bool isRefusedBy(const Session& session, ModoTrasferimento mode) const {
    return refuses != nullptr && refuses(session, mode);
  }
};

std::span<const Step> transferSteps();

// The group whose box decides on the step: databases that can only be formatted together travel together.
Group boxOf(const Session& session, const Step& step);

// What a transfer of these groups has to do, in its order.
std::vector<const Step*> chosenSteps(const Session& session, ModoTrasferimento mode, const Groups& groups,
                                     std::span<const Step> steps);

}  // namespace configurator
