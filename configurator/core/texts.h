#pragma once

#include <QString>
#include <array>
#include <initializer_list>

#include "common/settings.h"

namespace configurator {

// The number of a text in the language files. Always write it as Text{45}: a test searches the code for this form, and
// checks that the languages have all these texts.
struct Text {
  int number;
};

inline constexpr auto colon = Text{1581};  // between a name and what follows; French has a blank before it

// Most of the texts that the program shows, in the chosen language.
class Texts {
 public:
  static constexpr int Count = 4001;
  static constexpr int FirstKeyFunction = 3500;

  const QString& operator[](Text entry) const { return entries_.at(static_cast<std::size_t>(entry.number)); }
  QString trimmed(Text entry) const;
  QString lines(std::initializer_list<Text> entries) const;  // one below the other
  // Returns a message of two parts: an Italian line that is the same in every language, so that support recognises it,
  // and below it the meaning in the user's language.
  QString explained(const QString& fixedLine, Text meaning) const;

  // Reads the texts of a language from its two files. Texts that the files lack stay as they were. Throws if a file
  // cannot be read. The texts that were read before the error are kept.
  void read(common::Language language);

 private:
  QString& entry(int number);

  std::array<QString, Count> entries_;
};

// For example Lingua/ENG in the program's folder.
QString languageFolder(common::Language language);
QString helpFile(common::Language language);
bool openHelp(common::Language language);  // false when there are no help pages

}  // namespace configurator
