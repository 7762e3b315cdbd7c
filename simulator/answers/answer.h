#pragma once

#include <QStringList>

namespace simulator {

struct Memory;

// Carries out a command and returns the fields of its answer. The first field of a command is usually its number, such
// as 3213, or the name of a device control, such as PRN (see devices/calls.h).
QStringList execute(Memory& memory, const QStringList& fields);

}  // namespace simulator
