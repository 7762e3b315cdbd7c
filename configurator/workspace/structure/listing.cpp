#include "configurator/workspace/structure/listing.h"

#include "configurator/databases/engine/storedformat.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace configurator::structure {
namespace {

using Kind = ListPart::Kind;

constexpr int captionWidth = 50;

// Some captions begin with blanks, because the list of payment types indents them. Other lists usually show them
// without the blanks.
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
    structure_ = readPenDriveFormatFile(session, database_);
    lacksLastTotals_ = database_.penDrive->mayLackTotals && fileLacksLastTotalsLine();
  }

  Lines makeLines() const {
    Lines result{platform::trimBlanks(format_.name), {QString()}};
    for (const ListPart& part : listing_.parts) {
      if (!isListed(part))
        continue;
      if (part.kind == Kind::Words)
        result.lines += part.caption.translated(session_.texts);
      else if (part.kind == Kind::Heading)
        result.lines += {" ", fixedWidthCaption(table_.totals[part.setIndex].heading.translated(session_.texts))};
      else
        for (int position = part.first; position <= lastPosition(part); ++position)
          result.lines += fixedWidthCaption(captionOf(part, position)) + valueText(part, position);
    }
    return result;
  }

 private:
  int lastPosition(const ListPart& part) const {
    return part.last == ListPart::ToTheEnd ? static_cast<int>(table_.numbers.size()) : part.last;
  }

  static QString fixedWidthCaption(const QString& caption) { return caption.leftJustified(captionWidth, u' ', true); }

  bool isListed(const ListPart& part) const {
    if (!session_.onPenDrive())
      return part.source != ListPart::Source::PenDrive;
    const bool isOfSet = part.kind == Kind::Heading || part.kind == Kind::Total;
    return part.source != ListPart::Source::File && !(lacksLastTotals_ && isOfSet && part.setIndex > 0);
  }

  // On a pen drive, the file with the sizes of a database has a line for each set of totals. Some registers leave out
  // the last of these lines. Returns whether the last line is missing or empty. A line of empty fields does not count
  // as empty.
  bool fileLacksLastTotalsLine() const {
    const QStringList lines = platform::readLines(formatFilePath(session_, database_));
    return lines.size() < std::ssize(structure_) || lines[std::ssize(table_.totals)].isEmpty();
  }

  const common::Fields& totalsLine(const ListPart& part) const { return structure_[1 + part.setIndex]; }

  QString captionOf(const ListPart& part, int position) const {
    const Texts& texts = session_.texts;
    if (!part.caption.isEmpty())
      return part.caption.translated(texts);
    if (part.kind == Kind::Number)
      return withoutIndent(table_.numbers[position - 1].caption.translated(texts));
    if (part.kind == Kind::Total)
      return totalCaption(table_.totals[part.setIndex], position);
    const auto firstTypePosition = static_cast<int>(table_.countCaptions.size());
    return (position < firstTypePosition ? table_.countCaptions[position]
                                         : table_.typeNames[position - firstTypePosition])
        .translated(texts);
  }

  QString totalCaption(const TotalSet& set, int valueIndex) const {
    auto total = set.totals.begin();
    for (; valueIndex >= total->lengthCount; ++total)
      valueIndex -= total->lengthCount;
    const QString caption = withoutIndent(total->caption.translated(session_.texts));
    return valueIndex == 0 ? caption : listing_.detailCaption(session_.texts, caption, valueIndex, total->lengthCount);
  }

  QString valueText(const ListPart& part, int position) const {
    const std::optional<QString> text = penDriveText(part, position);
    const double number = text ? platform::leadingNumber(*text) : numericValueOf(part, position);
    if (part.zero != ListPart::Zero::Shown && (number == 0 || isAbsent(part, number)))
      return text && part.zero == ListPart::Zero::Absent ? "N.A." : " N.A.";
    if (text && !part.omitsReserved)
      return *text;
    const int value = platform::roundToInt32(part.omitsReserved ? std::max(0.0, number - reservedRecords()) : number);
    return text ? QString::number(value) : platform::toSignedText(value);
  }

  bool isAbsent(const ListPart& part, double number) const {
    const QString sideFilePath = session_.configurationFolder + '/' + database_.names.file.sideFileName();
    return (part.maxValue > 0 && number > part.maxValue) || (part.needsSideFile && !platform::fileExists(sideFilePath));
  }

  int reservedRecords() const {
    return table_.reservedRecordCount +
           (database_.editor.reservedCount == nullptr ? 0 : database_.editor.reservedCount(session_));
  }

  // Returns the text of a value as the pen drive's file has it, for example "0012". nullopt: the value is
  // listed as a number, for example "12".
  std::optional<QString> penDriveText(const ListPart& part, int position) const {
    if (!session_.onPenDrive())
      return {};
    if (part.kind == Kind::Count && !listing_.trimsZeros.counts)
      return structure_.back()[position];
    if (part.kind == Kind::Number && !listing_.trimsZeros.numbers)
      return structure_.front()[table_.numbers[position - 1].position];
    if (part.kind == Kind::Total && !listing_.trimsZeros.totals)
      return totalsLine(part)[position];
    return {};
  }

  int numericValueOf(const ListPart& part, int position) const {
    if (part.kind == Kind::Number)
      return format_.number(position);
    if (part.kind == Kind::Total) {
      for (const TotalSet& set : table_.totals.first(part.setIndex))
        position += set.lengthCount();
      return format_.totalLengths[position];
    }
    return part.kind == Kind::Records && !database_.penDrive->hasCounts ? countPenDriveRecords()
                                                                        : format_.counts[position];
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
  bool lacksLastTotals_ = false;
};

}  // namespace

Lines listFormat(const Session& session, const Listing& listing) {
  return Lister(session, listing).makeLines();
}

}  // namespace configurator::structure
