#pragma once

#include <QString>

// Each data file names the model that it was made for, such as "Velmora 240". Older files may instead have the name
// that registers of this model report, such as "KRV 2090".
namespace configurator {

// Returns the model's name in capitals. For example, "Velmora 240" and the reported name "KRV 2090" both become
// "VELMORA 240". A reported name that stands for two models, such as "KRV4100", is not replaced by a model's name.
QString modelNameInCapitals(const QString& nameInFile);

// Whether `model` can use a data file that names the model `nameInFile`. Some models can also use the files of another
// model.
bool acceptsDataOf(const QString& model, const QString& nameInFile);

}  // namespace configurator
