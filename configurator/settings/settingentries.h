#pragma once

#include <vector>

#include "configurator/settings/limitwords.h"
#include "configurator/settings/settingstable.h"

// What the window of the other settings holds, without the window.
namespace configurator {

// A switch is "0" or "1" here, a choice the number of its item; an empty text shows nothing.
struct SettingEntry {
  const Setting* setting;
  Parameter read{};
  QString held{};  // by the register: what was read, until it has taken something else

  bool offered = false;   // else the pair and its captions are grey
  bool editable = false;  // the new value
  bool visible = true;
  QString shown{};  // as the value read
  QString given{};  // as the new value, until the user types another
  QString text{};   // the new value
  QString hint{};   // its tool tip
  int longest = 0;  // characters that it can have; 0: any number

  bool entered = false;  // the text is the user's
  Fault fault{};

  bool isWrong() const { return fault.has_value(); }
  bool isNew() const;  // and not only emptied, which leaves all but a text as it was
  void give(const QString& value);
  void type(const QString& typed);
  void markStored(const QString& value);
  std::optional<QString> valueToStore() const;  // nothing when there is neither a value read nor a new one
};
using SettingEntries = std::vector<SettingEntry>;

// One for each setting, as the model, its release and the language show it; nothing is read yet.
SettingEntries emptyEntries(const Session& session);
// Fills an entry with what was found for it.
void takeReading(const Session& session, SettingEntry& entry, const Parameter& found, bool offered);

QStringList choicesOf(const Setting& setting, const Texts& texts);

// The new values by which documents would get numbers that others have had; a line for each.
QStringList numbersGivenAgain(const Texts& texts, const SettingEntries& entries);

// Tells the fault of every new value that breaks its rule, and is true when there is one. Only once all are right do
// they take the form in which they are stored.
bool findFaults(const Session& session, SettingEntries& entries);
void fillWithRead(SettingEntries& entries);  // all that is empty, but for a text that the user has emptied

}  // namespace configurator
