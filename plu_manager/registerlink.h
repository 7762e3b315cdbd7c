#pragma once

#include "common/models.h"
#include "plu_manager/plucontrol.h"
#include "plu_manager/port.h"

namespace plu_manager {

// The line to the register that the launcher named.
class RegisterLink {
 public:
  enum class Found { Chosen, Other, None, Busy };

  explicit RegisterLink(const QString& machine);

  bool isManaged() const { return common::modelHas(modelName, common::AdditionalPlus); }
  bool keepsItsFormat() const { return common::modelHas(modelName, common::FixedPluFormat); }

  Found open(const PortSettings& port);
  void close();
  Found acceptRegister();  // the user may have plugged in another register meanwhile, or the same one again

  bool openDatabase();  // and reads the structure
  void closeDatabase() { database.close(); }
  bool format();  // with newStructure, and waits until the register has done so; else see databaseResult

  const QString modelName;
  devices::Channel channel;
  devices::ParameterControl parameters;
  PluControl database;
  Structure newStructure;  // what the format screen has no box for stays as the last restore left it
  int databaseResult = 0;

 private:
  Found identify();
  bool isFormatted();

  PortSettings port_;
};

}  // namespace plu_manager
