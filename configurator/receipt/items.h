#pragma once

#include <vector>

#include "configurator/receipt/layout.h"
#include "configurator/settings/parameterstore.h"
#include "configurator/settings/settingsupload.h"

// Which of the register's parameters each value of a layout is.
namespace configurator::receipt {

enum class Area { Header, Courtesy, Promotion, Holidays, Lottery, Recycling, Additional, PreBill };

enum class Role {
  Description,
  Logo,
  Centring,
  Attribute,
  Font,
  MessageType,
  Enabling,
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
  int message;  // of the holidays and the lottery; from 0, like the line
  int line;
  ParameterKind kind;
  int id;
  Value& value;

  bool isText() const { return role == Role::Description; }
  bool belongsToLine() const { return role <= Role::Font; }
};

// All that a layout with this header has, in the order in which a register is sent them.
std::vector<Item> itemsOf(Layout& layout);
bool hasChanges(Layout& layout);  // that were not stored

// Which identifier a configuration has for each of a register's that means something else there, because the two number
// the lines of the header differently. A line that it does not have is emptied. Each numbering is told by its
// headerNumbering.
Sources headerSources(ParameterKind kind, const QString& ofConfiguration, const QString& ofRegister);

// Whether a configuration has any text or logo in its header, besides the shop's tax number.
bool hasHeader(ParameterStore& configuration, const QString& headerNumbering);
// The parameters of a header without its tax number.
std::vector<int> headerLines(ParameterKind kind, const QString& headerNumbering);

}  // namespace configurator::receipt
