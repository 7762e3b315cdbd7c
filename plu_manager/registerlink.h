#pragma once

#include "common/models.h"
#include "plu_manager/plucontrol.h"
#include "plu_manager/port.h"

namespace plu_manager {

// The link to the register whose model the user chose in the launcher.
class RegisterLink {
 public:
  enum class Found { Chosen, Other, None, Busy };

  explicit RegisterLink(const QString& machine);

  bool isChosenModelSupported() const { return common::modelHas(modelName, common::AdditionalPlus); }
  bool hasFixedFormat() const { return common::modelHas(modelName, common::FixedPluFormat); }

  Found open(const PortSettings& port);
  void close();
  Found reconnect();  // the user may have connected another register meanwhile

  // Opens the database and reads its format. If it returns false, databaseResult tells why.
  bool openDatabase();
  void closeDatabase() { database.close(); }
  // Formats the database with newStructure, and gives the register time to finish. If it returns false,
  // databaseResult tells why.
  bool formatWithNewStructure();

  const QString modelName;
  devices::Channel channel;
  devices::ParameterControl parameters;
  PluControl database;
  Structure newStructure;  // fields that the format panel lacks keep their values from the last restore
  int databaseResult = 0;

 private:
  Found checkModel();
  bool isEmptyWithNewStructure();

  PortSettings port_;
};

}  // namespace plu_manager
