#pragma once

#include <cstddef>

// Positions of fields in departments.fields.
namespace configurator::departmentField {

inline constexpr std::size_t vatLinks[] = {5, 6};  // the VAT rate for goods, then the one for services

}  // namespace configurator::departmentField
