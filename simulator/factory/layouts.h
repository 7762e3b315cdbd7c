#pragma once

#include <vector>

#include "common/models.h"
#include "simulator/factory/profiles.h"

// How the databases of a new register are built: one description for each.
namespace simulator {

// What a field holds. An empty field is read as an empty text, an amount as "0,00", anything else as "0".
enum class Content { Text, Number, Amount, Flags };

// A field of a record. Format numbers are counted from 1; 0: none.
struct Field {
  Content content;
  int limit = 0;     // the format number that tells its length or its digits
  int presence = 0;  // the register has the field if this format number ...
  int from = 1;      // ... has at least this value
};

// A number in the format of a database. If the maximum is 0, programs do not send this number when they format all
// databases. Otherwise they send it, even if minimum and maximum are equal.
struct FormatNumber {
  int value = 0;
  int minimum = 0;
  int maximum = 0;
};

struct Layout {
  int database;  // the prefix of its commands: 32 in 3213
  const char* name;
  int formatItem = 0;  // its number in the commands that format the databases
  std::vector<FormatNumber> format = {};
  int informed = 0;                 // how many format numbers its information record holds
  std::vector<int> totalSets = {};  // for each set of totals, how many lengths the format has
  std::vector<int> records = {};    // how many, for each type
  int typesInformed = 0;            // how many types its information record has room for; 0: records have no type
  int mostRecords = 0;  // the most that a type can get when the databases are formatted; 0: the number is fixed
  bool byCode = false;  // records are found by a code and exist once they are written
  std::vector<Field> fields = {};
  std::vector<Field> account = {};  // what the register itself keeps with each record
  int transferred = 0;              // how many fields the database transfer knows
  int optionalField = -1;           // index of a field that programs may leave out although others follow; -1: none
};

std::vector<Layout> layouts(const Profile& profile, const common::RegisterModel& model);

}  // namespace simulator
