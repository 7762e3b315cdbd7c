#pragma once

#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plulist.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/editor/recordsource.h"

namespace configurator {

// An editor's record that is found by its code, so that there is no other to choose.
class PluSource : public RecordSource {
 public:
  explicit PluSource(PluKey found) : key(std::move(found)) {}

  const PluKey key;

  Address first(const RecordView&) const override { return {}; }
  QString heading(const RecordView& record) const override;
};

class PluOnRegister : public PluSource {
 public:
  PluOnRegister(PluOperation wanted, PluKey found) : PluSource(std::move(found)), operation(wanted) {}

  const PluOperation operation;

  Opening open(Session& session, const Database& database) override;
  RecordAnswer read(const RecordView& record) override;
  int begin(const RecordView& record) override;
  int write(const RecordView& record, const std::vector<Entry>& entries) override;
  bool isNew() const override { return operation == PluOperation::Insert; }

 private:
  FormatWatch watch_{[](Session& session, const Database&) { return probePlus(session); }, FormatWatch::Counts::Vary};
};

class PluInList : public PluSource {
 public:
  PluInList(PluList& list, int row) : PluSource(list.plu(row).key), list_(list), row_(row) {}
  PluInList(PluList& list, const PluKey& added) : PluSource(added), list_(list) {}  // gets its row when it is written

  bool deleted = false;  // as it was read, until the user says otherwise; counts when it is written

  Opening open(Session&, const Database&) override { return list_.format(); }
  RecordAnswer read(const RecordView& record) override;
  int write(const RecordView& record, const std::vector<Entry>& entries) override;

 private:
  Plu stored() const;

  PluList& list_;
  int row_ = 0;
};

// Why an operation cannot be done, by the register's answer to the search for the PLU; none when it can, or when the
// answer does not tell.
std::optional<Text> obstacleTo(PluOperation operation, int lookedUp);

}  // namespace configurator
