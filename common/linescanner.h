#pragma once

#include <QString>
#include <optional>

// Reads "[SECTION]" and "KEY = value" lines strictly and in order, for tools that report what is wrong with a file. All
// text is returned in capitals. A line that begins with ":" or "'" is a comment, one that ends with " _" is continued,
// and a last line without a line feed is not read.
namespace common {

class LineScanner {
 public:
  struct Item {
    enum class Kind { Section, Statement, Malformed };
    Kind kind;
    QString text;  // the name, the whole statement, or as much of a statement as came before the malformed line
  };

  explicit LineScanner(QString text);

  std::optional<Item> next();                                   // nullopt at the end; continues after a malformed line
  int nonEmptyLineCount() const { return nonEmptyLineCount_; }  // without the empty lines
  // Returns the text at the end of the file that next() leaves out: a last line without a line feed, or a continued
  // line whose continuation is missing.
  QString unfinishedStatement() const;

 private:
  std::optional<Item> scanLine(QStringView line);

  QString text_;
  qsizetype offset_ = 0;
  int nonEmptyLineCount_ = 0;
  QString partialStatement_;
};

struct Statement {
  QString key, value;
  bool hasValue() const { return !value.isEmpty(); }
};
Statement splitStatement(QStringView statement);  // at the first "="; without one all of it is the key

}  // namespace common
