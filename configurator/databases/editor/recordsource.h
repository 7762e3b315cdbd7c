#pragma once

#include <variant>

#include "configurator/databases/engine/fieldrules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "platform/cells.h"

namespace configurator {

// Where an editor's record comes from and goes to. What fails unexpectedly throws RunTimeError.
class RecordSource {
 public:
  struct Refusal {
    Message message;
    int code = 0;  // the register's
  };
  using Opening = std::variant<Format, Refusal>;

  virtual ~RecordSource() = default;

  virtual Opening open(Session& session, const Database& database) = 0;
  virtual Address first(const RecordView& record) const = 0;
  virtual RecordAnswer read(const RecordView& record) = 0;
  virtual RecordAnswer state(const RecordView&) { return {}; }  // of a database that has one
  virtual int begin(const RecordView&) { return 0; }            // 0, or what keeps the record from being written
  virtual int write(const RecordView& record, const std::vector<Entry>& entries) = 0;  // 0, or the register's refusal
  // What heads the window when there is only one record to be had; empty: the user chooses among them.
  virtual QString heading(const RecordView& record) const = 0;
  virtual bool isNew() const { return false; }

 protected:
  static Refusal refusalOf(const Database& database, const Probe& probe);  // that did not find it
};

// Where the line was restored, the register may have been given other formats meanwhile. Then what an editor shows is
// no longer there.
class FormatWatch {
 public:
  using Probing = Probe (*)(Session& session, const Database& database);
  enum class Counts { Stay, Vary };  // with the records that the user inserts
  explicit FormatWatch(Probing probe, Counts counts = Counts::Stay) : probe_(probe), counts_(counts) {}

  void begin(Session& session);
  int check(const RecordView& record);  // 0 while the formats are the record's

 private:
  const Probing probe_;
  const Counts counts_;
  int restored_ = 0;
};

class RegisterSource : public RecordSource {
 public:
  Opening open(Session& session, const Database& database) override;
  Address first(const RecordView& record) const override;
  RecordAnswer read(const RecordView& record) override;
  RecordAnswer state(const RecordView& record) override;
  int begin(const RecordView& record) override;
  int write(const RecordView& record, const std::vector<Entry>& entries) override;
  QString heading(const RecordView&) const override { return {}; }

 private:
  FormatWatch watch_{
      [](Session& session, const Database& database) { return probeRegister(session, database, Asker::Editor); }};
};

// The row of the workspace that an editor changes while the user works on files. Its first column marks a changed row.
struct RowToEdit {
  static constexpr int Mark = 1;
  static constexpr const char* Changed = "  Mod.";

  platform::CellStore* cells;
  int row;
};

class RowSource : public RecordSource {
 public:
  explicit RowSource(RowToEdit row) : row_(row) {}

  Opening open(Session& session, const Database& database) override;
  Address first(const RecordView& record) const override;
  RecordAnswer read(const RecordView& record) override;
  RecordAnswer state(const RecordView& record) override;
  int write(const RecordView& record, const std::vector<Entry>& entries) override;
  QString heading(const RecordView& record) const override;

 private:
  const RowToEdit row_;
};

QStringList textsToSend(const RecordView& record, const std::vector<Entry>& entries);

}  // namespace configurator
