#pragma once

#include <QString>

#include "common/models.h"

namespace common {

// The model by what its identification reports, in any letter case; null when the configurator knows none. Some are
// sold under another name abroad.
const RegisterModel* modelReporting(const QString& reported, bool abroad = false);

// Its name as the launcher has it: "VELMORA 240" for "KRV 2090". Any other stays as reported.
QString modelNameFor(const QString& reported, bool abroad = false);

// Whether the configurator knows the register under the name that it was given.
bool isKnownRegister(const QString& linkedModel);

// Whether the connected register will do for the machine that the user chose.
bool isSameMachine(const QString& linkedModel, const QString& modelName);

}  // namespace common
