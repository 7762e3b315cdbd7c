#pragma once

#include <vector>

#include "configurator/settings/faults.h"
#include "configurator/settings/settingstable.h"

// The contents of SettingsWindow: the values that were read, the new values, and their checks.
namespace configurator {

// A setting with the value that was read and the new value. Both are texts: "0" or "1" for a flag, and the number of
// the chosen item for a setting with a list. If a text is empty, its box in the window is empty or not ticked.
struct SettingEntry {
  const Setting* setting;
  Parameter parameter{};
  // The value that the register or the file has now: the one that was read, or the last one that was saved.
  QString storedValue{};

  bool available = false;  // false: the setting's captions are disabled
  bool editable = false;   // whether the user can change the new value
  bool visible = true;
  QString oldText{};        // the value read, as the window shows it
  QString suggestedText{};  // the new value that the window suggests
  QString newText{};        // the new value: the suggested one, or what the user has entered instead
  QString toolTip{};        // the setting's tool tip
  int maxLength = 0;        // most characters of the new value; 0: no limit is known

  bool edited = false;  // the user has changed the suggested value
  Fault fault{};

  bool hasFault() const { return fault.has_value(); }
  // Whether the user has changed the suggested value. An emptied box counts as a new value only if the setting is a
  // text: any other setting keeps its value.
  bool hasNewValue() const;
  void setSuggestedText(const QString& value);
  void setTypedValue(const QString& value);
  void markStored(const QString& value);
  std::optional<QString> valueToStore() const;  // the new value or else the one that was read; nullopt: neither exists
};
using SettingEntries = std::vector<SettingEntry>;

// Returns an entry for each setting, still without a value. The model, its firmware release and the program's language
// decide which entries are visible.
SettingEntries emptyEntries(const Session& session);

void fillEntry(const Session& session, SettingEntry& entry, const Parameter& parameter, bool available);

QStringList choicesOf(const Setting& setting, const Texts& texts);

// Returns a line for each receipt or invoice number that the user has changed, if the new number is lower than the
// register's, or if the two cannot be compared because the register refused to report its own. With a lower number, the
// register would use numbers a second time.
QStringList loweredDocumentNumbers(const Texts& texts, const SettingEntries& entries);

// Checks the new values and sets the fault of each entry. Returns true if a value is wrong. If all values are right,
// the new numbers get the form in which they are stored.
bool findFaults(const Session& session, SettingEntries& entries);
// Fills each empty text box with the value that the register or the file has. An empty box leaves its setting
// unchanged, and the filled box shows the user which value stays. There is one exception: if the setting is a text and
// the user has deleted this value from the box, the box stays empty, because he wants an empty text.
void fillEmptyBoxes(SettingEntries& entries);

}  // namespace configurator
