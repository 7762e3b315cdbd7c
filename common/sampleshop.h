#pragma once

// The header of a new register, and of the default configurations, tells no shop.
namespace common {

struct SampleShop {
  const char *name, *taxNumber;
};
inline constexpr SampleShop sampleShop{"ALIMENTARI ESEMPIO", "P.IVA 01234567890"};
inline constexpr SampleShop sampleShopAbroad{"EXAMPLE FOODS", "VAT NO. 123456789"};

}  // namespace common
