#pragma once

#include <span>

#include "configurator/core/session.h"
#include "configurator/settings/parameter.h"

namespace configurator {

// A parameter among the "other settings": where its window shows it, and what sets it apart.
struct Setting {
  enum class Page { Flags, MoreFlags, Reports, Values, MoreValues, Rounding, Lines, Slip, Stamps, SecondReports };
  enum Rule : quint32 {
    Hidden = 1u << 0,          // is carried along, and never shown
    ItalianOnly = 1u << 1,     // hidden in the other languages
    PrintersOnly = 1u << 2,    // hidden but for the fiscal printers
    Fixed = 1u << 3,           // cannot be changed here
    FixedOnTouch = 1u << 4,    // the same, on the touch models
    ReportStyle = 1u << 5,     // always on for registers that have the second style only
    FirstStyleZ = 1u << 6,     // hidden for those registers
    WideRange = 1u << 7,       // its tool tip has one more blank before the range
    DuplicateLines = 1u << 8,  // never shown or taken above 200, whatever the register says
    CountsFromOne = 1u << 9,   // a totalizer whose 0 becomes 1
    StampAmount = 1u << 10,    // on the register, its tool tip names four digits
    VatHint = 1u << 11,        // its tool tip tells what "off" means
    DateFormat = 1u << 12,     // picked from a list
    TimeFormat = 1u << 13,
  };
  struct Caption {
    Text text{0};
    Text more{0};                   // follows directly
    const char* literal = nullptr;  // in place of both, in every language
    Text inBrackets{0};
    const char* literalRead = nullptr;  // where the value read is captioned otherwise
  };

  ParameterKind kind;
  int id;
  Page page;
  int place;  // on its page: the values from top to bottom, below them the switches. Reports and lines: see below
  Caption caption;
  quint32 rules = 0;
  const char* warning = nullptr;  // opens the line about a flag that cannot be set now, in place of the usual words

  bool is(Rule rule) const { return (rules & rule) != 0; }
  bool isFlag() const { return kind == ParameterKind::Flag; }
  bool numbersDocuments() const { return kind == ParameterKind::Register && documents::isNumber(id); }
  bool isChoice() const { return is(DateFormat) || is(TimeFormat); }
  bool isTyped() const { return !isFlag() && !isChoice(); }
  QString title(const Texts& texts) const;  // a report's includes its number
};

std::span<const Setting> otherSettings();  // in the order in which a register is sent them

// Report switches stand in columns of 20: X 1 to 20, Z 1 to 20, X 21 to 40, Z 21 to 40.
inline constexpr int reportsInColumn = 20;
// The descriptive lines have a text each, then a font each, then attributes each.
inline constexpr int descriptiveLines = 10;

}  // namespace configurator
