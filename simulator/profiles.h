#pragma once

#include <QString>
#include <span>
#include <vector>

#include "common/models.h"

// What registers leave the factory with: one row for each model, one description for each database.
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

// A minimum below the maximum: the number can be chosen when the databases are formatted.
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

struct FactoryRecord {
  int database;
  int type;    // 0: every one
  int number;  // 0: every one that has no line of its own
  const char* italian;
  const char* english;
  const char* fields;           // separated by ";"; "*" is the name above, "#" the number
  const char* brief = nullptr;  // in place of the name where there is no room for that
};

struct FactoryParameter {
  const char* kind;
  int first, last;       // identifiers
  const char* value;     // several, separated by "|", take turns
  int minimum, maximum;  // of a number; a text's longest length and a register's digits are the maximum
  quint32 traits = 0;    // of the models that have it; 0: all
  bool locked = false;   // can be read only
};

// A stretch of keys with the number by which it is asked for.
struct KeyGroup {
  int number;
  int first, count;
  std::vector<int> missing = {};  // numbers that have no key: hidden, and permitted to nobody
};

struct Profile {
  const char* model;
  const char* identity;    // a letter, then the version
  const char* release;     // empty: the register does not tell it
  const char* lineWidths;  // characters on a line, for each font
  int prices;
  int vatLinks;  // 2: services have a rate of their own
  int textLength;
  int departments, internalPlus, barCodePlus, groups, operators, accounts, tickets;
  int cash;                      // Euro and currencies
  std::vector<int> adjustments;  // discounts and mark-ups, for each of their types
  std::vector<int> promotions;   // for each of their types
  std::vector<KeyGroup> keys;
};

const Profile& findProfile(const QString& model);  // InvalidCall when there is none
std::vector<Layout> layouts(const Profile& profile, const common::RegisterModel& model);
std::span<const FactoryRecord> factoryRecords();
std::vector<FactoryParameter> factoryParameters(const Profile& profile);
// What the keys of a layer do, one after the other: parameter and function, two hexadecimal digits each.
QString factoryKeys(int layer, int departments);

}  // namespace simulator
