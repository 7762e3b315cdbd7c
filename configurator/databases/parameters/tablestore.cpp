#include "configurator/databases/parameters/tablestore.h"

#include "configurator/core/link.h"
#include "configurator/core/rules.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/settings/parameterstore.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace configurator {
namespace {

class RegisterTableStore : public TableStore {
 public:
  RegisterTableStore(Session& session, const ParameterTable& table)
      : TableStore(session, table), parameters_(session) {}

  int writableRowCount() const override { return std::min(table_.rows.sentCount, TableStore::writableRowCount()); }

  ResultCode save(const TableRows& rows) override {
    if (const int code = session_.link().checkBeforeSending(); code != 0)
      return code;
    if (const int code = parameters_.queryLimits(table_.preset.kind, table_.firstId).code; code != 0)
      return code;
    int firstRefusal = 0;
    int id = table_.firstId;
    registerRows_.resize(rows.size());
    for (std::size_t row = 0; row < static_cast<std::size_t>(writableRowCount()); ++row, ++id) {
      if (!rows[row].hasValue || rows[row] == registerRows_[row])
        continue;
      const int code = parameters_.write(table_.preset.kind, id, table_.valueFormat.join(rows[row].cells));
      if (code == 0)
        registerRows_[row] = rows[row];
      firstRefusal = firstRefusal == 0 ? code : firstRefusal;
    }
    return firstRefusal;
  }

 private:
  void readExistingRows(TableRows& rows) override {
    int id = table_.firstId;
    registerRows_ = rows;
    for (std::size_t row = 0; row < rows.size(); ++row)
      if (const Parameter parameter = parameters_.readValue(table_.preset.kind, id++); parameter.hasValue)
        registerRows_[row] = rows[row] = {table_.valueFormat.split(parameter.value), true};
  }

  RegisterParameters parameters_;
  TableRows registerRows_;  // what the register has; only rows that differ are sent
};

// The rows in a file of the open configuration. save() also adds the rows that the file lacked, because a file must
// have all rows that the editor shows. Rows that nobody has told or typed are marked, so that no upload sends them.
class FileTableStore : public TableStore {
 public:
  FileTableStore(Session& session, const ParameterTable& table) : TableStore(session, table) {}

  ResultCode save(const TableRows& rows) override {
    TableFile file = openOrCreate();
    for (int rowNumber = file.rowCount() + 1; rowNumber <= std::ssize(rows); ++rowNumber)
      file.addUnreportedRow(rowNumber);
    int rowNumber = 0;
    for (const TableRow& row : rows)
      if (++rowNumber; row.hasValue)
        file.setChangedCells(rowNumber, row.cells);
    file.save();
    return 0;
  }

 private:
  bool exists() const { return platform::fileExists(table_.file.path(session_)); }

  TableFile open() const {
    TableFile file(session_, table_);
    if (table_.mustBeComplete && file.rowCount() < table_.shownRowCount(session_))
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    return file;
  }

  // A new file is only in memory until it is saved.
  TableFile openOrCreate() const {
    if (exists()) {
      if (TableFile file = open(); file.hasHeader()) {
        if (table_.header.countInNewFile != nullptr)
          file.updateHeader(session_.modelName);
        return file;
      }
    }
    if (table_.header.countInNewFile == nullptr)
      return {session_, table_, table_.header.originOfBlankFile(session_)};
    TableFile file(session_, table_, originWithModelOnly(session_));
    file.updateHeader(session_.modelName, table_.header.countInNewFile);
    for (int rowNumber = 1; rowNumber <= table_.rows.countInNewFile; ++rowNumber)
      file.addUnreportedRow(rowNumber);
    return file;
  }

  void readExistingRows(TableRows& rows) override {
    if (!exists())
      return;
    const TableFile file = open();
    int rowNumber = 0;
    for (TableRow& row : rows)
      if (++rowNumber <= file.rowCount() && file.hasValue(rowNumber))
        row = {file.read(rowNumber), true};
  }
};

class PresetTableStore : public TableStore {
 public:
  PresetTableStore(Session& session, const ParameterTable& table) : TableStore(session, table) {}

  ResultCode save(const TableRows& rows) override {
    PresetFile file = PresetFile::openKeepingEmptyLines(session_, table_.preset);
    for (int id = table_.firstId; const TableRow& row : rows) {
      const std::optional<PresetLine> storedLine = file.findLine(id);
      if (row.hasValue && (!storedLine || cellsOf(*storedLine) != row.cells))
        file.setValue(lineOf(id, row));
      ++id;
    }
    file.save();
    session_.filesChanged = true;
    return 0;
  }

 private:
  PresetLine lineOf(int id, const TableRow& row) const {
    return {.id = id, .value = table_.valueFormat.joinForPenDrive(row.cells), .maximum = table_.presetMaximum};
  }

  Cells cellsOf(const PresetLine& line) const { return table_.valueFormat.split(withoutTrailingBlanks(line.value)); }

  void readExistingRows(TableRows& rows) override {
    const PresetFile file =
        (table_.mustBeComplete ? PresetFile::open : PresetFile::openOrEmpty)(session_, table_.preset);
    int id = table_.firstId;
    for (TableRow& row : rows)
      if (const std::optional<PresetLine> line = file.findLine(id++))
        row = {cellsOf(*line), true};
  }
};

}  // namespace

void TableStore::load(TableRows& rows) {
  rows.assign(static_cast<std::size_t>(table_.shownRowCount(session_)), {table_.valueFormat.split({})});
  readExistingRows(rows);
}

std::unique_ptr<TableStore> openTableStore(Session& session, const ParameterTable& table) {
  if (session.isOnRegister())
    return std::make_unique<RegisterTableStore>(session, table);
  if (session.isOnPenDrive())
    return std::make_unique<PresetTableStore>(session, table);
  return std::make_unique<FileTableStore>(session, table);
}

}  // namespace configurator
