#pragma once

#include <QStringList>

namespace simulator {

struct Memory;

// Carries out a command and returns the fields of its answer. A command has a number, such as 3213, or is a call from
// one of the programs' device controls (devices/calls.h).
QStringList answer(Memory& memory, const QStringList& fields);

}  // namespace simulator
