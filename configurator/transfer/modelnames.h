#pragma once

#include <QString>

// Each data file names the model that it was made for. Older files may have the name that the register reports instead.
namespace configurator {

// Returns the model's name as on the command line: "VELMORA 240" for "Velmora 240" and "KRV 2090". A reported name that
// stands for two models, such as "KRV4100", is only put in capitals.
QString resolveModelName(const QString& nameInFile);

// Whether a register of this model can use the data of a file with this model name.
bool acceptsDataOf(const QString& model, const QString& nameInFile);

}  // namespace configurator
