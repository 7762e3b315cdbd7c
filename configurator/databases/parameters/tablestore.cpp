#include "configurator/databases/parameters/tablestore.h"

#include "configurator/core/link.h"
#include "configurator/databases/parameters/tablefile.h"
#include "configurator/settings/parameterstore.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

class OnRegister : public TableStore {
 public:
  OnRegister(Session& session, const ParameterTable& table) : TableStore(session, table), ecr_(session) {}

  int rowsTaken() const override { return std::min(table_.rows.sent, TableStore::rowsTaken()); }

  int save(const TableRows& rows) override {
    if (const int code = ecr_.query(table_.preset.kind, table_.firstId).code; code != 0)
      return code;
    if (const int code = session_.link().beginSending(); code != 0)
      return code;
    int refusal = 0;
    int id = table_.firstId;
    for (const TableRow& row : std::span(rows).first(static_cast<std::size_t>(rowsTaken()))) {
      const int code = row.isKnown ? ecr_.write(table_.preset.kind, id, table_.values.join(row.cells)) : 0;
      refusal = refusal == 0 ? code : refusal;
      ++id;
    }
    return refusal;
  }

 private:
  void read(TableRows& rows) override {
    int id = table_.firstId;
    for (TableRow& row : rows)
      if (const Parameter parameter = ecr_.readValue(table_.preset.kind, id++); parameter.hasValue)
        row = {table_.values.split(parameter.value), true};
  }

  RegisterParameters ecr_;
};

// A file has no gaps: its unknown rows are saved as the user saw them.
class InFile : public TableStore {
 public:
  InFile(Session& session, const ParameterTable& table) : TableStore(session, table) {}

  int save(const TableRows& rows) override {
    if (table_.savedInPlace && exists())
      saveChanges(rows);
    else
      saveAll(rows);
    return 0;
  }

 private:
  bool exists() const { return platform::fileExists(table_.file.path(session_)); }

  TableFile open() const {
    TableFile file(session_, table_);
    if (!file.holds(table_.shownOn(session_)))
      throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
    return file;
  }

  void saveChanges(const TableRows& rows) const {
    TableFile file = open();
    for (int number = 0; const TableRow& row : rows)
      file.change(++number, row.cells);
    file.save();
  }

  void saveAll(const TableRows& rows) const {
    TableFile file = fileToSave();
    const int stored = file.rows();
    if (table_.header.savedCount != nullptr)
      file.renewHeader(session_.ModelloCorrente, table_.header.savedCount);
    int number = 0;
    for (const TableRow& row : rows)
      file.write(++number, row.cells);
    for (number = std::max(number, stored); number < table_.rows.saved;)
      file.write(++number, table_.unknownRow());
    file.save();
  }

  TableFile fileToSave() const {
    if (exists())
      if (TableFile file(session_, table_); file.hasHeader())
        return file;
    const auto origin = table_.header.savedCount == nullptr ? table_.header.ofBlankFile : ownOrigin;
    return {session_, table_, origin(session_)};
  }

  void read(TableRows& rows) override {
    if (!exists())
      return;
    const TableFile file = open();
    int number = 0;
    for (TableRow& row : rows)
      if (++number <= file.rows())
        row = {file.read(number), true};
  }
};

class InPresetFile : public TableStore {
 public:
  InPresetFile(Session& session, const ParameterTable& table) : TableStore(session, table) {}

  int save(const TableRows& rows) override {
    (table_.savedInPlace ? withChanges(rows) : withAll(rows)).save();
    session_.FileUsbModificati = true;
    return 0;
  }

 private:
  PresetLine lineOf(int id, const TableRow& row) const {
    return {.id = id, .value = table_.values.inPreset(row.cells), .maximum = table_.presetMaximum};
  }

  Cells cellsOf(const PresetLine& line) const { return table_.values.split(platform::trimBlanks(line.value)); }

  PresetFile withChanges(const TableRows& rows) const {
    PresetFile file = PresetFile::openVerbatim(session_, table_.preset);
    for (int id = table_.firstId; const TableRow& row : rows) {
      const std::optional<PresetLine> stored = file.find(id);
      if (row.isKnown && (!stored || cellsOf(*stored) != row.cells))
        file.change(lineOf(id, row));
      ++id;
    }
    return file;
  }

  // What an editor does not show stays as the file has it.
  PresetFile withAll(TableRows rows) const {
    const int count = table_.rowsOn(session_);
    PresetFile file = PresetFile::open(session_, table_.preset);
    while (std::ssize(rows) < count) {
      const std::optional<PresetLine> stored = file.find(table_.idOf(static_cast<int>(rows.size()) + 1));
      rows.push_back({stored ? cellsOf(*stored) : table_.unknownRow(), true});
    }
    file.remove(table_.firstId, table_.idOf(count));
    for (int id = table_.firstId; const TableRow& row : rows) {
      if (row.isKnown)
        file.append(lineOf(id, row));
      ++id;
    }
    return file;
  }

  void read(TableRows& rows) override {
    const PresetFile file = (table_.savedInPlace ? PresetFile::open : PresetFile::openOrEmpty)(session_, table_.preset);
    int id = table_.firstId;
    for (TableRow& row : rows)
      if (const std::optional<PresetLine> line = file.find(id++))
        row = {cellsOf(*line), true};
  }
};

}  // namespace

void TableStore::load(TableRows& rows) {
  rows.assign(static_cast<std::size_t>(table_.shownOn(session_)), {table_.unknownRow()});
  read(rows);
}

std::unique_ptr<TableStore> openTable(Session& session, const ParameterTable& table) {
  if (session.ModalitaSuEcr)
    return std::make_unique<OnRegister>(session, table);
  if (session.FlagPenDrive)
    return std::make_unique<InPresetFile>(session, table);
  return std::make_unique<InFile>(session, table);
}

}  // namespace configurator
