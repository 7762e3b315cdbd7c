#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "configurator/core/texts.h"

// What a new value in a database editor must meet.
namespace configurator {

class Session;
struct Database;
struct Format;

// A field of the record that is being edited.
struct Entry {
  QString read;   // from the register or the configuration
  QString typed;  // the new value; empty: as it was read
  QString fault;  // why the new value cannot be taken
};

// A new value under examination.
struct Check {
  const Session& session;
  const QString abbreviation;  // of the database
  int digits;                  // at most, in an amount
  int highest;                 // number that the field takes; 0: not known
  Entry& entry;
  Entry& partner;

  void refuse(Text reason);
  bool isTooHigh(int number) const { return highest > 0 && number > highest; }
  bool takeZero();  // false when nothing is typed; a blank stands for 0
};

struct Rule {
  void (*check)(Check& check) = nullptr;             // gives the entry its fault, or puts its value in order
  int (*highest)(const Session& session) = nullptr;  // also told as the field's hint; 0: not known
  Text hint{};
  bool bits = false;  // a word of flags, which are ticked; the field's format number tells how many there are
};

namespace rules {

void checkDescription(Check& check);
void checkAmount(Check& check);
void checkLowestAmount(Check& check);  // the partner is the highest
void checkGoodsVat(Check& check);
void checkServicesVat(Check& check);
void checkGroup(Check& check);
void checkPair(Check& check);  // both links or none
std::optional<int> wholeNumber(Check& check);

int highestVat(const Session& session);
int highestGroup(const Session& session);

inline constexpr Rule description{checkDescription};
inline constexpr Rule amount{checkAmount};
inline constexpr Rule lowestAmount{checkLowestAmount};
inline constexpr Rule goodsVat{checkGoodsVat, highestVat};
inline constexpr Rule servicesVat{checkServicesVat, highestVat};
inline constexpr Rule group{checkGroup, highestGroup};
inline constexpr Rule pair{checkPair};
inline constexpr Rule flags{.bits = true};

}  // namespace rules

// "... 24 characters."
QString withLength(const TestiLingua& texts, Text words, int length);

// Examines the new values of a record, one entry for each field; true when one of them cannot be taken.
bool CONTROLLODATI(Session& session, const Database& database, const Format& format, std::vector<Entry>& entries);

}  // namespace configurator
