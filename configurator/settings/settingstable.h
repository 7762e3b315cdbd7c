#pragma once

#include <span>

#include "configurator/core/session.h"
#include "configurator/settings/parameter.h"

namespace configurator {

// A setting of the window "Other settings": where the window shows it, and the special rules that it has.
struct Setting {
  enum class Page { Flags, MoreFlags, Reports, Values, MoreValues, Rounding, Lines, Slip, Stamps, BrevixReports };
  enum Rule : quint32 {
    Hidden = 1u << 0,                 // for every model and in every language
    ItalianOnly = 1u << 1,            // hidden in the other languages
    PrintersOnly = 1u << 2,           // shown for fiscal printers only
    ReadOnly = 1u << 3,               // shown, but cannot be changed
    ReadOnlyOnTouchModels = 1u << 4,  // cannot be changed on touch models
    ReportStyle = 1u << 5,            // shown as on for registers that have only reports in Brevix style
    VelmoraReportsOnly = 1u << 6,     // hidden for registers that have only reports in Brevix style
    BlankBeforeRange = 1u << 7,       // its tool tip has one more blank before the range
    FixedMaximum = 1u << 8,           // its highest value is 200, whatever the register allows
    CountsFromOne = 1u << 9,          // a totalizer for which an entered 0 becomes 1
    StampAmount = 1u << 10,           // on a register, its tool tip gives a range of four digits, not six
    VatHint = 1u << 11,               // its tool tip explains what "off" means
    DateFormat = 1u << 12,            // chosen from a list
    TimeFormat = 1u << 13,            // chosen from a list
  };
  struct Caption {
    Text text{0};
    Text suffix{0};                 // joined to the first text
    const char* literal = nullptr;  // replaces both texts, in every language
    Text bracketedText{0};
    const char* oldSideLiteral = nullptr;  // caption of the value read; null: the same as that of the new value
  };

  ParameterKind kind;
  int id;
  Page page;
  // Where the setting stands on its page. Most pages list their settings from top to bottom in the order of `position`,
  // with the flags below all other settings. The pages of reports and of descriptive lines have several columns, and
  // each column has consecutive positions from top to bottom.
  int position;
  Caption caption;
  quint32 rules = 0;
  // Begins the line in the main window's list if the register does not let this flag be changed. null: the default
  // text.
  const char* warning = nullptr;

  bool hasRule(Rule rule) const { return (rules & rule) != 0; }
  bool isFlag() const { return kind == ParameterKind::Flag; }
  bool isDocumentNumber() const { return kind == ParameterKind::Totalizer && documents::isDocumentTotalizer(id); }
  bool isChoice() const { return hasRule(DateFormat) || hasRule(TimeFormat); }
  bool hasTextBox() const { return !isFlag() && !isChoice(); }
  QString title(const Texts& texts) const;  // with its number, if it is a report
};

std::span<const Setting> settingsTable();  // in the order in which they are sent to a register

// The page "Reports" has four columns of 20 flags. Their `position` is 0 to 19 for the X reports 1 to 20, 20 to 39 for
// the Z reports 1 to 20, 40 to 59 for the X reports 21 to 40, and 60 to 79 for the Z reports 21 to 40.
inline constexpr int reportsPerColumn = 20;
// The page "Lines" has ten descriptive lines. `position` is 0 to 9 for their texts, 10 to 19 for their fonts and 20 to
// 29 for their attributes.
inline constexpr int descriptiveLineCount = 10;

}  // namespace configurator
