#pragma once

#include <vector>

#include "configurator/receipt/layout.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsupload.h"

// Tells which parameter of the register holds each value of a layout.
namespace configurator::receipt {

enum class Area { Header, Courtesy, Promotion, Holidays, Lottery, Recycling, AdditionalLines, PreBill };

// The form of an entry begins in the box whose role comes first here.
enum class Role {
  Description,
  Logo,
  Alignment,
  Attribute,
  Font,
  MessageType,
  Activation,
  Icon,
  PhraseKind,
  PhraseNumber,
  FirstDay,
  LastDay,
  Count
};

struct Item {
  Area area;
  Role role;
  int messageIndex;  // which holiday or lottery message; counted from 0, as the lines are
  int lineIndex;
  ParameterKind kind;
  int id;
  Value& value;

  bool isText() const { return role == Role::Description; }
  bool belongsToLine() const { return role <= Role::Font; }
};

// All items of the layout, in the order in which they are sent to a register. The identifiers of some items depend on
// the layout's receiptHeaderLineCount.
std::vector<Item> itemsOf(Layout& layout);
bool hasChanges(Layout& layout);  // whether a value differs from the stored one

// Some registers keep the lines of the receipt header under other identifiers than the configuration. The result tells
// an upload which line goes where: {96, 88} sends text 88 of the configuration, the tax number, as text 96 of the
// register. Empty if the identifiers are the same.
SourceParameterIds headerSourceIds(ParameterKind kind, const QString& configurationLineCount,
                                   const QString& registerLineCount);

// Whether a configuration has any text or logo in its header or additional lines, besides the shop's tax number.
bool hasHeaderBesidesTaxNumber(ParameterStore& store, const QString& receiptHeaderLineCount);
std::vector<int> headerIdsWithoutTaxNumber(ParameterKind kind, const QString& receiptHeaderLineCount);

}  // namespace configurator::receipt
