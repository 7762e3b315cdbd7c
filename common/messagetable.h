#pragma once

#include <QString>
#include <optional>

// The numbered texts of the tools that keep them in a file "Tolv" + language code + ".mes" beside the program. A record
// is three digits, ", ", the text, a blank and CR LF; the first one is the title of the file.
namespace common {

class MessageTable {
 public:
  MessageTable(QString language, QString content);

  // The text with its final blank, 128 characters at most; words that name the number when there is no record.
  QString message(int number) const;
  const QString& language() const { return language_; }

 private:
  QString language_;
  QString content_;
};

// Nothing when the file does not begin with this title, "000, Load configuration " for one. RunTimeError when it cannot
// be read.
std::optional<MessageTable> readMessageTable(const QString& language, const QString& title);
// The same, but without a table it tells the user and ends the program.
MessageTable requireMessageTable(const QString& language, const QString& title, const QString& product);

// What a tool says at its start, when it has no table yet. The reason comes first and may be empty.
QString setupFileTitle(const QString& product);
QString systemFileWarning(const QString& language, const QString& reason);
QString localisationError(const QString& language, const QString& reason);

}  // namespace common
