#pragma once

// The name in the header of a new register, which is no shop's.
namespace common {

inline constexpr const char* sampleShop = "ALIMENTARI ESEMPIO";
inline constexpr const char* sampleShopAbroad = "EXAMPLE FOODS";

}  // namespace common
