#pragma once

#include <QStringList>
#include <vector>

#include "simulator/memory/memory.h"

// The functions that carry out commands. Each family of commands has a file of its own, and execute() calls the
// function that a command needs.
namespace simulator {

struct Outcome {
  int code = Done;
  QStringList data = {};
  bool echo = true;  // the answer repeats the command's fields before the data
};

QStringList numbersAsTexts(const std::vector<int>& numbers);

// Each function carries out a request and returns the answer. A request is a numbered command, or a call from one of
// the programs' device controls. `fields` has the fields of a command after its number. `call` has the name of the
// called function and its arguments, such as {"Clear", "32", "1"}. readIdentification() gets the name alone.

// Defined in status.cpp:
Outcome readIdentification(const Memory& memory, const QString& member);
Outcome readMachineValue(Memory& memory, const QStringList& fields);
Outcome switchExternalLink(Memory& memory, const QStringList& fields);

// Defined in databases.cpp:
Outcome executeDatabaseCommand(Database& database, int operation, const QStringList& fields);
Outcome callDatabaseControl(Memory& memory, const QStringList& call);

// Defined in formats.cpp:
Outcome executeFormatCommand(Memory& memory, const QStringList& fields);

// Defined in parameters.cpp:
Outcome callParameterControl(Memory& memory, const QStringList& call);

// Defined in keys.cpp:
Outcome readOrWriteKeys(Memory& memory, const QStringList& call);
Outcome readOrWritePermissionLevels(Memory& memory, const QStringList& fields);

// Defined in pictures.cpp:
Outcome callPrinterControl(Memory& memory, const QStringList& call);
Outcome storeQrText(Memory& memory, const QStringList& fields);

// Defined in additionalplus.cpp:
Outcome callAdditionalPluControl(Memory& memory, const QStringList& call);

// Defined in memoryimages.cpp:
Outcome readMemory(const Memory& memory, const QStringList& fields);
Outcome writeMemory(Memory& memory, const QStringList& fields);

}  // namespace simulator
