#pragma once

#include <QStringList>

#include "configurator/databases/engine/format.h"

// Lists the format of a database in the open configuration, that is, its sizes and fields. Most lines have a caption of
// 50 characters, then a value.
namespace configurator::structure {

// The user sees the sizes of a database as a list of lines. A ListPart stands for consecutive lines that show the same
// kind of value. The captions of the lines usually come from the database's description, unless `caption` is set.
struct ListPart {
  enum class Kind {
    CaptionOnly,  // the caption alone
    Count,        // counts, such as that of all records; positions from 0
    Records,      // the number of records on a pen drive, even if its structure file does not say it
    FieldSize,    // format numbers, such as the length of a description; positions from 1
    Heading,      // of a set of totals, after an empty line
    Total,        // how many digits the totals of a set have; positions from 0
  };
  enum class ZeroDisplay {
    Shown,
    ZeroAsNA,        // shown as "N.A.", with a blank in front if the value is listed as a number
    ZeroAsSpacedNA,  // shown as " N.A.", always with a blank in front
  };
  enum class Source { Both, File, PenDrive };

  static constexpr int ToTheEnd = -1;

  Kind kind;
  int first = 0, last = first;  // positions of the values that are listed
  ZeroDisplay zeroDisplay = ZeroDisplay::Shown;
  int totalSetIndex = 0;  // which set of totals, from 0
  Source source = Source::Both;
  Caption caption{};
  bool omitsReserved = false;  // a count without the records that are reserved for the register
  int maxValue = 0;            // greater numbers are shown as "N.A.", too; 0: no limit
  bool needsSideFile = false;

  template <typename Member, typename Value>
  constexpr ListPart with(Member ListPart::*member, Value value) const {
    ListPart part = *this;
    part.*member = value;
    return part;
  }
  constexpr ListPart only(Source newSource) const { return with(&ListPart::source, newSource); }
  constexpr ListPart withCaption(const Caption& newCaption) const { return with(&ListPart::caption, newCaption); }
  constexpr ListPart withoutReserved() const { return with(&ListPart::omitsReserved, true); }
};

struct Listing {
  // Which numbers from a pen drive's files are listed without their leading zeros, for example "12" for "0012".
  // `counts` is for the lines of Kind::Count, `sizes` for those of Kind::FieldSize, `totals` for those of Kind::Total.
  struct ZeroTrimming {
    bool counts = false, sizes = false, totals = false;
  };
  // Returns the caption of a further value of a total, such as the quantity beside the amount. The first value has the
  // caption `totalName`; `valueIndex` is 1 for the second value.
  using DetailCaption = QString (*)(const Texts& texts, const QString& totalName, int valueIndex, int valueCount);

  const Database& database;
  Text name;
  const char* routineName;  // the name that the error box shows
  std::span<const ListPart> parts;
  DetailCaption detailCaption;
  ZeroTrimming trimsZeros{};
  bool checksFileFirst = true;  // false: on a pen drive, a missing structure file is reported like a read error
  bool beginsGroup = false;     // has a separator in front of it in the menu
};

struct ListContent {
  QString formatName;
  QStringList lines;
  int selectedIndex = 1;  // index in `lines`; -1: no line is selected
};

// Throws RunTimeError if the files cannot be read.
ListContent listFormat(const Session& session, const Listing& listing);

}  // namespace configurator::structure
