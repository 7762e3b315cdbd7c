#pragma once

#include <vector>

#include "common/models.h"
#include "simulator/factory/profiles.h"

// How the databases of a new register are built: one description for each.
namespace simulator {

// What a field takes, and what it reads when nothing is stored: an empty text, "0" or "0,00".
enum class Content { Text, Number, Amount, Flags };

// A format number is counted from 1; 0 stands for none.
struct Field {
  Content content;
  int limit = 0;     // the format number that tells its length or its digits
  int presence = 0;  // the format number that tells whether the register has the field ...
  int from = 1;      // ... from this value on
};

// With a maximum, the number can be chosen when the databases are formatted, even where it leaves no choice.
struct FormatNumber {
  int value = 0;
  int minimum = 0;
  int maximum = 0;
};

struct Layout {
  int database;  // opens the numbers of its commands: 32 in 3213
  const char* name;
  int formatItem = 0;  // its number in the commands that format the databases
  std::vector<FormatNumber> format = {};
  int informed = 0;                 // how many format numbers its information record holds
  std::vector<int> totalSets = {};  // so many numbers about the lengths of its totals, set by set
  std::vector<int> records = {};    // for each type
  int typesInformed = 0;            // places for the types in its information; 0: its records have no type
  int mostRecords = 0;  // that a type can be given when the databases are formatted; 0: their number is fixed
  bool byCode = false;  // records are found by a code and exist once they are written
  std::vector<Field> fields = {};
  std::vector<Field> account = {};  // what the register itself keeps with each record
  int transferred = 0;              // how many fields the database transfer knows
  int optionalField = -1;           // that senders may leave out of the middle
};

std::vector<Layout> layouts(const Profile& profile, const common::RegisterModel& model);

}  // namespace simulator
