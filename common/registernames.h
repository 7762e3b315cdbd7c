#pragma once

#include <QString>

// A register reports the name of its board; the programs and their files speak of the model that is sold.
namespace common {

struct RegisterName {
  const char* reported;
  const char* name;                  // as the configurator spells it in its files
  const char* nameAbroad = nullptr;  // of the same register outside Italy
  double recent = 0;                 // from this version on
};

const RegisterName* findRegisterName(const QString& reported);  // in any letter case; null when there is none

// The machine's name as the launcher has it: "VELMORA 240" for "KRV 2090". Any other stays as reported.
QString machineReporting(const QString& reported, bool abroad = false);

// Whether the configurator knows the register under the name that it was given.
bool isKnownRegister(const QString& ModelloCollegato);

// Whether the connected register will do for the machine that the user chose.
bool isSameMachine(const QString& ModelloCollegato, const QString& ModelloCorrente);

}  // namespace common
