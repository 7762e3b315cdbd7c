#pragma once

#include <QSet>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "configurator/core/distinctcodes.h"
#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/format.h"

// Reads a list of articles for the bar-code PLUs, usually a file that a spreadsheet has saved. Each line has the type
// and the code of an article, then its other fields. They are separated by ";" and have no quotes.
namespace configurator {

struct ArticleLine {
  int number;    // from 1, as a text editor counts
  QString text;  // damaged letters are replaced by U+FFFD, so that LineReader refuses the line
};

// Returns all lines that have content, without the heading. Throws RunTimeError if the file cannot be read, and
// InvalidFile if it is empty or not a list of articles.
std::vector<ArticleLine> readArticleLines(const QString& path);

bool hasNonZeroContent(QStringView text);  // false for "0,00", which means the same as an empty field

// Returns the key with its code as trimmedCode() returns it, and without blanks at the end, even if the code's type
// allows them: many programs fill up the codes in their lists with blanks.
PluKey normalized(PluKey key);

// Turns the lines of a list of articles into PLUs. refusals() and warnings() tell afterwards what was wrong with the
// lines.
class LineReader {
 public:
  enum class Indent { Dropped, Kept };  // whether the blanks before a description are kept
  struct Target {
    Format format;
    int descriptionLength;
    // Tells whether a field is imported or stays empty. Not called for the description, which is always imported.
    std::function<bool(int field)> accepts;
    Indent indent = Indent::Dropped;
  };

  LineReader(const Session& session, Target target);

  std::optional<Plu> read(const ArticleLine& line);          // nullopt: the line is refused
  const QStringList& refusals() const { return refusals_; }  // the refused lines, each with the reason
  // What the report says about the imported lines: shortened texts, fields that the configuration's PLUs do not have,
  // repeated codes and wrong check digits.
  QStringList warnings() const;
  void throwIfAllRefused() const;  // if all lines were refused, throws InvalidFile with the reasons

 private:
  struct Fault {
    Text reason;
    QString value{};
  };

  std::optional<Fault> parse(const QString& line, Plu& plu, std::set<int>& unsupportedFields) const;
  std::optional<Fault> codeFault(const PluKey& key) const;
  std::optional<Text> numberFault(int fieldIndex, const QString& value) const;

  const Session& session_;
  const Target target_;
  const int decimals_;  // of an amount
  QStringList refusals_;
  bool hasValidLine_ = false;
  DistinctCodes shortenedPlu_;       // the PLUs whose description is shortened
  std::set<int> unsupportedFields_;  // fields that lines fill in although the format lacks them
  DistinctCodes pluWithLostFields_;  // the PLUs that lose such a field
  QSet<QString> keys_;               // all codes so far, with their types
  DistinctCodes duplicates_;         // codes that came again, with the numbers of their lines
  DistinctCodes wrongCheckDigits_;
};

}  // namespace configurator
