#pragma once

#include "devices/controls.h"
#include "plu_manager/structure.h"

namespace plu_manager {

// Of a PLU's descriptive part, what the program moves.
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
  bool byCode = false;  // a read without it gives the PLU after the last one found
};

// The register's additional PLU database.
class PluControl : public devices::Control {
  Q_OBJECT

 public:
  static constexpr int NoSuchPlu = 55;

  explicit PluControl(QObject* parent = nullptr) : Control("DBA", parent) {}

  int readStructure();
  const Structure& structure() const { return structure_; }
  int format(const Structure& structure);  // deletes every PLU; what means "done" depends on the machine

  int execute(const PluRequest& request);
  int rewind();                                    // NoSuchPlu when the next one is the first
  int readNext();                                  // NoSuchPlu behind the last
  bool holdsPlus();                                // unless it says that it has none
  const RegisterPlu& plu() const { return plu_; }  // of the last read
  const QString& code() const { return code_; }    // the kind's digit, a separator, the code

  static QString version();

 private:
  int stepOn();

  Structure structure_;
  RegisterPlu plu_;
  QString code_;
};

}  // namespace plu_manager
