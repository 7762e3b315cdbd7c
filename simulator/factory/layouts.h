#pragma once

#include <vector>

#include "common/models.h"
#include "simulator/factory/profiles.h"

// The structure of a new register's databases. Each database has a `Layout`.
namespace simulator {

// The type of a field. An empty field is reported as "" if it is a Text, as "0,00" if it is an Amount, otherwise as
// "0".
enum class Content { Text, Number, Amount, Flags };

// A field of a record. Two numbers of the database's format decide how long the field may be and whether the register
// has it. `lengthPosition` and `presencePosition` are their positions in the format, counted from 1. If lengthPosition
// is 0, any length is allowed. If presencePosition is 0, the register always has the field.
struct Field {
  Content content;
  int lengthPosition = 0;    // the format number that tells its length or its digits
  int presencePosition = 0;  // the register has the field if this format number ...
  int minValue = 1;          // ... has at least this value
};

// One number of a database's format, such as the length of a description. Programs can change the number when they
// format the databases, but only to a value between minimum and maximum. If the maximum is 0, they cannot change the
// number. The format of the bar-code PLUs has other rules: the minimum does not count, and a maximum of 0 allows any
// value.
struct FormatNumber {
  int value = 0;
  int minimum = 0;
  int maximum = 0;
};

struct Layout {
  int databaseNumber;  // the prefix of its commands: 32 in 3213
  const char* name;
  int formatItem = 0;  // its number in the commands that format the databases
  std::vector<FormatNumber> format = {};
  int infoNumberCount = 0;              // how many format numbers its information record holds
  std::vector<int> totalSetSizes = {};  // for each set of totals, how many lengths the format has
  std::vector<int> recordCounts = {};   // for each type of record
  int infoTypeCount = 0;                // how many record types its information record can list; 0: it lists no types
  int maxRecordCount = 0;  // the most that a type can get when the databases are formatted; 0: the number is fixed
  bool hasCodes = false;   // records are found by a code, and exist only after they were inserted
  std::vector<Field> fields = {};
  std::vector<Field> stateFields = {};  // what the register itself keeps with each record
  int transferFieldCount = 0;           // how many fields DatabaseControl can read; 0: it does not know the database
  int optionalFieldIndex = -1;          // index of a field that programs may leave out although others follow; -1: none
};

std::vector<Layout> databaseLayouts(const Profile& profile, const common::RegisterModel& model);

}  // namespace simulator
