#pragma once

#include <QStringList>
#include <optional>
#include <span>

#include "configurator/core/datafiles.h"
#include "configurator/settings/presetfile.h"

// Tables of register parameters that a configuration keeps in files of their own. Each table is described once. The
// code that transfers, stores and edits it works from this description.
namespace configurator {

using Cells = QStringList;  // of one row

// clang-format off
namespace levelCell { enum : int { level }; }
namespace tableCell { enum : int { name, priceLevel, maxPriceLevel }; }  // maxPriceLevel exists in data files only
namespace modifierCell { enum : int { text, group, flag }; }
// clang-format on

// What the header of a file says about its origin. Values that are not given are left as zero bytes.
struct FileOrigin {
  QString model;
  std::optional<QString> firmwareVersion{};
  double stamp = 0;
  bool isFromRegister = false;
};
FileOrigin originWithModelOnly(const Session& session);

struct ParameterTable {
  // The names of the module and its routines, as the trace file shows them.
  struct Routines {
    const char* module;
    const char* download;
    const char* upload;
  };
  struct Rows {
    int count;
    int shownCount = count;      // rows that an editor shows and that every file must have
    int sentCount = shownCount;  // rows that an editor sends to a register
    int countInNewFile = 0;      // rows of a file that an editor creates, if more than shown
    int (*countForModel)(const Session& session) = nullptr;  // null: every model has all rows
  };
  struct ValueFormat {
    using Join = QString (*)(const Cells& cells);
    Cells (*split)(const QString& value);
    Join join;
    Join joinForUpload = join;  // the value that an upload sends
    Join joinForPenDrive = join;
    bool mayBeEmpty = true;  // false: an empty value in a file is not sent
  };
  // The header of the table's file takes the place of two rows. `length` includes 4 blanks behind the header, which the
  // first row of the table overwrites.
  struct Header {
    int length;
    int countWidth;
    // The number of rows that an editor writes into the header of a new file. null: Rows::count. Unless this is null,
    // an editor also updates the model and the date in the header of an existing file.
    const char* countInNewFile;
    const char* tail = "";                   // follows the checksum
    const char* tailWithoutRegister = tail;  // in a file that does not come from a register
    FileOrigin (*originOfBlankFile)(const Session& session);
  };
  struct Cell {
    int offset;
    int width;
    bool isNumber = false;  // an empty cell is stored as 0
  };

  const DataFile& file;
  Routines routines;
  const Preset& preset;  // names the file on a pen drive and the kind of the parameters
  int presetMaximum;
  int firstId;
  Rows rows;
  ValueFormat valueFormat;
  Header header;
  int recordLength;
  std::span<const Cell> cells;
  bool mustBeComplete = false;  // an editor refuses a file that lacks rows, and a pen drive without the file

  int idOf(int rowNumber) const { return firstId + rowNumber - 1; }
  int rowCount(const Session& session) const {
    return rows.countForModel == nullptr ? rows.count : rows.countForModel(session);
  }
  int shownRowCount(const Session& session) const { return std::min(rows.shownCount, rowCount(session)); }
};

extern const ParameterTable functionLevels;
extern const ParameterTable restaurantTables;
extern const ParameterTable modifierTexts;

}  // namespace configurator
