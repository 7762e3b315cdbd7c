#include "configurator/workspace/structure/listing.h"

#include "configurator/databases/engine/storedformat.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator::structure {
namespace {

using What = Run::What;

constexpr int captionWidth = 50;

// Some captions begin with blanks, because the list of payment types indents them. Other lists show them without the
// blanks.
QString withoutIndent(const QString& caption) {
  return caption.startsWith(u' ') ? caption.trimmed() : caption;
}

class Lister {
 public:
  Lister(const Session& session, const Listing& listing)
      : session_(session),
        listing_(listing),
        database_(listing.database),
        table_(database_.format),
        format_(fileFormat(session, database_)) {
    if (!session.onPenDrive())
      return;
    structure_ = structureLines(session, database_);
    lacksLastSet_ = database_.penDrive->mayLackTotals && lacksLineForLastTotals();
  }

  Lines run() const {
    Lines result{platform::trimBlanks(format_.name), {QString()}};
    for (const Run& run : listing_.runs) {
      if (!isListed(run))
        continue;
      if (run.what == What::Words)
        result.lines += run.caption.translated(session_.texts);
      else if (run.what == What::Heading)
        result.lines += {" ", paddedCaption(table_.totals[run.set].heading.translated(session_.texts))};
      else
        for (int index = run.first; index <= lastIndex(run); ++index)
          result.lines += paddedCaption(captionOf(run, index)) + shownValueOf(run, index);
    }
    return result;
  }

 private:
  int lastIndex(const Run& run) const {
    return run.last == Run::ToTheEnd ? static_cast<int>(table_.numbers.size()) : run.last;
  }

  static QString paddedCaption(const QString& caption) { return caption.leftJustified(captionWidth, u' ', true); }

  bool isListed(const Run& run) const {
    if (!session_.onPenDrive())
      return run.in != Run::In::PenDrive;
    const bool isOfSet = run.what == What::Heading || run.what == What::Total;
    return run.in != Run::In::File && !(lacksLastSet_ && isOfSet && run.set > 0);
  }

  // On a pen drive, the file with the sizes of a database has a line for each set of totals. Some registers leave out
  // the last of these lines. Returns whether the last line is missing or empty. A line of empty fields does not count
  // as empty.
  bool lacksLineForLastTotals() const {
    const QStringList lines = platform::readLines(formatFilePath(session_, database_));
    return lines.size() < std::ssize(structure_) || lines[std::ssize(table_.totals)].isEmpty();
  }

  const common::Fields& penDriveTotalsLine(const Run& run) const { return structure_[1 + run.set]; }

  QString captionOf(const Run& run, int index) const {
    const Texts& texts = session_.texts;
    if (!run.caption.isEmpty())
      return run.caption.translated(texts);
    if (run.what == What::Number)
      return withoutIndent(table_.numbers[index - 1].caption.translated(texts));
    if (run.what == What::Total)
      return totalCaption(table_.totals[run.set], index);
    const auto counts = static_cast<int>(table_.counts.size());
    return (index < counts ? table_.counts[index] : table_.types[index - counts]).translated(texts);
  }

  QString totalCaption(const TotalSet& set, int valueIndex) const {
    auto total = set.totals.begin();
    for (; valueIndex >= total->words; ++total)
      valueIndex -= total->words;
    const QString caption = withoutIndent(total->caption.translated(session_.texts));
    return valueIndex == 0 ? caption : listing_.detail(session_.texts, caption, valueIndex, total->words);
  }

  QString shownValueOf(const Run& run, int index) const {
    const std::optional<QString> text = penDriveTextOf(run, index);
    const double number = text ? platform::leadingNumber(*text) : numericValueOf(run, index);
    if (run.zero != Run::Zero::Shown && (number == 0 || isUnavailable(run, number)))
      return text && run.zero == Run::Zero::Absent ? "N.A." : " N.A.";
    if (text && !run.omitsReserved)
      return *text;
    const int shown = platform::roundToInt32(run.omitsReserved ? std::max(0.0, number - reservedRecords()) : number);
    return text ? QString::number(shown) : platform::withLeadingBlank(shown);
  }

  bool isUnavailable(const Run& run, double number) const {
    const QString side = session_.configurationFolder + '/' + database_.names.file.sideFileName();
    return (run.most > 0 && number > run.most) || (run.needsSideFile && !platform::fileExists(side));
  }

  int reservedRecords() const {
    return table_.reservedRecords + (database_.editing.reserved == nullptr ? 0 : database_.editing.reserved(session_));
  }

  // Returns the text of a value as the pen drive's file has it, for example "0012". nullopt: the value is
  // listed as a number, for example "12".
  std::optional<QString> penDriveTextOf(const Run& run, int index) const {
    if (!session_.onPenDrive())
      return {};
    if (run.what == What::Count && !listing_.asNumbers.counts)
      return structure_.back()[index];
    if (run.what == What::Number && !listing_.asNumbers.numbers)
      return structure_.front()[table_.numbers[index - 1].place];
    if (run.what == What::Total && !listing_.asNumbers.totals)
      return penDriveTotalsLine(run)[index];
    return {};
  }

  int numericValueOf(const Run& run, int index) const {
    if (run.what == What::Number)
      return format_.number(index);
    if (run.what == What::Total) {
      for (const TotalSet& set : table_.totals.first(run.set))
        index += set.numberOfLengths();
      return format_.totals[index];
    }
    return run.what == What::Records && !database_.penDrive->hasCounts ? countPenDriveRecords() : format_.counts[index];
  }

  int countPenDriveRecords() const {
    const QString file = penDriveRecordPath(session_, database_);
    const auto isRecord = [](const QString& line) { return !platform::trimBlanks(line).isEmpty(); };
    return platform::fileExists(file) ? static_cast<int>(std::ranges::count_if(platform::readLines(file), isRecord))
                                      : 0;
  }

  const Session& session_;
  const Listing& listing_;
  const Database& database_;
  const FormatTable& table_;
  const Format format_;
  std::vector<common::Fields> structure_;
  bool lacksLastSet_ = false;
};

}  // namespace

Lines listFormat(const Session& session, const Listing& listing) {
  return Lister(session, listing).run();
}

}  // namespace configurator::structure
