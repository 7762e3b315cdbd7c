#pragma once

#include <QSet>
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "configurator/databases/barcodes/plu.h"
#include "configurator/databases/engine/format.h"

// A list of articles for the bar-code PLUs, mostly saved by a spreadsheet: a line for each with its type, its code and
// the fields up to the stock, separated by ";" and never quoted.
namespace configurator {

struct ArticleLine {
  int number;    // from 1, as an editor shows it
  QString text;  // without the letters that are damaged, in whose places no register has a character
};

// All that tell something, without the heading. Throws RunTimeError, and Refused for what is no such list.
std::vector<ArticleLine> readArticleCsv(const QString& path);

// PLUs that the report has the same to say of: how many there are, and the codes of the first. A list may tell one of
// them several times.
class CodeCount {
 public:
  void add(const QString& code);
  bool isEmpty() const { return codes_.isEmpty(); }
  QString text() const;

 private:
  QSet<QString> codes_;
  QStringList first_;
};

bool isWorth(QStringView text);  // "0,00" says no more than a blank place

// The same PLU may have come from a list whose codes were filled up with blanks.
PluKey withoutOuterBlanks(PluKey key);

// Makes PLUs of the lines, and keeps account of those that are wrong.
class LineReader {
 public:
  enum class Indent { Dropped, Kept };  // the blanks before a description
  struct Target {
    Format format;
    int descriptionLength;
    std::function<bool(int field)> takes;  // the others stay empty, whatever the line has there
    Indent indent = Indent::Dropped;
  };

  LineReader(const Session& session, Target target);

  std::optional<Plu> read(const ArticleLine& line);          // none: it is refused
  const QStringList& refusals() const { return refusals_; }  // each such line with its reason
  QStringList remarks() const;  // on what was cut or has no place, codes that came again, and those that may be wrong
  void requireAny() const;      // throws Refused when all lines were refused

 private:
  struct Fault {
    Text reason;
    QString value{};
  };

  std::optional<Fault> parse(const QString& line, Plu& plu, std::set<int>& withoutPlace) const;
  std::optional<Fault> codeFault(const PluKey& key) const;
  std::optional<Text> numberFault(int field, const QString& value) const;

  const Session& session_;
  const Target target_;
  const int decimals_;  // of a price
  QStringList refusals_;
  bool hasTaken_ = false;
  int shortened_ = 0;
  std::set<int> lacking_;  // fields that lines tell and the format does not have
  CodeCount incomplete_;   // the PLUs of those lines
  QSet<QString> codes_;    // with their types
  CodeCount repeated_;     // with their lines
  CodeCount wrongDigits_;
};

}  // namespace configurator
