#pragma once

#include <cstddef>

// Positions of fields in vatRates.fields.
namespace configurator::vatRateField {

inline constexpr std::size_t rate = 1;

}  // namespace configurator::vatRateField
