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
  bool byCode = false;  // false: a read returns the PLU after the last one found
};

// Reads, writes and formats the additional PLU database of a register.
class PluControl : public devices::DeviceControl {
  Q_OBJECT

 public:
  static constexpr int NoSuchPlu = 55;

  explicit PluControl(QObject* parent = nullptr) : DeviceControl("DBA", parent) {}

  devices::ResultCode readStructure();
  const Structure& structure() const { return structure_; }
  // Deletes every PLU. The result 1 means success. On models with a fixed format, 0 means success, too.
  devices::ResultCode eraseAndFormat(const Structure& structure);

  devices::ResultCode execute(const PluRequest& request);
  devices::ResultCode rewind();                            // returns NoSuchPlu if the next read begins at the first PLU
  devices::ResultCode readNext();                          // NoSuchPlu: there are no more PLUs
  bool probeForPlu();                                      // false only if the register says that it has no PLUs
  const RegisterPlu& lastReadPlu() const { return plu_; }  // of the last read that succeeded
  // The digit of the code's kind, a separator, then the code itself.
  const QString& lastReadKindAndCode() const { return kindAndCode_; }

  static QString nameAndVersion();

 private:
  devices::ResultCode readNextWithoutRetry();

  Structure structure_;
  RegisterPlu plu_;
  QString kindAndCode_;
};

}  // namespace plu_manager
