#pragma once

#include <QString>
#include <optional>

// The numbered texts of a tool, from the file "Tolv" + language code + ".mes" beside the program. A record is three
// digits, ", ", the text, a blank and CR LF. The first record is the title of the file.
namespace common {

class MessageTable {
 public:
  MessageTable(QString language, QString content);

  // Returns the message with this number, cut off after 128 characters. Every message ends with a blank in the file,
  // and this blank is returned too. If the table lacks the number, returns a text that says so.
  QString message(int number) const;
  const QString& language() const { return language_; }

 private:
  QString language_;
  QString content_;
};

// Reads the message file of the language. Returns nullopt if the file does not begin with the title, such as "000, Load
// configuration ". Throws RunTimeError if the file cannot be read.
std::optional<MessageTable> readMessageTable(const QString& language, const QString& expectedTitle);
// Like readMessageTable(), but if the table cannot be read or has another title, tells the user and ends the program.
MessageTable readMessageTableOrEndProgram(const QString& language, const QString& expectedTitle,
                                          const QString& product);

// Texts for errors that a tool meets before it has loaded its message table: the title of their boxes, a warning that
// TolvIta.ini cannot be read, and an error if the message table itself cannot be read. Both messages begin with
// `reason`, which may be empty.
QString setupErrorTitle(const QString& product);
QString portSettingsWarningText(const QString& language, const QString& reason);
QString messageTableErrorText(const QString& language, const QString& reason);

}  // namespace common
