#pragma once

#include "devices/controls.h"
#include "plu_manager/structure.h"

namespace plu_manager {

struct RegisterPlu {
  QString description = {};
  QString price = {};
  int department = 0;
};

struct PluRequest {
  enum Command { Read = 1713, Write = 1719 };

  Command command;
  int codeKind = 0;
  QString code = {};
  RegisterPlu plu = {};
  bool byCode = false;  // whether to read the PLU with this code; false: reads the PLU after the last one
};

// Reads, writes and formats the additional PLU database of a register.
class PluControl : public devices::DeviceControl {
  Q_OBJECT

 public:
  static constexpr int NoSuchPlu = 55;

  explicit PluControl(QObject* parent = nullptr) : DeviceControl("DBA", parent) {}

  devices::ResultCode readStructure();
  const Structure& structure() const { return structure_; }
  // Deletes all PLUs and gives the database a new format. Returns 1 on success. Models with a fixed format may return 0
  // instead.
  devices::ResultCode eraseAndFormat(const Structure& structure);

  devices::ResultCode execute(const PluRequest& request);
  // Makes the next read begin at the first PLU; returns NoSuchPlu on success.
  devices::ResultCode rewind();
  devices::ResultCode readNext();  // NoSuchPlu: there are no more PLUs
  bool probeForPlu();              // false only if the register says that it has no PLUs
  const RegisterPlu& lastReadPlu() const { return lastReadPlu_; }  // of the last read that succeeded
  // The code of lastReadPlu(): a digit for the kind of the code, a separator, then the code itself. Empty after
  // rewind().
  const QString& lastReadKindAndCode() const { return lastReadKindAndCode_; }

  static QString nameAndVersion();

 private:
  devices::ResultCode readNextWithoutRetry();

  Structure structure_;
  RegisterPlu lastReadPlu_;
  QString lastReadKindAndCode_;
};

}  // namespace plu_manager
