#pragma once

#include <QStringList>

#include "configurator/databases/engine/format.h"

// The format of a database in the open configuration, line by line: a caption of 50 characters, then its value.
namespace configurator::structure {

// So many lines of one kind. Their captions are those of the database's description.
struct Run {
  enum class What {
    Words,    // the caption alone
    Count,    // from 0
    Records,  // how many a pen drive has, which its structure file does not say in one number
    Number,   // of the format, from 1
    Heading,  // of a set of totals, below a gap
    Total,    // from 0 within its set
  };
  enum class Zero {
    Shown,
    Absent,        // "N.A." in the form of the value
    AbsentSpaced,  // with the blank of a number, also among texts
  };
  enum class In { Both, File, PenDrive };

  static constexpr int ToTheEnd = -1;

  What what;
  int first = 0, last = first;
  Zero zero = Zero::Shown;
  int set = 0;
  In in = In::Both;
  Caption caption{};
  bool offered = false;   // a count without the register's own records
  int most = 0;           // a greater number is absent too; 0: any
  bool isBeside = false;  // absent without the side file

  template <typename Member, typename Value>
  constexpr Run with(Member Run::*member, Value value) const {
    Run run = *this;
    run.*member = value;
    return run;
  }
  constexpr Run only(In where) const { return with(&Run::in, where); }
  constexpr Run called(const Caption& words) const { return with(&Run::caption, words); }
  constexpr Run asOffered() const { return with(&Run::offered, true); }
};

struct Listing {
  // A structure file's values are listed as their texts, but for these.
  struct AsNumbers {
    bool counts = false, numbers = false, totals = false;
  };
  // The caption of the second or third number about a total.
  using Detail = QString (*)(const Texts& texts, const QString& total, int word, int words);

  const Database& database;
  Text name;
  const char* handler;  // as the box about an error has it
  std::span<const Run> runs;
  Detail detail;
  AsNumbers asNumbers{};
  bool looksFirst = true;    // for the structure file; else a missing one is an error like any other
  bool beginsGroup = false;  // in the menu
};

struct Lines {
  QString description;
  QStringList lines;
  int selected = 1;  // -1: none
};

// What fails throws RunTimeError.
Lines list(const Session& session, const Listing& listing);

}  // namespace configurator::structure
