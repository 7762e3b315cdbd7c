#pragma once

#include <QString>
#include <vector>

#include "configurator/databases/engine/description.h"

// How the new values of a record are examined.
namespace configurator {

// A field of the record that is being edited.
struct Entry {
  QString read;   // from the register or the configuration
  QString typed;  // the new value; empty: as it was read
  QString fault;  // why the new value cannot be taken
};

// A new value under examination.
struct Check {
  const RecordView& record;
  const Field& field;
  Entry& entry;
  Entry& partner;

  Check ofPartner() const { return {record, (&field)[field.partner], partner, entry}; }
  bool hasPartner() const;  // the register keeps it
  bool isRight() const { return entry.fault.isEmpty(); }
  int highest() const;  // number that the field takes; 0: not known
  bool isTooHigh(double number) const;
  int amountDigits() const;
  int amountDecimals() const;

  void refuse(Text reason);
  void refuseRange(int lowest, int highest, Text reason);  // tells it, unless the highest is 0
  bool takeZero();                                         // false when nothing is typed; a blank stands for 0
  void takeRead();  // when nothing is typed; without the blanks that a register fills a number up with
};

namespace reasons {
inline constexpr auto badCharacter = Text{706};
inline constexpr auto outOfRange = Text{843};
}  // namespace reasons

QString lengthFault(const Texts& texts, int longest);
QString lengthFault(const RecordView& record, const Field& field, const QString& typed);  // empty: the text fits

// Examines the new values of a record, one entry for each field; true when one of them cannot be taken.
bool findFaults(const RecordView& record, std::vector<Entry>& entries);

}  // namespace configurator
