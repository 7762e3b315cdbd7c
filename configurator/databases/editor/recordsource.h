#pragma once

#include <variant>

#include "configurator/databases/engine/fieldrules.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "platform/cells.h"

namespace configurator {

// Where an editor reads its record and writes the changes: the register, or a table of records from files. Unexpected
// failures throw RunTimeError.
class RecordSource {
 public:
  struct Refusal {
    Message message;
    int code = 0;  // the result code, if the register did not answer
  };
  using FormatOrRefusal = std::variant<Format, Refusal>;

  virtual ~RecordSource() = default;

  virtual FormatOrRefusal open(Session& session, const Database& database) = 0;
  virtual Address initialAddress(const RecordContext& context) const = 0;
  virtual RecordAnswer readTexts(const RecordContext& context) = 0;
  // Returns what the register itself keeps with the record, such as the balance of an account. Empty if the database
  // has no such state, or if it could not be read.
  virtual RecordAnswer readState(const RecordContext&) { return {}; }
  // Returns 0 if the record can be sent, otherwise a result code.
  virtual ResultCode checkBeforeSending(const RecordContext&) { return 0; }
  // Returns 0 if the record was written, otherwise a result code.
  virtual ResultCode applyEntries(const RecordContext& context, const std::vector<Entry>& entries) = 0;
  // Returns the heading of an editor that shows only one record, such as "Department 3". Empty if the user can choose
  // the record in the editor.
  virtual QString heading(const RecordContext& context) const = 0;
  virtual bool isNewRecord() const { return false; }
  virtual bool downloadFailed(const RecordContext&) const { return false; }

 protected:
  // Returns the message that tells the user why the database on the register cannot be edited. `probe` is the
  // register's answer, which contains the reason.
  static Refusal refusalForFailedProbe(const Database& database, const Probe& probe);
};

// Checks whether the database on the register still has the sizes and fields that the editor shows. The register is
// asked only after the line was interrupted, because somebody may have formatted the database anew meanwhile.
class FormatWatch {
 public:
  using ProbeFunction = Probe (*)(Session& session, const Database& database);
  enum class CountRule { Fixed, Variable };  // the numbers of records vary if the user inserts and deletes records
  explicit FormatWatch(ProbeFunction probe, CountRule countRule = CountRule::Fixed)
      : probe_(probe), countRule_(countRule) {}

  void start(Session& session);
  // Returns 0 if the line was not interrupted, or if the database on the register still has the format that the editor
  // shows. Otherwise returns a result code, for example OtherRegister if the database now has another format.
  ResultCode checkFormat(const RecordContext& context);

 private:
  const ProbeFunction probe_;
  const CountRule countRule_;
  int reopenCount_ = 0;
};

class RegisterSource : public RecordSource {
 public:
  FormatOrRefusal open(Session& session, const Database& database) override;
  Address initialAddress(const RecordContext& context) const override;
  RecordAnswer readTexts(const RecordContext& context) override;
  RecordAnswer readState(const RecordContext& context) override;
  ResultCode checkBeforeSending(const RecordContext& context) override;
  ResultCode applyEntries(const RecordContext& context, const std::vector<Entry>& entries) override;
  QString heading(const RecordContext&) const override { return {}; }

 private:
  FormatWatch formatWatch_{
      [](Session& session, const Database& database) { return probeRegister(session, database, RequestedBy::Editor); }};
};

// A row in a table of records from files, such as a table of the workspace. An editor writes the new values into this
// row and marks it as changed: MarkColumn then contains ChangedMark.
struct RowToEdit {
  static constexpr int MarkColumn = 1;
  static constexpr const char* ChangedMark = "  Mod.";

  platform::CellStore* cells;
  int number;
};

class CellsSource : public RecordSource {
 public:
  explicit CellsSource(RowToEdit row) : row_(row) {}

  FormatOrRefusal open(Session& session, const Database& database) override;
  Address initialAddress(const RecordContext& context) const override;
  RecordAnswer readTexts(const RecordContext& context) override;
  RecordAnswer readState(const RecordContext& context) override;
  ResultCode applyEntries(const RecordContext& context, const std::vector<Entry>& entries) override;
  QString heading(const RecordContext& context) const override;
  bool downloadFailed(const RecordContext& context) const override;

 private:
  const RowToEdit row_;
};

QStringList textsToSend(const RecordContext& context, const std::vector<Entry>& entries);

}  // namespace configurator
