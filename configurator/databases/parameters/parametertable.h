#pragma once

#include <QStringList>
#include <optional>
#include <span>

#include "configurator/core/datafiles.h"
#include "configurator/settings/presetfile.h"

// Rows of register parameters that a configuration keeps in a file of their own. Each table is described once; its
// transfers, its stores and its editor all work from that.
namespace configurator {

using Cells = QStringList;  // of one row

// clang-format off
namespace levelCell { enum : int { level }; }
namespace tableCell { enum : int { name, priceLevel, indicator }; }  // the last one is only stored
namespace variantCell { enum : int { text, group, flag }; }
// clang-format on

// Who made a file, as its header tells. What is not given is left as zero bytes.
struct Origin {
  QString model;
  std::optional<QString> identity{};
  double stamp = 0;
  bool isRegister = false;
};
Origin ownOrigin(const Session& session);  // of which nothing is known but the model

struct ParameterTable {
  // In the trace file.
  struct Routines {
    const char* module;
    const char* download;
    const char* upload;
  };
  struct Rows {
    int all;
    int shown = all;                                // by an editor, and held by every file
    int sent = shown;                               // by an editor to a register
    int saved = 0;                                  // in a file that an editor makes
    int (*most)(const Session& session) = nullptr;  // where some models have fewer
  };
  // How a parameter's value and the cells of its row turn into each other.
  struct Values {
    using Join = QString (*)(const Cells& cells);
    Cells (*split)(const QString& value);
    Join join;
    Join uploaded = join;
    Join inPreset = join;
    const char* unknown = "";  // stands in for a row that nobody has read
    bool mayBeEmpty = true;    // else an empty value in a file is one that it does not hold
  };
  // The records are counted from the beginning of the file, so the first row, record 3, begins in the header's blanks.
  struct Header {
    int length;
    int countWidth;
    const char* savedCount;      // of a file that an editor makes; null: no save touches the header
    const char* tail = "";       // follows the checksum
    const char* ownTail = tail;  // in a file that does not come from a register
    Origin (*ofBlankFile)(const Session& session);
  };
  struct Cell {
    int offset;
    int width;
    bool isNumber = false;  // an empty one is 0
  };

  const DataFile& file;
  Routines routines;
  const Preset& preset;  // on a pen drive; it also tells the kind of the parameters
  int presetMaximum;
  int firstId;
  Rows rows;
  Values values;
  Header header;
  int recordLength;
  std::span<const Cell> cells;
  bool mustBeWhole = false;  // an editor takes no file that was cut short

  int idOf(int row) const { return firstId + row - 1; }  // rows count from 1
  int rowsOn(const Session& session) const { return rows.most == nullptr ? rows.all : rows.most(session); }
  int shownOn(const Session& session) const { return std::min(rows.shown, rowsOn(session)); }
  Cells unknownRow() const { return values.split(values.unknown); }
};

extern const ParameterTable functionLevels;
extern const ParameterTable restaurantTables;
extern const ParameterTable variantTexts;

}  // namespace configurator
