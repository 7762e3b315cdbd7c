#pragma once

#include <QString>

namespace common {

QString suiteVersion();  // major, minor and revision: "1.0.0"
QString companyName();

}  // namespace common
