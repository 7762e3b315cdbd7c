#pragma once

#include <QString>

// The version and the company that every program shows as its own.
namespace common {

QString suiteVersion();  // major, minor and revision: "1.0.0"
QString companyName();

}  // namespace common
