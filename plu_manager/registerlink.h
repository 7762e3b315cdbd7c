#pragma once

#include "common/models.h"
#include "plu_manager/dbacontrol.h"
#include "plu_manager/port.h"

namespace plu_manager {

// The line to the register that the launcher named.
class RegisterLink {
 public:
  enum class Found { Chosen, Other, None, Busy };

  explicit RegisterLink(const QString& machine);

  bool isManaged() const { return common::machineHas(NomeMacchina, common::AdditionalPlus); }
  bool keepsItsFormat() const { return common::machineHas(NomeMacchina, common::FixedPluFormat); }

  Found APERTURABOX(const PortSettings& port);
  void CHIUSURABOX();
  Found acceptRegister();  // the user may have plugged in another register meanwhile, or the same one again

  bool APERTURAMODULODBA();  // and reads the structure
  void CHIUSURAMODULODBA() { DBAControl1.close(); }
  bool format();  // with StrutturaDaInviare, and waits until the register has done so; else see EsitoDba

  const QString NomeMacchina;
  devices::Channel channel;
  devices::ParameterControl parameters;
  DBAControl DBAControl1;
  StrutturaDba StrutturaDaInviare;  // what the format screen has no box for stays as the last restore left it
  int EsitoDba = 0;

 private:
  Found identify();
  bool isFormatted();

  PortSettings port_;
};

}  // namespace plu_manager
