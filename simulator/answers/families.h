#pragma once

#include <QStringList>
#include <vector>

#include "simulator/memory/memory.h"

// The functions that carry out commands. Each family of commands has a file of its own, and execute() calls the
// function that a command needs.
namespace simulator {

struct Response {
  int code = Done;
  QStringList data = {};
  bool echoesFields = true;  // the answer repeats the command's fields before the data
};

QStringList numbersAsTexts(const std::vector<int>& numbers);

// Each function carries out a request and returns the answer. There are two kinds of requests. A command has a number,
// and `fields` has what follows the number. A call has a name, such as Clear (see devices/calls.h); `call` has this
// name and the arguments, such as {"Clear", "32", "1"}. readIdentification() gets only the name.

// Defined in status.cpp:
Response readIdentification(const Memory& memory, const QString& method);
Response readMachineParameter(Memory& memory, const QStringList& fields);
Response switchExternalLink(Memory& memory, const QStringList& fields);

// Defined in databases.cpp:
Response executeDatabaseCommand(Database& database, int operation, const QStringList& fields);
Response executeDatabaseCall(Memory& memory, const QStringList& call);

// Defined in formats.cpp:
Response executeFormatCommand(Memory& memory, const QStringList& fields);

// Defined in parameters.cpp:
Response executeParameterCall(Memory& memory, const QStringList& call);

// Defined in keys.cpp:
Response executeKeyCall(Memory& memory, const QStringList& call);
Response executeLevelCommand(Memory& memory, const QStringList& fields);

// Defined in pictures.cpp:
Response executePrinterCall(Memory& memory, const QStringList& call);
Response storeQrText(Memory& memory, const QStringList& fields);

// Defined in additionalplu.cpp:
Response executeAdditionalPluCall(Memory& memory, const QStringList& call);

// Defined in memoryimages.cpp:
Response readMemory(const Memory& memory, const QStringList& fields);
Response writeMemory(Memory& memory, const QStringList& fields);

}  // namespace simulator
