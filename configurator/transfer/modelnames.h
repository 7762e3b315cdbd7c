#pragma once

#include <QString>

// Each data file names the model that it was made for. Older files may have a former name of the model.
namespace configurator {

QString resolveModelName(const QString& nameInFile);

// Whether a register of this model can use the data of a file that names another model.
bool acceptsDataOf(const QString& model, const QString& nameInFile);

}  // namespace configurator
