#include "configurator/databases/parameters/tablestore.h"

#include "configurator/databases/parameters/tablefile.h"
#include "configurator/settings/parameterstore.h"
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
    int refusal = 0;
    int id = table_.firstId;
    for (const TableRow& row : std::span(rows).first(static_cast<std::size_t>(rowsTaken()))) {
      session_.DatiInviatiEcr |= row.isKnown;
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
    TableFile file = fileToSave();
    if (table_.header.savedCount != nullptr)
      file.renewHeader(session_.ModelloCorrente, table_.header.savedCount);
    int number = 0;
    for (const TableRow& row : rows)
      file.write(++number, row.cells);
    while (number < table_.rows.saved)
      file.write(++number, table_.unknownRow());
    file.save();
    return 0;
  }

 private:
  bool exists() const { return platform::fileExists(table_.file.path(session_)); }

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
    const TableFile file(session_, table_);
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
    TableRows all = rows;
    const int count = table_.rowsOn(session_);
    all.resize(static_cast<std::size_t>(count), {table_.unknownRow(), true});
    PresetFile file = PresetFile::open(session_, table_.preset);
    const PresetFile before = file;
    file.remove(table_.firstId, table_.idOf(count));
    int id = table_.firstId;
    for (const TableRow& row : all) {
      if (row.isKnown)
        file.append({.id = id, .value = valueOf(row, before.find(id)), .maximum = table_.presetMaximum});
      ++id;
    }
    file.save();
    session_.FileUsbModificati = true;
    return 0;
  }

 private:
  // A row that was not changed keeps what its written form would drop, such as the price level of a nameless table.
  QString valueOf(const TableRow& row, const std::optional<PresetLine>& old) const {
    const bool isSame = old && table_.values.split(platform::trimBlanks(old->value)) == row.cells;
    return isSame ? old->value : table_.values.inPreset(row.cells);
  }

  void read(TableRows& rows) override {
    const PresetFile file = PresetFile::openOrEmpty(session_, table_.preset);
    int id = table_.firstId;
    for (TableRow& row : rows)
      if (const std::optional<PresetLine> line = file.find(id++))
        row = {table_.values.split(platform::trimBlanks(line->value)), true};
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
