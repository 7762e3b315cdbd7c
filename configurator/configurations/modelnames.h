#pragma once

#include <QString>

// Each data file names the model that it was made for, such as "Velmora 240". Older files may instead have the name
// that registers of this model report, such as "KRV 2090".
namespace configurator {

// Returns the model's name in capitals: "Velmora 240" becomes "VELMORA 240". If `nameInFile` is the name that registers
// report, it is replaced by the name of their model: "KRV 2090" becomes "VELMORA 240", too. A reported name that two
// models share, such as "KRV4100", is only put in capitals.
QString modelNameInCapitals(const QString& nameInFile);

// Whether `model` can use a data file that names the model `nameInFile`. Some models can also use the files of another
// model: a VELMORA 4200 those of a VTAP, but not the other way round.
bool acceptsDataOf(const QString& model, const QString& nameInFile);
// Whether `model` cannot use data files of `otherModel`. Returns false if one of the names is empty, because that model
// is not known.
bool rejectsDataOf(const QString& model, const QString& otherModel);

}  // namespace configurator
