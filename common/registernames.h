#pragma once

#include <QString>

#include "common/models.h"

namespace common {

// Finds the model that reports this name, in any letter case. Returns null if the configurator knows none. Some boards
// are sold as another model abroad; `abroad` tells which of the two models is meant.
const RegisterModel* findModelByReportedName(const QString& reported, bool abroad = false);

// The command-line name of the model that reports this name: "VELMORA 240" for "KRV 2090". A name that belongs to no
// model is returned as it is.
QString modelNameFor(const QString& reported, bool abroad = false);

// Whether the configurator supports the model with this name, such as "Velmora 240". The letter case must match, too.
bool isConfigurableModel(const QString& linkedModel);

// Whether the connected register is the model that the user has chosen. A printer that is sold under two names counts
// as both.
bool isSameModel(const QString& linkedModel, const QString& modelName);

}  // namespace common
