#pragma once

#include <QString>

// Data files name the model that they were made for, some of them as it was called once.
namespace configurator {

QString currentModelName(const QString& name);

// Whether a register of the model takes the data that a file of the other was written with.
bool takesDataOf(const QString& model, const QString& nameInFile);

}  // namespace configurator
