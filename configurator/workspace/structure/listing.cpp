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
        formatTable_(database_.formatTable),
        format_(formatFromFile(session, database_)) {
    if (!session.isOnPenDrive())
      return;
    formatFileLines_ = readPenDriveFormatFile(session, database_);
    lacksLastTotals_ = database_.exchangeFiles->mayLackTotals && fileLacksLastTotalsLine();
  }

  ListContent makeContent() const {
    ListContent content{platform::trimBlanks(format_.name), {QString()}};
    for (const ListPart& part : listing_.parts) {
      if (!isListed(part))
        continue;
      if (part.kind == Kind::CaptionOnly)
        content.lines += part.caption.translated(session_.texts);
      else if (part.kind == Kind::Heading)
        content.lines +=
            {" ", fixedWidthCaption(formatTable_.totals[part.totalSetIndex].heading.translated(session_.texts))};
      else
        for (int valuePosition = part.first; valuePosition <= lastPosition(part); ++valuePosition)
          content.lines += fixedWidthCaption(captionOf(part, valuePosition)) + valueText(part, valuePosition);
    }
    return content;
  }

 private:
  int lastPosition(const ListPart& part) const {
    return part.last == ListPart::ToTheEnd ? static_cast<int>(formatTable_.numbers.size()) : part.last;
  }

  static QString fixedWidthCaption(const QString& caption) { return caption.leftJustified(captionWidth, u' ', true); }

  bool isListed(const ListPart& part) const {
    if (!session_.isOnPenDrive())
      return part.source != ListPart::Source::PenDrive;
    const bool isInTotalSet = part.kind == Kind::Heading || part.kind == Kind::Total;
    return part.source != ListPart::Source::File && !(lacksLastTotals_ && isInTotalSet && part.totalSetIndex > 0);
  }

  // Whether the last line of totals is missing or empty in the pen drive's file with the sizes of the database. Some
  // registers write the file like this. A line that has separators but no values does not count as empty.
  bool fileLacksLastTotalsLine() const {
    const QStringList lines = platform::readLines(formatFilePath(session_, database_));
    return lines.size() < std::ssize(formatFileLines_) || lines[std::ssize(formatTable_.totals)].isEmpty();
  }

  const common::Fields& totalsLine(const ListPart& part) const { return formatFileLines_[1 + part.totalSetIndex]; }

  QString captionOf(const ListPart& part, int valuePosition) const {
    const Texts& texts = session_.texts;
    if (!part.caption.isEmpty())
      return part.caption.translated(texts);
    if (part.kind == Kind::FieldSize)
      return withoutIndent(formatTable_.numbers[valuePosition - 1].caption.translated(texts));
    if (part.kind == Kind::Total)
      return totalCaption(formatTable_.totals[part.totalSetIndex], valuePosition);
    const auto firstTypePosition = static_cast<int>(formatTable_.countCaptions.size());
    return (valuePosition < firstTypePosition ? formatTable_.countCaptions[valuePosition]
                                              : formatTable_.typeNames[valuePosition - firstTypePosition])
        .translated(texts);
  }

  QString totalCaption(const TotalSet& totalSet, int valueIndex) const {
    auto total = totalSet.totals.begin();
    for (; valueIndex >= total->lengthCount; ++total)
      valueIndex -= total->lengthCount;
    const QString caption = withoutIndent(total->caption.translated(session_.texts));
    return valueIndex == 0 ? caption : listing_.detailCaption(session_.texts, caption, valueIndex, total->lengthCount);
  }

  QString valueText(const ListPart& part, int valuePosition) const {
    const std::optional<QString> text = penDriveText(part, valuePosition);
    const double number = text ? platform::leadingNumber(*text) : numericValueOf(part, valuePosition);
    if (part.zeroDisplay != ListPart::ZeroDisplay::Shown && (number == 0 || isAbsent(part, number)))
      return text && part.zeroDisplay == ListPart::ZeroDisplay::ZeroAsNA ? "N.A." : " N.A.";
    if (text && !part.omitsReserved)
      return *text;
    const int value =
        platform::roundToInt32(part.omitsReserved ? std::max(0.0, number - reservedRecordCount()) : number);
    return text ? QString::number(value) : platform::withLeadingBlank(value);
  }

  bool isAbsent(const ListPart& part, double number) const {
    const QString sideFilePath = session_.configurationFolder + '/' + database_.dataFile.sideFileName();
    return (part.maxValue > 0 && number > part.maxValue) || (part.needsSideFile && !platform::fileExists(sideFilePath));
  }

  int reservedRecordCount() const {
    return formatTable_.reservedRecordCount +
           (database_.editor.reservedCount == nullptr ? 0 : database_.editor.reservedCount(session_));
  }

  // Returns the text of a value as the pen drive's file has it, for example "0012". nullopt: the value is
  // listed as a number, for example "12".
  std::optional<QString> penDriveText(const ListPart& part, int valuePosition) const {
    if (!session_.isOnPenDrive())
      return {};
    if (part.kind == Kind::Count && !listing_.trimsZeros.counts)
      return formatFileLines_.back()[valuePosition];
    if (part.kind == Kind::FieldSize && !listing_.trimsZeros.sizes)
      return formatFileLines_.front()[formatTable_.numbers[valuePosition - 1].position];
    if (part.kind == Kind::Total && !listing_.trimsZeros.totals)
      return totalsLine(part)[valuePosition];
    return {};
  }

  int numericValueOf(const ListPart& part, int valuePosition) const {
    if (part.kind == Kind::FieldSize)
      return format_.formatNumberAt(valuePosition);
    if (part.kind == Kind::Total) {
      for (const TotalSet& totalSet : formatTable_.totals.first(part.totalSetIndex))
        valuePosition += totalSet.lengthCount();
      return format_.lengthsOfTotals[valuePosition];
    }
    return part.kind == Kind::Records && !database_.exchangeFiles->hasCounts ? countPenDriveRecords()
                                                                             : format_.counts[valuePosition];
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
  const FormatTable& formatTable_;
  const Format format_;
  std::vector<common::Fields> formatFileLines_;
  bool lacksLastTotals_ = false;
};

}  // namespace

ListContent listFormat(const Session& session, const Listing& listing) {
  return Lister(session, listing).makeContent();
}

}  // namespace configurator::structure
