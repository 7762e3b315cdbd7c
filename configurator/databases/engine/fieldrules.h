#pragma once

#include <QString>
#include <vector>

#include "configurator/databases/engine/description.h"

// Checks of the new values that the user types for a record.
namespace configurator {

// A field of the record that is being edited.
struct Entry {
  QString oldValue;  // from the register or the file
  QString newValue;  // the new value; empty: unchanged
  QString fault;     // why the new value is refused; empty: it is valid
};

struct Check {
  const RecordContext& context;
  const Field& field;
  Entry& entry;
  Entry& partner;

  Check partnerCheck() const { return {context, (&field)[field.partnerOffset], partner, entry}; }
  bool isPartnerInFormat() const;
  bool isValid() const { return entry.fault.isEmpty(); }
  int maxNumber() const;  // highest number allowed; 0: not known
  bool isTooHigh(double number) const;
  int amountDigits() const;
  int amountDecimals() const;

  void refuse(Text reason);
  // Refuses the value and adds the allowed range to the reason. max is 0 if the highest number is not known: the range
  // is then left out.
  void refuseWithRange(int min, int max, Text reason);
  void replaceBlankByZero();  // if the user typed a single blank
  void defaultToOldValue();   // if nothing was typed, takes the value that was read, without its padding
};

namespace reasons {
inline constexpr auto badCharacter = Text{706};
inline constexpr auto outOfRange = Text{843};
}  // namespace reasons

QString tooLongMessage(const Texts& texts, int maxLength);
// Returns an error message if the typed text is too long for the field, otherwise an empty text. Only fields with
// Content::isText are checked.
QString lengthFault(const RecordContext& context, const Field& field, const QString& text);

// Checks the new values of a record, one entry for each field, and sets the fault of each value that is refused.
// Returns true if there is a fault, or if the check itself failed.
bool findFaults(const RecordContext& context, std::vector<Entry>& entries);

}  // namespace configurator
