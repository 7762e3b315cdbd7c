#pragma once

#include "common/models.h"
#include "plu_manager/plucontrol.h"
#include "plu_manager/port.h"

namespace plu_manager {

// The link to the register whose model the user chose in the launcher.
class RegisterLink {
 public:
  enum class Status { Connected, OtherModel, NoAnswer, Busy };

  explicit RegisterLink(const QString& model);

  bool isChosenModelSupported() const { return common::modelHas(modelName, common::AdditionalPlu); }
  bool hasFixedFormat() const { return common::modelHas(modelName, common::FixedPluFormat); }

  Status open(const PortSettings& port);
  void close();
  Status reconnect();  // checks again which register is connected, because the user may have changed it

  // Opens the database and reads its format. If it returns false, databaseResult tells why.
  bool openDatabase();
  void closeDatabase() { database.close(); }
  // Formats the database with newFormat, and gives the register time to finish. If it returns false,
  // databaseResult tells why.
  bool formatDatabase();

  const QString modelName;
  devices::Channel channel;
  devices::ParameterControl parameters;
  PluControl database;
  // The format that formatDatabase() gives to the database. The format panel sets only some of its fields. The others
  // are 0 or, if a PLU file has been restored before, still have the values from that file.
  Structure newFormat;
  int databaseResult = 0;

 private:
  Status checkModel();
  bool verifyFormat();

  PortSettings port_;
};

}  // namespace plu_manager
