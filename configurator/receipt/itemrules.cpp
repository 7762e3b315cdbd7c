#include "configurator/receipt/itemrules.h"

#include <algorithm>

#include "configurator/receipt/printers.h"

namespace configurator::receipt {
namespace {

using enum Area;

enum EmptyLineTextSource : unsigned { NoEmptyLineTexts = 0, OnRegister = 1, InFiles = 2 };
enum HeaderLength { Any, Short, Long };

// Some empty lines of the receipt are stored as a placeholder, such as "LINEA 1". Returns which placeholders apply
// where the session works: those of the register, or those of a configuration's files. A pen drive has no placeholders.
EmptyLineTextSource emptyLineTextSource(const Session& session) {
  if (session.isOnPenDrive())
    return NoEmptyLineTexts;
  return session.isOnRegister() ? OnRegister : InFiles;
}

struct EmptyLineRule {
  unsigned sources;
  Area area;
  HeaderLength headerLength;
  unsigned fillers;
  int firstLine, lastLine;     // counted from 1
  const char* text = nullptr;  // null: "LINEA" and the line's number
  bool shouldBeShown = false;

  bool appliesTo(const Session& session, const Layout& layout, const Item& item) const {
    const int line = item.lineIndex + 1;
    return item.isText() && item.area == area && line >= firstLine && line <= lastLine &&
           (sources & emptyLineTextSource(session)) != 0 && (fillers & printerOf(session).filler) != 0 &&
           (headerLength == Any || (headerLength == Short) == layout.hasShortHeader());
  }
  QString textStoredForEmptyLine(const Item& item) const {
    return text != nullptr ? text : "LINEA " + QString::number(item.lineIndex + 1);
  }
};

constexpr unsigned both = OnRegister | InFiles;
constexpr unsigned all = Filler120 | Filler150 | FillerDart;
constexpr const char* dashed = "P.IVA-C.F.";
constexpr const char* slashed = "P.IVA/C.F.";
constexpr const char* chamber = "CCIAA:";

// clang-format off
constexpr EmptyLineRule writeRules[] = {
    {both,       Promotion,       Any,   all,                    1, 4, nullptr, true},
    {both,       Header,          Any,   all,                    1, 6},
    {OnRegister, Header,          Any,   Filler120 | Filler150,  7, 7, dashed},
    {OnRegister, Header,          Any,   FillerDart,             7, 7, slashed},
    {InFiles,    Header,          Any,   Filler120,              7, 7, dashed},
    {InFiles,    Header,          Any,   Filler150 | FillerDart, 7, 7, slashed},
    {both,       Courtesy,        Any,   all,                    1, 6},
    {both,       Lottery,         Any,   FillerDart,             1, 5},
    {OnRegister, AdditionalLines, Short, Filler120 | Filler150,  1, 8, nullptr, true},
    {OnRegister, AdditionalLines, Long,  all,                    1, 7},
    {OnRegister, AdditionalLines, Long,  Filler120 | Filler150,  8, 8, dashed},
    {OnRegister, AdditionalLines, Long,  FillerDart,             8, 8, slashed},
    {InFiles,    AdditionalLines, Any,   Filler120 | Filler150,  1, 7},
    {InFiles,    AdditionalLines, Any,   Filler120,              8, 8, dashed},
    {InFiles,    AdditionalLines, Any,   Filler150,              8, 8, slashed},
};

constexpr EmptyLineRule readRules[] = {
    {both,       Promotion,       Any,   all,                    1, 4},
    {both,       Holidays,        Any,   all,                    1, 4},
    {both,       Header,          Any,   all,                    1, 6},
    {both,       Header,          Any,   all,                    6, 6, chamber},
    {both,       Header,          Any,   FillerDart,             7, 7, slashed},
    {both,       Courtesy,        Any,   all,                    1, 6},
    {OnRegister, Lottery,         Any,   FillerDart,             1, 5},
    {InFiles,    Lottery,         Any,   Filler150 | FillerDart, 1, 5},
    {OnRegister, AdditionalLines, Short, Filler120 | Filler150,  1, 8},
    {OnRegister, AdditionalLines, Long,  all,                    1, 7},
    {OnRegister, AdditionalLines, Long,  all,                    6, 7, chamber},
    {OnRegister, AdditionalLines, Long,  all,                    8, 8, dashed},
    {OnRegister, AdditionalLines, Long,  all,                    8, 8, slashed},
    {InFiles,    AdditionalLines, Any,   Filler150,              1, 8},
};
// clang-format on

bool supportsPreBill(const Session& session) {
  return session.has(session.isOnPenDrive() ? common::PenDrive : common::Touch);
}

bool supportsLottery(const Session& session, const Layout& layout) {
  return !session.isOnRegister() || printerOf(session).canPrintLottery(layout);
}

bool supportsLineTexts(const Session& session) {
  return session.isOnPenDrive() ? session.has(common::PenDrive) : session.model != nullptr;
}

// Whether the item is the logo setting of the last line of a long header. This line has the tax number and never a
// logo, so the receipt window neither reads the setting from a register nor sends it there.
bool isLogoOfTaxNumberLine(const Layout& layout, const Item& item) {
  return !layout.hasShortHeader() && &item.value == &layout.additionalLines.back().logo;
}

bool isAdditionalLineWritable(const Session& session, const Layout& layout, const Item& item) {
  if (!layout.hasAdditionalLines())
    return false;
  if (!session.isOnRegister() || layout.hasShortHeader())
    return true;
  return item.isText() ? supportsLineTexts(session) : !isLogoOfTaxNumberLine(layout, item);
}

}  // namespace

bool canReadItem(const Session& session, const Layout& layout, const Item& item) {
  switch (item.area) {
    case PreBill:
      return session.isOnRegister() || supportsPreBill(session);
    case Lottery:
      return supportsLottery(session, layout);
    case AdditionalLines:
      return !session.isOnRegister() || layout.hasShortHeader() ||
             (layout.hasLongHeader() && !isLogoOfTaxNumberLine(layout, item));
    default:
      return true;
  }
}

bool hasWritableChange(const Session& session, const Layout& layout, const Item& item) {
  if (!item.value.isChanged())
    return false;
  switch (item.area) {
    case PreBill:
      return supportsPreBill(session);
    case Lottery:
      return supportsLottery(session, layout);
    case AdditionalLines:
      return isAdditionalLineWritable(session, layout, item);
    case Recycling:
      return item.value.isAvailable;
    case Header:
    case Courtesy:
      return !item.isText() || supportsLineTexts(session);
    default:
      return true;
  }
}

EmptyLineText emptyLineTextFor(const Session& session, const Layout& layout, const Item& item) {
  for (const EmptyLineRule& rule : writeRules)
    if (item.value.text.isEmpty() && rule.appliesTo(session, layout, item))
      return {rule.textStoredForEmptyLine(item), rule.shouldBeShown};
  return {};
}

bool standsForEmptyLine(const Session& session, const Layout& layout, const Item& item, const QString& text) {
  return std::ranges::any_of(readRules, [&](const EmptyLineRule& rule) {
    return rule.appliesTo(session, layout, item) && rule.textStoredForEmptyLine(item) == text;
  });
}

}  // namespace configurator::receipt
