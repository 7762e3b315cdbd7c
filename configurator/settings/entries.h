#pragma once

#include <vector>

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
  int longest = 0;  // characters that can be typed; 0: any number

  bool entered = false;  // the text is the user's
  bool wrong = false;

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

QString lengthHint(const TestiLingua& texts, int longest, bool spaced = true);  // a text's tool tip
QStringList choicesOf(const Setting& setting, const TestiLingua& texts);

// Marks every new value that breaks its rule, and is true when there is one. An empty box takes the value read, unless
// the user has emptied a text.
bool CONTROLLAALTREIMPOSTAZIONI(const Session& session, SettingEntries& entries);

}  // namespace configurator
