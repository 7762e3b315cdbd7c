#pragma once

#include <QString>

// What every program says of itself.
namespace common {

QString suiteVersion();  // major, minor and revision: "1.0.0"
QString companyName();

}  // namespace common
