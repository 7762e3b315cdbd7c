#pragma once

#include "configurator/databases/barcodes/commands.h"
#include "configurator/databases/barcodes/plulist.h"
#include "configurator/databases/barcodes/pluprobe.h"
#include "configurator/databases/editor/recordsource.h"

namespace configurator {

// Lets an editor work on one bar-code PLU. The user cannot choose another one in the editor.
class PluSource : public RecordSource {
 public:
  explicit PluSource(PluKey pluKey) : key(std::move(pluKey)) {}

  const PluKey key;

  Address initialAddress(const RecordContext&) const override { return {}; }
  QString heading(const RecordContext& context) const override;
};

class RegisterPluSource : public PluSource {
 public:
  RegisterPluSource(PluOperation pluOperation, PluKey pluKey) : PluSource(std::move(pluKey)), operation(pluOperation) {}

  const PluOperation operation;

  FormatOrRefusal open(Session& session, const Database& database) override;
  RecordAnswer readTexts(const RecordContext& context) override;
  ResultCode checkBeforeSending(const RecordContext& context) override;
  ResultCode applyEntries(const RecordContext& context, const std::vector<Entry>& entries) override;
  bool isNewRecord() const override { return operation == PluOperation::Insert; }

 private:
  FormatWatch formatWatch_{[](Session& session, const Database&) { return queryPluFormat(session); },
                           FormatWatch::CountRule::Variable};
};

class PluRowSource : public PluSource {
 public:
  PluRowSource(PluList& list, int row) : PluSource(list.plu(row).key), list_(list), row_(row) {}
  // For a new PLU. applyEntries() adds it to the list.
  PluRowSource(PluList& list, const PluKey& newKey) : PluSource(newKey), list_(list) {}

  bool isNewPlu() const { return row_ == 0; }  // until applyEntries() has added it

  bool deleted = false;  // the mark for deletion, which the user can change; applyEntries() puts it into the list

  FormatOrRefusal open(Session&, const Database&) override { return list_.format(); }
  RecordAnswer readTexts(const RecordContext& context) override;
  ResultCode applyEntries(const RecordContext& context, const std::vector<Entry>& entries) override;

 private:
  Plu storedPlu() const;  // with empty texts if the PLU is new

  PluList& list_;
  int row_ = 0;
};

// Returns a message if the register already has the PLU to be inserted, or lacks the PLU to be deleted or modified.
// Otherwise returns nullopt, even if lookUpPlu() has failed.
std::optional<Text> operationError(PluOperation operation, int lookUpResult);

}  // namespace configurator
