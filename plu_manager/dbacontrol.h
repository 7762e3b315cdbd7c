#pragma once

#include "devices/controls.h"
#include "plu_manager/structure.h"

namespace plu_manager {

// Of a PLU's descriptive part, what the program moves.
struct RecordPluDba {
  QString description = {};
  QString price = {};
  int department = 0;
};

struct RichiestaPlu {
  enum Command { Read = 1713, Write = 1719 };

  Command command;
  int codeKind = 0;
  QString code = {};
  RecordPluDba record = {};
  bool byCode = false;  // a read without it gives the PLU after the last one found
};

// The register's additional PLU database.
class DBAControl : public devices::Control {
  Q_OBJECT

 public:
  static constexpr int NoSuchPlu = 55;

  explicit DBAControl(QObject* parent = nullptr) : Control("DBA", parent) {}

  int ReadInfo();
  const QString& FormatId() const { return structure_.Identificativo; }  // blank when the register formatted itself
  const StrutturaDba& Structure() const { return structure_; }
  int Format(const StrutturaDba& structure);  // deletes every PLU; what means "done" depends on the machine

  int ExecuteCommand(const RichiestaPlu& request);
  int rewind();                                              // NoSuchPlu when the next one is the first
  int readNext();                                            // NoSuchPlu behind the last
  bool holdsPlus();                                          // unless it says that it has none
  const RecordPluDba& PluRecord() const { return record_; }  // of the last read
  const QString& PluCode() const { return code_; }           // the kind's digit, a separator, the code

  static QString VersionInfo();

 private:
  int stepOn();

  StrutturaDba structure_;
  RecordPluDba record_;
  QString code_;
};

}  // namespace plu_manager
