#pragma once

#include <QStringList>

namespace simulator {

struct Memory;

// Carries out a command, or a call of a device control, and gives the fields of its answer.
QStringList answer(Memory& memory, const QStringList& fields);

}  // namespace simulator
