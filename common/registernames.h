#pragma once

#include <QString>

#include "common/models.h"

namespace common {

// Returns the model whose registers report this name, in any letter case. Returns null if the configurator supports no
// such model. If two models report the same name, `soldAbroad` chooses between the one sold in Italy and the one sold
// abroad.
const RegisterModel* findModelByReportedName(const QString& reportedName, bool soldAbroad = false);

// Translates the name that a register reports into the model name that programs get on the command line: "KRV 2090"
// becomes "VELMORA 240". If findModelByReportedName() finds no model, the name is returned unchanged.
QString modelNameFor(const QString& reportedName, bool soldAbroad = false);

// Whether the configurator supports the model with this name, such as "Velmora 240". The letter case must match, too.
bool isConfigurableModel(const QString& nameInFiles);

// Whether the connected register is the model that the user has chosen. A printer that is sold under two names counts
// as both.
bool isSameModel(const QString& linkedModel, const QString& modelName);

}  // namespace common
